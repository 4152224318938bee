import { NO_INCOME_TAX } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

export const alaskaFigures: StateFigures = {
  code: 'AK',
  name: 'Alaska',
  ...NO_INCOME_TAX,
};
