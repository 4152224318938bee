/*
 * Gives the Connecticut part of a state's law: relief for retirement income and the personal
 * exemption. The retirement step splits the remaining rows, subtracts a fraction of the non-Roth
 * IRA total, passes the non-IRA rows to `byRecord` and merges both results. The exemption step
 * starts from a maximum for the filing status and lowers it as income rises. The IRA schedule is
 * read from the record, while the exemption falls back to the table below.
 */
import type { StateFilingStatus } from '../../../model/householdYearFacts.ts';
import type { ConnecticutIraDistributionSchedule } from '../../../params/state/stateOwnRules.ts';
import type { RetirementDistributionFact } from '../../retirementDistributionFacts.ts';
import { totalIncluded } from '../distributionRows.ts';
import { mergeLeafAdjustments, subtraction } from '../stateAdjustment.ts';
import type { StateLaw } from '../stateLaw.ts';
import type { StateAdjustment, StateRetirementYear } from '../stateTaxTypes.ts';

export const connecticut: StateLaw = {
  retirement: connecticutRetirement,
  // An entered `connecticutAgi` wins over the computed income, even when it is 0. Passing
  // `undefined` selects `EXEMPTIONS_2026`.
  exemptions: ({ status, facts }, stateIncome) =>
    subtraction(
      connecticutPersonalExemption(undefined, status, facts.connecticutAgi ?? stateIncome),
    ),
};

/** A part of the income from IRAs is left untaxed, whatever the recipient's age. */
function connecticutRetirement({
  record,
  remainingRows,
  married,
  federal,
  byRecord,
}: StateRetirementYear): StateAdjustment {
  const schedule = record.connecticutIraDistributionSchedule;
  // Without a schedule, IRA rows go through the record's rules like the others.
  if (schedule === undefined) return byRecord(remainingRows);
  const isIra = ({ sourceKind }: RetirementDistributionFact) => sourceKind === 'ira';
  const fromIras = totalIncluded(
    remainingRows.filter((row) => isIra(row) && row.accountTaxTreatment !== 'roth'),
  );
  // Federal AGI is asked for only when there is IRA income to apply it to.
  const untaxed =
    fromIras === 0
      ? 0
      : fromIras * connecticutIraSubtractionFraction(schedule, married, federal().agi);
  // IRA rows are kept from `byRecord`, or their income could be relieved twice. Roth IRA rows
  // therefore get nothing from either part.
  return mergeLeafAdjustments([
    subtraction(untaxed),
    byRecord(remainingRows.filter((row) => !isIra(row))),
  ]);
}

/** The part of IRA income that is left untaxed, 0 to 1. */
export function connecticutIraSubtractionFraction(
  schedule: ConnecticutIraDistributionSchedule,
  married: boolean,
  federalAgi: number,
): number {
  const rows = married ? schedule.married : schedule.unmarried;
  const income = Math.max(0, federalAgi);
  return rows.findLast(({ federalAgiFrom }) => income >= federalAgiFrom)?.fraction ?? 0;
}

/** Falls by a step for each step of income that has begun above the start. */
export function connecticutPersonalExemption(
  schedule: ConnecticutExemptionSchedule | undefined,
  filingStatus: StateFilingStatus,
  connecticutAgi: number,
): number {
  const { maximum, phaseoutStart, phaseoutStep, reductionPerStep } = (schedule ?? EXEMPTIONS_2026)[
    filingStatus
  ];
  // A step counts once begun: a single filer at 30,500 is 0.5 steps over, rounded up to 1, which
  // leaves 14,000.
  const steps = Math.ceil(Math.max(0, connecticutAgi - phaseoutStart) / phaseoutStep);
  return Math.max(0, maximum - steps * reductionPerStep);
}

export type ConnecticutExemptionSchedule = Readonly<
  Record<StateFilingStatus, ConnecticutExemptionRow>
>;

export interface ConnecticutExemptionRow {
  readonly maximum: number;
  readonly phaseoutStart: number;
  readonly phaseoutStep: number;
  readonly reductionPerStep: number;
}

const BY_THOUSANDS = { phaseoutStep: 1_000, reductionPerStep: 1_000 };
/**
 * Spread into the table below while the module loads, so both constants must stand above it.
 */
const COUPLE = { maximum: 24_000, phaseoutStart: 48_000, ...BY_THOUSANDS };

/** Conn. Gen. Stat. § 12-702. */
const EXEMPTIONS_2026: ConnecticutExemptionSchedule = {
  single: { maximum: 15_000, phaseoutStart: 30_000, ...BY_THOUSANDS },
  marriedFilingSeparately: { maximum: 12_000, phaseoutStart: 24_000, ...BY_THOUSANDS },
  headOfHousehold: { maximum: 19_000, phaseoutStart: 38_000, ...BY_THOUSANDS },
  marriedFilingJointly: COUPLE,
  qualifyingSurvivingSpouse: COUPLE,
};
