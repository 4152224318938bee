import { onFirstUse } from '#engine/foundation/onFirstUse.ts';

const dayAndTime = onFirstUse(
  () => new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle: 'short' }),
);

/**
 * Day and time in the reader's language and time zone, such as when something was last changed.
 * Empty if `iso` is not a date.
 */
export function formatUpdated(iso: string): string {
  const time = Date.parse(iso);
  return Number.isNaN(time) ? '' : dayAndTime().format(time);
}

const longDayAndTime = onFirstUse(
  () => new Intl.DateTimeFormat(undefined, { dateStyle: 'full', timeStyle: 'long' }),
);

/**
 * Like `formatUpdated`, but with the weekday and the time zone, for people who need the exact time.
 */
export function formatKestrixDateTimeLong(iso: string): string {
  const time = Date.parse(iso);
  return Number.isNaN(time) ? '' : longDayAndTime().format(time);
}

/** "January 5, 2026", in the reader's time zone. Text that is not a date is returned unchanged. */
export function dateLabel(iso: string): string {
  const date = new Date(iso);
  if (Number.isNaN(date.getTime())) return iso;
  return date.toLocaleDateString('en-US', { year: 'numeric', month: 'long', day: 'numeric' });
}
