import { NO_INCOME_TAX } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

export const nevadaFigures: StateFigures = {
  code: 'NV',
  name: 'Nevada',
  ...NO_INCOME_TAX,
};
