import { parseCivilIsoDate } from '../../params/civilDates.ts';

const MONTHS = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
];

/** Writes a date as "March 5, 2026". Null if `iso` is not a date. */
export function civilDateWords(iso: string | null | undefined): string | null {
  const date = iso ? parseCivilIsoDate(iso) : null;
  return date && `${MONTHS[date.month - 1]} ${date.day}, ${date.year}`;
}
