import { byYear } from '../../records/byYear.ts';
import { bothStatuses, schedule } from '../../records/rateSchedule.ts';
import { qcdConforms } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

export const illinoisFigures: StateFigures = {
  code: 'IL',
  name: 'Illinois',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  standardDeduction: { single: 0, marriedFilingJointly: 0 },
  brackets: byYear({
    2026: [bothStatuses(schedule([0, 4.95])), '35 ILCS 5/201'],
  }),
  retirement: { kind: 'full' },
  partYear: {
    method: 'residentPeriod',
    ratioBasis: 'stateIncome',
    standardDeduction: 'full',
    exemptions: 'incomeRatio',
  },
  directQcdPolicy: qcdConforms(
    '35 ILCS 5/203(a): Illinois starts from federal adjusted gross income',
  ),
};

export interface IllinoisPersonalExemption {
  readonly basicAllowance: number;
  readonly age65Addition: number;
  readonly agiCutoffNonjoint: number;
  readonly agiCutoffJoint: number;
}

// The allowance of 2026 is that of 2025, indexed by the formula of the statute.
export const ILLINOIS_PERSONAL_EXEMPTION = byYear<IllinoisPersonalExemption>({
  2026: [
    {
      basicAllowance: 2_925,
      age65Addition: 1_000,
      agiCutoffNonjoint: 250_000,
      agiCutoffJoint: 500_000,
    },
    '35 ILCS 5/204',
  ],
  2029: [
    {
      basicAllowance: 1_000,
      age65Addition: 1_000,
      agiCutoffNonjoint: 250_000,
      agiCutoffJoint: 500_000,
    },
    '35 ILCS 5/204',
  ],
});
