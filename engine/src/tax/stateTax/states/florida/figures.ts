import { NO_INCOME_TAX } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

export const floridaFigures: StateFigures = {
  code: 'FL',
  name: 'Florida',
  ...NO_INCOME_TAX,
};
