import { byYear } from '../../records/byYear.ts';
import { bothStatuses, schedule } from '../../records/rateSchedule.ts';
import { INCOME_PERCENTAGE, INDEXED_YEARLY } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

/** Personal credits and the low-income tables are not modeled. */
export const arkansasFigures: StateFigures = {
  code: 'AR',
  name: 'Arkansas',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  capitalGainsTaxablePct: 50,
  standardDeduction: byYear({
    2026: [
      { single: 2_470, marriedFilingJointly: 4_940 },
      'Arkansas income tax instructions for 2025, indexed',
    ],
  }),
  standardDeductionStatutoryIndexing: { ...INDEXED_YEARLY, roundToNearest: 10, rounding: 'down' },
  // By law, a second rate table phases in more tax above 94,700. Here all of it falls due at once,
  // at 97,600.
  brackets: byYear({
    2026: [
      bothStatuses(
        schedule(
          [0, 0],
          [5_600, 2],
          [11_200, 3],
          [16_000, 3.4],
          [26_400, 3.7],
          [97_600, 3.7, 3_531],
        ),
      ),
      'Ark. Code 26-51-201, by Act 1 of the First Extraordinary Session of 2026',
    ],
  }),
  retirement: byYear({
    2026: [{ kind: 'capped', capPerPerson: 6_000 }, 'Ark. Code 26-51-307'],
  }),
  partYear: { ...INCOME_PERCENTAGE, ratioBasis: 'stateIncome' },
  directQcdPolicy: {
    kind: 'unknown',
    citation:
      'Arkansas adopts federal retirement provisions one by one (Ark. Code 26-51-414); its treatment of a qualified charitable distribution is not settled',
    effectiveTaxYears: { from: 2026 },
  },
};
