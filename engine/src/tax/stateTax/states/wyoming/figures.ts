/*
 * Wyoming's record: a code and a name, with the rest taken from the shared no-income-tax figures.
 */
import { NO_INCOME_TAX } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

export const wyomingFigures: StateFigures = {
  code: 'WY',
  name: 'Wyoming',
  ...NO_INCOME_TAX,
};
