import { NO_INCOME_TAX } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

export const tennesseeFigures: StateFigures = {
  code: 'TN',
  name: 'Tennessee',
  ...NO_INCOME_TAX,
};
