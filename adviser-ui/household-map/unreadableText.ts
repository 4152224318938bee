import { countOf } from '#planner-ui/explain/countOf.ts';
import type { DiscoveryViewModel } from './discoveryViewModel.ts';

/** Says how many notes and follow-ups of a household cannot be read. Null if all can be read. */
export function unreadableText({
  corruptedAnnotations: notes,
  corruptedActions: followUps,
}: Pick<DiscoveryViewModel, 'corruptedAnnotations' | 'corruptedActions'>): string | null {
  const what = [
    notes > 0 && countOf(notes, 'note'),
    followUps > 0 && countOf(followUps, 'follow-up'),
  ].filter(Boolean);
  if (what.length === 0) return null;
  return `${what.join(' and ')} of this household cannot be read, and stayed as they are. A backup may still have them.`;
}
