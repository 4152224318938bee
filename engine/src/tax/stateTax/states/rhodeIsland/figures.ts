import type { PerStatus } from '../../../../params/lawPack.ts';
import { byYear } from '../../records/byYear.ts';
import { bothStatuses, schedule } from '../../records/rateSchedule.ts';
import { INCOME_PERCENTAGE, INDEXED_YEARLY, qcdConforms } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';
import type { StateBracketRow } from '../../records/stateRecord.ts';

export const rhodeIslandFigures: StateFigures = {
  code: 'RI',
  name: 'Rhode Island',
  hasIncomeTax: true,
  taxesSocialSecurity: true,
  capitalGainsAsOrdinary: true,
  // The deduction (11,200 / 22,400) plus the exemption (5,250 / 10,500).
  standardDeduction: byYear({
    2026: [
      { single: 16_450, marriedFilingJointly: 32_900 },
      'R.I. Gen. Laws 44-30-2.6; Advisory 2025-22',
    ],
  }),
  standardDeductionStatutoryIndexing: { ...INDEXED_YEARLY, roundToNearest: 50, rounding: 'down' },
  standardDeductionPhaseout: byYear({
    2026: [
      {
        single: {
          minimum: 0,
          tiers: [{ phaseoutStart: 261_000, phaseoutStep: 7_450, reductionPerStep: 3_290 }],
        },
        marriedFilingJointly: {
          minimum: 0,
          tiers: [{ phaseoutStart: 261_000, phaseoutStep: 7_450, reductionPerStep: 6_580 }],
        },
      },
      'R.I. Gen. Laws 44-30-2.6; Advisory 2025-22',
    ],
  }),
  brackets: byYear({
    2026: [
      bothStatuses(schedule([0, 3.75], [82_050, 4.75], [186_450, 5.99])),
      'R.I. Gen. Laws 44-30-2.6; Advisory 2025-22',
    ],
    2027: [withTopRate(6.99), 'R.I. Gen. Laws 44-30-2.6'],
    2028: [withTopRate(7.99), 'R.I. Gen. Laws 44-30-2.6'],
    2029: [withTopRate(8.99), 'R.I. Gen. Laws 44-30-2.6'],
  }),
  retirement: byYear({
    2026: [{ kind: 'capped', capPerPerson: 50_000, minAge: 67 }, 'R.I. Gen. Laws 44-30-12'],
  }),
  partYear: INCOME_PERCENTAGE,
  directQcdPolicy: qcdConforms(
    'R.I. Gen. Laws 44-30-12(a): Rhode Island starts from federal adjusted gross income',
  ),
};

export interface RhodeIslandSocialSecurityModification {
  readonly nonjointAgiLimit: number;
  readonly jointAgiLimit: number;
  readonly minAge?: number;
}

// The income limits are those of 2025. `minAge` stands for full retirement age.
export const RHODE_ISLAND_SOCIAL_SECURITY_MODIFICATION =
  byYear<RhodeIslandSocialSecurityModification>({
    2026: [
      {
        nonjointAgiLimit: 107_000,
        jointAgiLimit: 133_750,
        minAge: 67,
      },
      'R.I. Gen. Laws 44-30-12',
    ],
    2027: [{ nonjointAgiLimit: 107_000, jointAgiLimit: 133_750 }, 'R.I. Gen. Laws 44-30-12'],
  });

function withTopRate(topRatePct: number): PerStatus<readonly StateBracketRow[]> {
  return bothStatuses(
    schedule([0, 3.75], [82_050, 4.75], [186_450, 5.99], [1_000_000, topRatePct]),
  );
}
