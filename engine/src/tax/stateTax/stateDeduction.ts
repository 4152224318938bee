import type { DeductionPhaseout } from '../../params/state/stateRecord.ts';
import { taxParameterFilingStatus } from '../filingStatus.ts';
import { emptyLeafAdjustment, subtraction } from './stateAdjustment.ts';
import type { StateReturn } from './stateReturn.ts';
import { coloradoHighAgiFederalDeductionAddback } from './states/colorado.ts';
import { scSciadDeduction } from './states/southCarolina.ts';
import { wisconsinStandardDeduction } from './states/wisconsin.ts';
import type { StateAdjustment } from './stateTaxTypes.ts';

/** The deduction that everybody in the state has, or the one that its form starts from. */
export function stateDeduction(stateReturn: StateReturn, stateIncome: number): StateAdjustment {
  const { record, facts, options, status, federal, slice } = stateReturn;
  const { standardDeductionAllowedOverride } = options;
  if (standardDeductionAllowedOverride !== undefined) {
    return subtraction(standardDeductionAllowedOverride);
  }
  switch (record.code) {
    case 'WI': {
      const deduction = wisconsinStandardDeduction({
        wisconsinIncome: facts.wisconsinIncomeForStandardDeduction ?? stateIncome,
        config: record.wisconsinStandardDeduction,
        filingStatus: status,
      });
      return subtraction(deduction * slice.deduction);
    }
    case 'SC': {
      const { deduction, warnings } = scSciadDeduction({
        config: record.southCarolinaSciad,
        filingStatus: status,
        federalAgi: federal().agi,
      });
      return subtraction(deduction * slice.deduction, warnings);
    }
    default: {
      const deduction = STARTING_FROM_FEDERAL_TAXABLE_INCOME.includes(record.code)
        ? (facts.federalDeductionUsed ??
          standardDeduction(stateReturn, stateIncome) + federal().seniorDeduction)
        : standardDeduction(stateReturn, stateIncome);
      return subtraction(deduction * slice.deduction);
    }
  }
}

/** Their forms take over whatever the federal return deducted. */
const STARTING_FROM_FEDERAL_TAXABLE_INCOME: readonly string[] = ['CO', 'IA', 'ID', 'MT', 'ND'];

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
    (TESTED_ON_FEDERAL_AGI.includes(record.code) ? federal().agi : stateIncome);
  return afterPhaseout(full, phaseout, testedIncome);
}

const TESTED_ON_FEDERAL_AGI: readonly string[] = ['MD', 'MN'];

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

/** Colorado takes back what the federal deduction gave a high income, so far as it was given. */
export function coloradoAddback(
  { record, couple, federal }: StateReturn,
  deductionUsed: number,
): StateAdjustment {
  const config = record.highAgiFederalDeductionAddback;
  if (record.code !== 'CO' || config === undefined) return emptyLeafAdjustment();
  return coloradoHighAgiFederalDeductionAddback(config, federal().agi, couple, deductionUsed);
}
