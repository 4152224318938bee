import { onFirstUse } from '#engine/foundation/onFirstUse.ts';

const dayAndTime = onFirstUse(
  () => new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle: 'short' }),
);

/** When something was last changed, on the clock of whoever reads it. Empty where nobody knows. */
export function formatUpdated(iso: string): string {
  const time = Date.parse(iso);
  return Number.isNaN(time) ? '' : dayAndTime().format(time);
}

const longDayAndTime = onFirstUse(
  () => new Intl.DateTimeFormat(undefined, { dateStyle: 'full', timeStyle: 'long' }),
);

/** The same with weekday and time zone, for whoever has to know exactly. */
export function formatKestrixDateTimeLong(iso: string): string {
  const time = Date.parse(iso);
  return Number.isNaN(time) ? '' : longDayAndTime().format(time);
}

/** "January 5, 2026", where the reader is. What is no date stays as it is written. */
export function dateLabel(iso: string): string {
  const date = new Date(iso);
  if (Number.isNaN(date.getTime())) return iso;
  return date.toLocaleDateString('en-US', { year: 'numeric', month: 'long', day: 'numeric' });
}
