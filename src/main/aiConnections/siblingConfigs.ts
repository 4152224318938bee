import { clientOfSettings } from './aiApplications.ts';
import { readEntry } from './toolHostEntry.ts';

/**
 * Whether the AI application has another settings file without the program's entry, and may be
 * reading that one. An unreadable file counts too.
 */
export function hasDivergentSibling(writtenPath: string): boolean {
  const { candidates = [] } = clientOfSettings(writtenPath) ?? {};
  return candidates
    .filter(({ path }) => path !== writtenPath)
    .map(({ path }) => readEntry(path).kind)
    .some((kind) => kind !== 'found' && kind !== 'config-missing');
}
