import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import { includedAmount } from '../../distributionRows.ts';
import {
  emptyLeafAdjustment,
  mergeLeafAdjustments,
  refusal,
  subtraction,
} from '../../stateAdjustment.ts';
import type { StateLaw } from '../../stateLaw.ts';
import type { StateAdjustment, StateRetirementYear, StateTaxWarning } from '../../stateTaxTypes.ts';

export const districtOfColumbia: StateLaw = { retirement: districtOfColumbiaRetirementDelta };

/** The state's own relief for retirement income, which replaces `bucketExclusion`. */
function districtOfColumbiaRetirementDelta({ rows }: StateRetirementYear): StateAdjustment {
  return mergeLeafAdjustments(
    rows.map((row) =>
      row.recipientAgeKnown ? dcGovernmentSurvivorExclusion(row) : refusal(AGE_UNKNOWN),
    ),
  );
}

/** D.C. Code § 47-1803.02(a)(2)(N)(ii). */
const SURVIVOR_AGE = 62;

/** Exempts what the District and the federal government pay to survivors aged 62 or older. */
export function dcGovernmentSurvivorExclusion(row: RetirementDistributionFact): StateAdjustment {
  const { sourceKind, survivorIssuer = 'unknown', recipientAgeYears } = row;
  const isSurvivor = sourceKind === 'governmentSurvivor' || sourceKind === 'militarySurvivor';
  if (!isSurvivor || recipientAgeYears < SURVIVOR_AGE) return emptyLeafAdjustment();
  if (sourceKind === 'governmentSurvivor') {
    if (survivorIssuer === 'unknown') return refusal(ISSUER_UNKNOWN);
    if (survivorIssuer === 'other') return emptyLeafAdjustment();
  }
  return subtraction(includedAmount(row));
}

const SURVIVOR_EXCLUSION = 'dc-government-survivor-n-ii';

const AGE_UNKNOWN: StateTaxWarning = {
  code: 'dc-survivor-age-unknown',
  ruleId: SURVIVOR_EXCLUSION,
  message: 'District survivor exclusion requires recipient age.',
  missingFacts: ['recipientAgeYears'],
};

const ISSUER_UNKNOWN: StateTaxWarning = {
  code: 'dc-survivor-issuer-unknown',
  ruleId: SURVIVOR_EXCLUSION,
  message: 'DC government-survivor exclusion withheld: issuer unknown.',
  missingFacts: ['survivorIssuer'],
};
