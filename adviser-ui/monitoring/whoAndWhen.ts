import { formatUpdated } from '#planner-ui/explain/times.ts';

/**
 * Who did something and when. `actor` is null in a household's own library, which has no adviser to
 * name.
 */
export const whoAndWhen = (actor: string | null, atIso: string): string =>
  [actor, formatUpdated(atIso)].filter(Boolean).join(', ');
