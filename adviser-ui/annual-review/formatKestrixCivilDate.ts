import { parseCivilIsoDate } from '#engine/params/civilDates.ts';

const CIVIL_DATE = /^\d{4}-\d{2}-\d{2}$/;
const DATE_OPTIONS = { dateStyle: 'medium' } as const;

/** A day of the calendar, the same in every time zone. Of an instant, the day where the reader is. */
export function formatKestrixCivilDate(civil: string, fallback = '—'): string {
  const date = CIVIL_DATE.test(civil) ? localDay(civil) : new Date(civil);
  if (!date || Number.isNaN(date.getTime())) return fallback;
  return date.toLocaleDateString(undefined, DATE_OPTIONS);
}

function localDay(civil: string): Date | null {
  const day = parseCivilIsoDate(civil);
  return day && new Date(day.year, day.month - 1, day.day);
}
