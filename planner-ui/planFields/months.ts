import type { Option } from '../kit/option.ts';

const NAMES =
  'January February March April May June July August September October November December';

/** The values are the numbers of the months, from "1" on. */
export const MONTHS: readonly Option<string>[] = NAMES.split(' ').map((label, index) => ({
  value: String(index + 1),
  label,
}));
