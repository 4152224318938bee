import type { ConfigPreview } from '#window-bridge/aiConnectionsApi.ts';

/** The new settings of an AI application, parted where the lines begin and end that are ours. */
interface PartedSettings {
  readonly before: string;
  readonly added: string;
  readonly after: string;
}

type Previewed = Extract<ConfigPreview, { ok: true }>;

export function addedLines({
  action,
  maskedAfterText: text,
}: Pick<Previewed, 'action' | 'maskedAfterText'>): PartedSettings {
  const { start, end } =
    action === 'create'
      ? { start: 0, end: text.length }
      : objectAroundCredential(text, action === 'add-mcpservers' ? 3 : 2);
  const lineStart = text.lastIndexOf('\n', start) + 1;
  const lineEnd = text.indexOf('\n', end);
  const added = lineEnd < 0 ? text.slice(lineStart) : text.slice(lineStart, lineEnd + 1);
  return {
    before: text.slice(0, lineStart),
    added,
    after: text.slice(lineStart + added.length),
  };
}

/** The place of the object so many steps out from the credential, the nearest one around it being 1. */
function objectAroundCredential(text: string, steps: number) {
  const opened: number[] = [];
  let sought: number | undefined;
  for (const { 0: token, index } of text.matchAll(STRINGS_AND_BRACES)) {
    if (token === '{') opened.push(index);
    else if (token !== '}') sought ??= isMasked(token) ? opened.at(-steps) : undefined;
    else if (opened.pop() === sought) return { start: sought ?? 0, end: index };
  }
  return { start: text.length, end: text.length };
}

const STRINGS_AND_BRACES = /"(?:[^"\\]|\\.)*"|[{}]/g;

/** Nobody else writes these dots into settings. */
const isMasked = (token: string): boolean => /^"•+"$/.test(token);
