import { derivedAge65EligibleCount } from './age65EligibleCount.ts';
import { withLikelyFacts } from './likelyFacts.ts';
import { emptyLeafAdjustment, subtraction } from './stateAdjustment.ts';
import type { StateReturn } from './stateReturn.ts';
import { connecticutPersonalExemption } from './states/connecticut.ts';
import { illinoisPersonalExemptionAllowance } from './states/illinois.ts';
import { massachusettsPersonalExemption } from './states/massachusetts.ts';
import { virginiaAgedTaxpayerCount } from './states/virginia.ts';
import { westVirginiaExemptions } from './states/westVirginia.ts';
import { wisconsinPersonalExemption } from './states/wisconsin.ts';
import type { StateAdjustment } from './stateTaxTypes.ts';

/** Where a state's own rule gives exemptions: the others have them in their standard deduction. */
export function personalExemptions(stateReturn: StateReturn, stateIncome: number): StateAdjustment {
  const { input, options, slice } = stateReturn;
  const whole = withLikelyFacts(input, options, ({ householdFacts: facts = {} }) =>
    exemptionsOfYear({ ...stateReturn, facts }, stateIncome),
  );
  if (slice.exemption === 1) return whole;
  return { ...whole, taxableIncomeDelta: whole.taxableIncomeDelta * slice.exemption };
}

function exemptionsOfYear(stateReturn: StateReturn, stateIncome: number): StateAdjustment {
  const { record, input, options, facts, status, couple, federal } = stateReturn;
  switch (record.code) {
    case 'CT':
      return subtraction(
        connecticutPersonalExemption(undefined, status, facts.connecticutAgi ?? stateIncome),
      );
    case 'IL':
      return illinoisPersonalExemptionAllowance({
        config: record.illinoisPersonalExemption,
        joint: couple,
        federalAgi: federal().agi,
        eligibleTaxpayerCount: facts.exemptionTaxpayerCount,
        eligibleDependentCount: facts.exemptionDependentCount,
        age65Count: agedCount(stateReturn),
      });
    case 'MA':
      return subtraction(massachusettsPersonalExemption(undefined, status, agedCount(stateReturn)));
    case 'VA': {
      const config = record.virginiaPersonalExemptions;
      if (config === undefined) return emptyLeafAdjustment();
      const { exemptionTaxpayerCount = couple ? 2 : 1, exemptionDependentCount = 0 } = facts;
      return subtraction(
        config.perExemption * (exemptionTaxpayerCount + exemptionDependentCount) +
          config.perAgedTaxpayer * virginiaAgedTaxpayerCount(input, options.householdFacts),
      );
    }
    case 'WI':
      return wisconsinPersonalExemption({
        claimedAsDependent: facts.claimedAsDependent,
        eligibleTaxpayerCount: facts.exemptionTaxpayerCount,
        eligibleDependentCount: facts.exemptionDependentCount,
        age65EligibleCount: agedCount(stateReturn),
        config: record.wisconsinStandardDeduction,
      });
    case 'WV':
      return westVirginiaExemptions({
        config: record.westVirginiaExemptions,
        federalExemptionCount: facts.federalExemptionCount,
        zeroFederalExemptionReason: facts.zeroFederalExemptionReason,
        survivingSpouse: facts.survivingSpouseQualification && {
          ...facts.survivingSpouseQualification,
          taxYear: input.year,
        },
      });
    default:
      return emptyLeafAdjustment();
  }
}

function agedCount({ input, options }: StateReturn): number {
  return (
    derivedAge65EligibleCount(options.householdFacts, input.year) ??
    Math.max(0, input.peopleAged65Plus)
  );
}
