import type { HsaAccountYearFact } from '../../../hsaAndNjIraYearFacts.ts';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import { includedAmount } from '../../distributionRows.ts';
import { KnownFacts, type SoldLot } from '../../hsaAdjustment.ts';
import { inYear } from '../../records/byYear.ts';
import {
  emptyLeafAdjustment,
  mergeLeafAdjustments,
  refusal,
  subtraction,
} from '../../stateAdjustment.ts';
import type { StateLaw } from '../../stateLaw.ts';
import type { StateAdjustment, StateTaxWarning } from '../../stateTaxTypes.ts';
import { CALIFORNIA_MILITARY_EXCLUSIONS, type CaliforniaMilitaryExclusions } from './figures.ts';

export const california: StateLaw = {
  retirement: ({ year, joint, federal, rows, remainingRows, byRecord }) => {
    const config = inYear(CALIFORNIA_MILITARY_EXCLUSIONS, year);
    const others = byRecord(remainingRows);
    if (config === null) return others;
    const military = californiaMilitaryExclusions(config, joint, federal().agi, rows);
    return mergeLeafAdjustments([military, others]);
  },
  healthSavings: { adjustment: californiaHsaCollectionAdjustment, lotsOf: californiaLots },
};

/**
 * Exempts military pay and survivor benefits, up to a cap each for the whole household. None are
 * exempt if federal AGI is above a limit.
 */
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

/**
 * If `accounts` is undefined, they are unknown, and the result is only a warning. An empty list
 * means that there are none.
 */
export function californiaHsaCollectionAdjustment(
  accounts: readonly HsaAccountYearFact[] | undefined,
): StateAdjustment {
  if (accounts === undefined) return refusal(CA_ACTIVITY_UNAVAILABLE);
  return mergeLeafAdjustments(accounts.map(californiaHsaAccountAdjustment));
}

/** California taxes contributions and earnings as they arise, and therefore no distributions. */
export function californiaHsaAccountAdjustment(account: HsaAccountYearFact): StateAdjustment {
  if (account.annualActivityComplete !== true) return refusal(CA_ACTIVITY_INCOMPLETE);
  const facts = new KnownFacts();
  const contributions =
    facts.amount('federalHsaDeduction', account.federalHsaDeduction) +
    facts.amount(
      'employerContributionExcludedFederally',
      account.employerContributionExcludedFederally,
    );
  const earnings =
    facts.amount('interest', account.interest) + facts.amount('dividends', account.dividends);
  const federallyIncluded = facts.amount(
    'nonqualifiedDistributionFederalAmount',
    account.nonqualifiedDistributionFederalAmount,
  );
  const lots = californiaLots(account);
  const gains =
    lots === undefined
      ? facts.amount('realizedGains', account.realizedGains)
      : facts.gainOf(lots, CA_LOT_INVALID);
  return facts.change(contributions + earnings + gains - federallyIncluded);
}

function californiaLots(account: HsaAccountYearFact): readonly SoldLot[] | undefined {
  return account.californiaAssetDispositions?.map(({ proceeds, californiaLotBasis }) => ({
    proceeds,
    basis: californiaLotBasis,
  }));
}

const hsaWarning = (code: string, message: string, missingFact: string): StateTaxWarning => ({
  code,
  ruleId: 'ca-hsa-nonconformity',
  message,
  missingFacts: [missingFact],
});

const CA_ACTIVITY_UNAVAILABLE = hsaWarning(
  'ca-hsa-activity-unavailable',
  'California HSA activity is unavailable; explicit empty annual activity is required for an exact result.',
  'hsaAccounts',
);
const CA_ACTIVITY_INCOMPLETE = hsaWarning(
  'ca-hsa-annual-activity-incomplete',
  'California HSA result is incomplete until annual contribution, gain, and distribution activity is explicitly complete.',
  'annualActivityComplete',
);
const CA_LOT_INVALID = hsaWarning(
  'ca-hsa-lot-invalid',
  'California HSA disposition requires finite nonnegative proceeds and California basis.',
  'californiaAssetDispositions',
);
