import type { CaliforniaMilitaryExclusions } from '../../../params/state/stateOwnRules.ts';
import type { RetirementDistributionFact } from '../../retirementDistributionFacts.ts';
import { includedAmount } from '../distributionRows.ts';
import { emptyLeafAdjustment, subtraction } from '../stateAdjustment.ts';
import type { StateAdjustment } from '../stateTaxTypes.ts';

/** Exempts military pay and survivor benefits, up to a cap each for the whole household. */
export function californiaMilitaryExclusions(
  config: CaliforniaMilitaryExclusions,
  joint: boolean,
  federalAgi: number,
  rows: readonly RetirementDistributionFact[],
): StateAdjustment {
  if (federalAgi > (joint ? config.agiLimitJoint : config.agiLimitNonjoint)) {
    return emptyLeafAdjustment();
  }
  let retiredPay = 0;
  let survivorBenefits = 0;
  for (const row of rows) {
    if (row.sourceKind === 'militaryRetirement') retiredPay += includedAmount(row);
    else if (row.sourceKind === 'militarySurvivor') survivorBenefits += includedAmount(row);
  }
  return subtraction(
    Math.min(config.retirementCap, retiredPay) +
      Math.min(config.survivorBenefitCap, survivorBenefits),
  );
}
