import { onFirstUse } from '#engine/foundation/onFirstUse.ts';

const dayOfThisYear = onFirstUse(
  () => new Intl.DateTimeFormat('en-US', { month: 'short', day: 'numeric' }),
);
const dayOfAnyYear = onFirstUse(() => new Intl.DateTimeFormat('en-US', { dateStyle: 'medium' }));

/**
 * "Dec 24", or "Dec 24, 2025" in another year. Takes points in time and calendar days, and returns
 * "—" for anything else.
 */
export function shortDay(iso: string | null): string {
  // A day by itself would count as midnight in Greenwich, which is the day before in America.
  const date = new Date(iso?.length === 10 ? `${iso}T12:00` : (iso ?? ''));
  if (Number.isNaN(date.getTime())) return '—';
  const isThisYear = date.getFullYear() === new Date().getFullYear();
  return (isThisYear ? dayOfThisYear : dayOfAnyYear)().format(date);
}
