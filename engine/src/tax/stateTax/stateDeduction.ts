import { taxParameterFilingStatus } from '../filingStatus.ts';
import type { DeductionPhaseout } from './records/stateRecord.ts';
import { subtraction } from './stateAdjustment.ts';
import type { StateAdjustment, StateReturn } from './stateTaxTypes.ts';

/**
 * The deduction by the record's figures, and by what the state takes over from the federal return
 * (`takesFederalDeduction`).
 */
export function recordDeduction(stateReturn: StateReturn, stateIncome: number): StateAdjustment {
  return subtraction(deductionOfYear(stateReturn, stateIncome) * stateReturn.slice.deduction);
}

function deductionOfYear(stateReturn: StateReturn, stateIncome: number): number {
  const { record, facts, federal } = stateReturn;
  const { takesFederalDeduction } = record;
  if (takesFederalDeduction === 'all' && facts.federalDeductionUsed !== undefined) {
    return facts.federalDeductionUsed;
  }
  const deduction = standardDeduction(stateReturn, stateIncome);
  return takesFederalDeduction === undefined ? deduction : deduction + federal().seniorDeduction;
}

function standardDeduction(
  { record, input, options, federal }: StateReturn,
  stateIncome: number,
): number {
  const taxStatus = taxParameterFilingStatus(input.filingStatus);
  const age65Addition = record.standardDeductionAge65Addition?.[taxStatus] ?? 0;
  const full =
    record.standardDeduction[taxStatus] + age65Addition * Math.max(0, input.peopleAged65Plus);
  const phaseout = record.standardDeductionPhaseout?.[taxStatus];
  if (phaseout === undefined) return full;
  const testedIncome =
    options.standardDeductionPhaseoutIncomeOverride ??
    (record.standardDeductionPhaseoutOn === 'federalAgi' ? federal().agi : stateIncome);
  return afterPhaseout(full, phaseout, testedIncome);
}

function afterPhaseout(
  full: number,
  { minimum, tiers }: DeductionPhaseout,
  income: number,
): number {
  let reduction = 0;
  for (const { phaseoutStart, phaseoutStep, reductionPerStep } of tiers) {
    const excess = income - phaseoutStart;
    if (excess <= 0) continue;
    const startedSteps = phaseoutStep === undefined ? 1 : Math.ceil(excess / phaseoutStep);
    reduction += startedSteps * reductionPerStep;
  }
  return Math.min(full, Math.max(minimum, full - reduction));
}
