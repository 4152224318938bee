/*
 * Computes Connecticut's retirement relief and personal exemption from the tables in `figures.ts`.
 * Both start by picking the table for the tax year. The retirement step then scales non-Roth IRA
 * income by a fraction found from federal AGI and leaves non-IRA rows to `byRecord`, while the
 * exemption step counts the income steps begun above a limit.
 */
import type { StateFilingStatus } from '../../../../params/stateFilingStatus.ts';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import { totalIncluded } from '../../distributionRows.ts';
import { inYear } from '../../records/byYear.ts';
import { mergeLeafAdjustments, subtraction } from '../../stateAdjustment.ts';
import type { StateLaw } from '../../stateLaw.ts';
import type { StateAdjustment, StateRetirementYear } from '../../stateTaxTypes.ts';
import {
  CONNECTICUT_IRA_DISTRIBUTION_SCHEDULE,
  CONNECTICUT_PERSONAL_EXEMPTIONS,
  type ConnecticutExemptionSchedule,
  type ConnecticutIraDistributionSchedule,
} from './figures.ts';

export const connecticut: StateLaw = {
  retirement: connecticutRetirement,
  // Computed state income stands in only when `connecticutAgi` is absent. An entered 0 is kept.
  exemptions: ({ input, status, facts }, stateIncome) =>
    subtraction(
      connecticutPersonalExemption(
        inYear(CONNECTICUT_PERSONAL_EXEMPTIONS, input.year),
        status,
        facts.connecticutAgi ?? stateIncome,
      ),
    ),
};

/**
 * Exempts pensions by the record's rules, and a part of the income from traditional IRAs. That part
 * shrinks as federal AGI rises.
 */
function connecticutRetirement({
  year,
  remainingRows,
  married,
  federal,
  byRecord,
}: StateRetirementYear): StateAdjustment {
  const schedule = inYear(CONNECTICUT_IRA_DISTRIBUTION_SCHEDULE, year);
  const isIra = ({ sourceKind }: RetirementDistributionFact) => sourceKind === 'ira';
  const fromIras = totalIncluded(
    remainingRows.filter((row) => isIra(row) && row.accountTaxTreatment !== 'roth'),
  );
  // With no IRA income, `federal()` is not called at all.
  const untaxed =
    fromIras === 0
      ? 0
      : fromIras * connecticutIraSubtractionFraction(schedule, married, federal().agi);
  // The two parts cover separate rows, so no income is subtracted twice. Roth IRA rows fall in
  // neither.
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
  // A negative AGI would reach no row and lose the relief, so it is raised to 0.
  const income = Math.max(0, federalAgi);
  // The bound is inclusive: an unmarried filer at exactly 75,000 already gets 0.85, not 1.
  return rows.findLast(({ federalAgiFrom }) => income >= federalAgiFrom)?.fraction ?? 0;
}

/**
 * The exemption falls by `reductionPerStep` for each `phaseoutStep` of income that has begun above
 * `phaseoutStart`.
 */
export function connecticutPersonalExemption(
  schedule: ConnecticutExemptionSchedule,
  filingStatus: StateFilingStatus,
  connecticutAgi: number,
): number {
  const { maximum, phaseoutStart, phaseoutStep, reductionPerStep } = schedule[filingStatus];
  // Income below the start gives 0 steps. For a single filer, 31,000 is 1 step but 31,001 is 2.
  const steps = Math.ceil(Math.max(0, connecticutAgi - phaseoutStart) / phaseoutStep);
  // Stops at 0, since steps go on counting after the maximum is used up.
  return Math.max(0, maximum - steps * reductionPerStep);
}
