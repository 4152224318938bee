/*
 * Shows the day a review was finalized as a pill with a check mark.
 */
import { StatusPill } from '#planner-ui/kit/StatusPill.tsx';
import { formatKestrixCivilDate } from './formatKestrixCivilDate.ts';

export function FinalizedPill({ atIso }: { readonly atIso: string }) {
  return <StatusPill tone="good">{`✓ Finalized ${formatKestrixCivilDate(atIso)}`}</StatusPill>;
}
