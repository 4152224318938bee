import { parseCivilIsoDate } from '#engine/params/civilDates.ts';

const DATE_OPTIONS = { dateStyle: 'medium' } as const;

/** A day of the calendar, the same in every time zone. Of an instant, the day where the reader is. */
export function formatKestrixCivilDate(civil: string | null | undefined, fallback = '—'): string {
  const day = parseCivilIsoDate(civil ?? '');
  const isDay = /^\d{4}-\d{2}-\d{2}$/.test(civil ?? '');
  const date = day
    ? new Date(day.year, day.month - 1, day.day)
    : new Date(isDay ? '' : (civil ?? ''));
  return Number.isNaN(date.getTime()) ? fallback : date.toLocaleDateString(undefined, DATE_OPTIONS);
}
