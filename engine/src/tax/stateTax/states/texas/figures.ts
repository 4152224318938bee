import { NO_INCOME_TAX } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

export const texasFigures: StateFigures = {
  code: 'TX',
  name: 'Texas',
  ...NO_INCOME_TAX,
};
