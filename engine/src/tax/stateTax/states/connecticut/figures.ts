/*
 * Holds Connecticut's figures as data, most of them keyed by year next to their citation. The
 * general record carries brackets, the pension rule and conformity settings. Two separate tables
 * carry what depends on income: the untaxed fraction of IRA distributions and the personal
 * exemption. The step functions look these two up by year and then by marital or filing status, so
 * their row order and field meanings must match that code.
 */
import type { StateFilingStatus } from '../../../../params/stateFilingStatus.ts';
import { byYear } from '../../records/byYear.ts';
import { schedule } from '../../records/rateSchedule.ts';
import { INCOME_PERCENTAGE, qcdConforms } from '../../records/recurringFigures.ts';
import type { StateFigures } from '../../records/stateFigures.ts';

/** The personal tax credit and the recapture of the lower rates are not modeled. */
export const connecticutFigures: StateFigures = {
  code: 'CT',
  name: 'Connecticut',
  hasIncomeTax: true,
  taxesSocialSecurity: false,
  capitalGainsAsOrdinary: true,
  standardDeduction: { single: 0, marriedFilingJointly: 0 },
  brackets: byYear({
    2026: [
      {
        single: schedule(
          [0, 2],
          [10_000, 4.5],
          [50_000, 5.5],
          [100_000, 6],
          [200_000, 6.5],
          [250_000, 6.9],
          [500_000, 6.99],
        ),
        marriedFilingJointly: schedule(
          [0, 2],
          [20_000, 4.5],
          [100_000, 5.5],
          [200_000, 6],
          [400_000, 6.5],
          [500_000, 6.9],
          [1_000_000, 6.99],
        ),
      },
      'Conn. Gen. Stat. 12-700',
    ],
  }),
  // By law, this exemption of pensions phases out with income, as that of IRA distributions does.
  // Here it does not.
  retirement: { kind: 'full' },
  militaryRetirementExclusion: byYear({
    2026: [{ byAge: [{ minAge: 0 }], survivor: 'retiredPay' }, 'Conn. Gen. Stat. 12-701'],
  }),
  partYear: { ...INCOME_PERCENTAGE, ratioBasis: 'stateIncome' },
  directQcdPolicy: qcdConforms(
    'Conn. Gen. Stat. 12-701(a)(19): Connecticut starts from federal adjusted gross income',
  ),
};

/** The last row that federal AGI has reached gives the fraction of IRA income left untaxed. */
export interface ConnecticutIraDistributionSchedule {
  /**
   * Rows must ascend by `federalAgiFrom`, because the lookup takes the last one whose start has
   * been reached.
   */
  readonly married: readonly ConnecticutIraFraction[];
  /**
   * Used whenever the household is not flagged as married, and bound to the same ascending order.
   */
  readonly unmarried: readonly ConnecticutIraFraction[];
}

interface ConnecticutIraFraction {
  /**
   * Inclusive lower bound. The row holds until the next row's start.
   */
  readonly federalAgiFrom: number;
  /**
   * Share from 0 to 1 that is subtracted: 0.7 of 10,000 leaves 7,000 untaxed.
   */
  readonly fraction: number;
}

/**
 * Each list opens at 0, so an income raised to 0 still finds a row, and closes with fraction 0,
 * which ends the relief. At 107,000 a married couple has reached the 105,000 row and gets 0.7,
 * while an unmarried filer is past 100,000 and gets nothing.
 */
export const CONNECTICUT_IRA_DISTRIBUTION_SCHEDULE = byYear<ConnecticutIraDistributionSchedule>({
  2026: [
    {
      married: [
        { federalAgiFrom: 0, fraction: 1 },
        { federalAgiFrom: 100_000, fraction: 0.85 },
        { federalAgiFrom: 105_000, fraction: 0.7 },
        { federalAgiFrom: 110_000, fraction: 0.55 },
        { federalAgiFrom: 115_000, fraction: 0.4 },
        { federalAgiFrom: 120_000, fraction: 0.25 },
        { federalAgiFrom: 125_000, fraction: 0.1 },
        { federalAgiFrom: 130_000, fraction: 0.05 },
        { federalAgiFrom: 140_000, fraction: 0.025 },
        { federalAgiFrom: 150_000, fraction: 0 },
      ],
      unmarried: [
        { federalAgiFrom: 0, fraction: 1 },
        { federalAgiFrom: 75_000, fraction: 0.85 },
        { federalAgiFrom: 77_500, fraction: 0.7 },
        { federalAgiFrom: 80_000, fraction: 0.55 },
        { federalAgiFrom: 82_500, fraction: 0.4 },
        { federalAgiFrom: 85_000, fraction: 0.25 },
        { federalAgiFrom: 87_500, fraction: 0.1 },
        { federalAgiFrom: 90_000, fraction: 0.05 },
        { federalAgiFrom: 95_000, fraction: 0.025 },
        { federalAgiFrom: 100_000, fraction: 0 },
      ],
    },
    'Conn. Gen. Stat. 12-701',
  ],
});

/**
 * Keyed by the full set of filing statuses, so leaving one out is a type error.
 */
export type ConnecticutExemptionSchedule = Readonly<
  Record<StateFilingStatus, ConnecticutExemptionRow>
>;

interface ConnecticutExemptionRow {
  /**
   * Exemption before any reduction.
   */
  readonly maximum: number;
  /**
   * Income exactly at this amount still gets the full maximum.
   */
  readonly phaseoutStart: number;
  /**
   * Used as a divisor, so it must be above zero.
   */
  readonly phaseoutStep: number;
  /**
   * Taken off for each step begun, not in proportion to the income within it.
   */
  readonly reductionPerStep: number;
}

const BY_THOUSANDS = { phaseoutStep: 1_000, reductionPerStep: 1_000 };
/**
 * Shared by joint filers and surviving spouses. The 24th step begins just above 71,000, and there
 * the exemption reaches 0.
 */
const COUPLE = { maximum: 24_000, phaseoutStart: 48_000, ...BY_THOUSANDS };

/**
 * For example, a head of household at 40,500 is 2.5 steps above 38,000. That counts as 3, so
 * 19,000 falls to 16,000.
 */
export const CONNECTICUT_PERSONAL_EXEMPTIONS = byYear<ConnecticutExemptionSchedule>({
  2026: [
    {
      single: { maximum: 15_000, phaseoutStart: 30_000, ...BY_THOUSANDS },
      marriedFilingSeparately: { maximum: 12_000, phaseoutStart: 24_000, ...BY_THOUSANDS },
      headOfHousehold: { maximum: 19_000, phaseoutStart: 38_000, ...BY_THOUSANDS },
      marriedFilingJointly: COUPLE,
      qualifyingSurvivingSpouse: COUPLE,
    },
    'Conn. Gen. Stat. 12-702',
  ],
});
