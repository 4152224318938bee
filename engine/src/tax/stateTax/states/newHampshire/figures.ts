import { NO_INCOME_TAX } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

/** The tax on interest and dividends ended with 2024. */
export const newHampshireFigures: StateFigures = {
  code: 'NH',
  name: 'New Hampshire',
  ...NO_INCOME_TAX,
};
