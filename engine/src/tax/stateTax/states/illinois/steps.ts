import { agedCount } from '../../age65EligibleCount.ts';
import { inYear } from '../../records/byYear.ts';
import { emptyLeafAdjustment, refusal, subtraction } from '../../stateAdjustment.ts';
import type { StateLaw } from '../../stateLaw.ts';
import type { StateAdjustment, StateTaxWarning } from '../../stateTaxTypes.ts';
import { EXEMPTION_COUNTS_NOTE } from '../../worksheet/recurringQuestions.ts';
import { ILLINOIS_PERSONAL_EXEMPTION, type IllinoisPersonalExemption } from './figures.ts';

export const illinois: StateLaw = {
  exemptions: ({ input, options, facts, couple, federal }) =>
    illinoisPersonalExemptionAllowance({
      config: inYear(ILLINOIS_PERSONAL_EXEMPTION, input.year),
      joint: couple,
      federalAgi: federal().agi,
      eligibleTaxpayerCount: facts.exemptionTaxpayerCount,
      eligibleDependentCount: facts.exemptionDependentCount,
      age65Count: agedCount(input, options),
    }),
  notes: { 'il-exemption-counts-unknown': EXEMPTION_COUNTS_NOTE },
};

/** An allowance for each person on the return, and more from 65; none at a high income. */
export function illinoisPersonalExemptionAllowance(facts: {
  readonly config: IllinoisPersonalExemption;
  readonly joint: boolean;
  readonly federalAgi: number;
  readonly eligibleTaxpayerCount: number | undefined;
  readonly eligibleDependentCount: number | undefined;
  readonly age65Count: number | undefined;
}): StateAdjustment {
  const { config } = facts;
  if (facts.federalAgi > (facts.joint ? config.agiCutoffJoint : config.agiCutoffNonjoint)) {
    return emptyLeafAdjustment();
  }
  const { eligibleTaxpayerCount, eligibleDependentCount, age65Count } = facts;
  if (
    eligibleTaxpayerCount === undefined ||
    eligibleDependentCount === undefined ||
    age65Count === undefined
  ) {
    return refusal(COUNTS_UNKNOWN);
  }
  return subtraction(
    config.basicAllowance * (eligibleTaxpayerCount + eligibleDependentCount) +
      config.age65Addition * age65Count,
  );
}

const COUNTS_UNKNOWN: StateTaxWarning = {
  code: 'il-exemption-counts-unknown',
  ruleId: 'il-personal-exemption-allowance',
  message: 'Illinois personal exemption fails closed when household counts/ages are missing.',
  missingFacts: ['exemptionTaxpayerCount', 'exemptionDependentCount', 'age65EligibleCount'],
};
