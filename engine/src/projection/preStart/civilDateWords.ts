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

/** "March 5, 2026"; null for what is no date. */
export function civilDateWords(iso: string | null | undefined): string | null {
  const date = iso ? parseCivilIsoDate(iso) : null;
  return date && `${MONTHS[date.month - 1]} ${date.day}, ${date.year}`;
}
