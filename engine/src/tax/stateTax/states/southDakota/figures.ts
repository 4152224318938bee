import { NO_INCOME_TAX } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

export const southDakotaFigures: StateFigures = {
  code: 'SD',
  name: 'South Dakota',
  ...NO_INCOME_TAX,
};
