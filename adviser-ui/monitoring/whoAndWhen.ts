import { formatUpdated } from '#planner-ui/explain/times.ts';

/**
 * Who did something and when. `actor` is null for what a scan did, and where no adviser was named,
 * as in a household's own library.
 */
export const whoAndWhen = (actor: string | null, atIso: string): string =>
  [actor, formatUpdated(atIso)].filter(Boolean).join(', ');
