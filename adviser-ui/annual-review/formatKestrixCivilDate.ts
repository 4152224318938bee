import { parseCivilIsoDate } from '#engine/params/civilDates.ts';

const CIVIL_DATE = /^\d{4}-\d{2}-\d{2}$/;
const DATE_OPTIONS = { dateStyle: 'medium' } as const;

/**
 * Formats a date without a time as the same day in every time zone, and an instant as its day in
 * the reader's time zone.
 */
export function formatKestrixCivilDate(civil: string, fallback = '—'): string {
  const date = CIVIL_DATE.test(civil) ? localDay(civil) : new Date(civil);
  if (!date || Number.isNaN(date.getTime())) return fallback;
  return date.toLocaleDateString(undefined, DATE_OPTIONS);
}

function localDay(civil: string): Date | null {
  const day = parseCivilIsoDate(civil);
  return day && new Date(day.year, day.month - 1, day.day);
}
