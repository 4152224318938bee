import type { IllinoisPersonalExemption } from '../../../params/state/stateOwnRules.ts';
import { agedCount } from '../age65EligibleCount.ts';
import { latestPublishedRule } from '../latestPublishedRule.ts';
import { emptyLeafAdjustment, refusal, subtraction } from '../stateAdjustment.ts';
import type { StateLaw } from '../stateLaw.ts';
import type { StateAdjustment, StateTaxWarning } from '../stateTaxTypes.ts';

export const illinois: StateLaw = {
  exemptions: ({ record, input, options, facts, couple, federal }) =>
    illinoisPersonalExemptionAllowance({
      config: record.illinoisPersonalExemption,
      joint: couple,
      federalAgi: federal().agi,
      eligibleTaxpayerCount: facts.exemptionTaxpayerCount,
      eligibleDependentCount: facts.exemptionDependentCount,
      age65Count: agedCount(input, options),
    }),
};

/** An allowance for each person on the return, and more from 65; none at a high income. */
export function illinoisPersonalExemptionAllowance(facts: {
  readonly config: IllinoisPersonalExemption | undefined;
  readonly joint: boolean;
  readonly federalAgi: number;
  readonly eligibleTaxpayerCount: number | undefined;
  readonly eligibleDependentCount: number | undefined;
  readonly age65Count: number | undefined;
}): StateAdjustment {
  const config = facts.config ?? latestPublishedRule('IL', 'illinoisPersonalExemption');
  if (config === undefined) throw new Error('Missing versioned Illinois exemption parameters');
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
