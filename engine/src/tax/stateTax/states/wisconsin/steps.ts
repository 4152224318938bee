import type { StateFilingStatus } from '../../../../params/stateFilingStatus.ts';
import { agedCount } from '../../age65EligibleCount.ts';
import { inYear } from '../../records/byYear.ts';
import { refusal, subtraction } from '../../stateAdjustment.ts';
import type { StateLaw } from '../../stateLaw.ts';
import type { StateAdjustment, StateTaxWarning } from '../../stateTaxTypes.ts';
import { EXEMPTION_COUNTS_NOTE } from '../../worksheet/recurringQuestions.ts';
import {
  WISCONSIN_STANDARD_DEDUCTION,
  type WisconsinDeductionRow,
  type WisconsinStandardDeduction,
} from './figures.ts';

export const wisconsin: StateLaw = {
  deduction: ({ input, facts, status, slice }, stateIncome) =>
    subtraction(
      wisconsinStandardDeduction({
        wisconsinIncome: facts.wisconsinIncomeForStandardDeduction ?? stateIncome,
        config: inYear(WISCONSIN_STANDARD_DEDUCTION, input.year),
        filingStatus: status,
      }) * slice.deduction,
    ),
  exemptions: ({ input, options, facts }) =>
    wisconsinPersonalExemption({
      claimedAsDependent: facts.claimedAsDependent,
      eligibleTaxpayerCount: facts.exemptionTaxpayerCount,
      eligibleDependentCount: facts.exemptionDependentCount,
      age65EligibleCount: agedCount(input, options),
      config: inYear(WISCONSIN_STANDARD_DEDUCTION, input.year),
    }),
  notes: { 'wi-exemption-counts-unknown': EXEMPTION_COUNTS_NOTE },
};

/** The deduction slides down to nothing as income rises. */
export function wisconsinStandardDeduction({
  wisconsinIncome,
  config,
  filingStatus,
}: {
  readonly wisconsinIncome: number;
  readonly config: WisconsinStandardDeduction;
  readonly filingStatus: StateFilingStatus;
}): number {
  const income = Math.max(0, wisconsinIncome);
  switch (filingStatus) {
    case 'single':
      return wiSingleFormula(income, config.single);
    case 'marriedFilingJointly':
    case 'qualifyingSurvivingSpouse':
      return slidingAmount(config.marriedFilingJointly, income);
    case 'marriedFilingSeparately':
      return slidingAmount(config.marriedFilingSeparately, income);
    case 'headOfHousehold': {
      // At `secondSegmentStart`, the deduction has fallen to that of a single person.
      const { secondSegmentStart } = config.headOfHousehold;
      return income < secondSegmentStart
        ? slidingAmount(config.headOfHousehold, income)
        : wiSingleFormula(income, config.single);
    }
  }
}

export function wiSingleFormula(income: number, single: WisconsinDeductionRow): number {
  return slidingAmount(single, income);
}

export function wisconsinPersonalExemption({
  claimedAsDependent,
  eligibleTaxpayerCount,
  eligibleDependentCount,
  age65EligibleCount,
  config,
}: {
  readonly claimedAsDependent: boolean | undefined;
  readonly eligibleTaxpayerCount: number | undefined;
  readonly eligibleDependentCount: number | undefined;
  readonly age65EligibleCount: number | undefined;
  readonly config: WisconsinStandardDeduction;
}): StateAdjustment {
  if (claimedAsDependent === true) return subtraction(0);
  if (
    eligibleTaxpayerCount === undefined ||
    eligibleDependentCount === undefined ||
    age65EligibleCount === undefined
  ) {
    return refusal(COUNTS_UNKNOWN);
  }
  return subtraction(
    config.exemptionPerPerson * (eligibleTaxpayerCount + eligibleDependentCount) +
      config.age65Addition * age65EligibleCount,
  );
}

function slidingAmount(
  { maximum, fullThrough, phaseStart, phaseRate, zeroAt }: WisconsinDeductionRow,
  income: number,
): number {
  if (income <= fullThrough) return maximum;
  if (income >= zeroAt) return 0;
  // The law counts whole dollars: some cents lie above `fullThrough` and below `phaseStart`.
  return Math.max(0, maximum - phaseRate * Math.max(0, income - phaseStart));
}

const COUNTS_UNKNOWN: StateTaxWarning = {
  code: 'wi-exemption-counts-unknown',
  ruleId: 'wi-personal-exemptions',
  message: 'Wisconsin personal exemption fails closed when household counts are missing.',
  missingFacts: ['exemptionTaxpayerCount', 'exemptionDependentCount', 'age65EligibleCount'],
};
