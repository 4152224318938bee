import type { ObjectivePolicyId } from '#engine/decisions/objectivePolicies.ts';
import { cloneJson } from '#engine/foundation/jsonValues.ts';
import { type AcaContractEdit, acaContractRemovalFor } from '#engine/model/acaContractRemovals.ts';
import type { HealthcareConfig } from '#engine/model/plan.ts';
import type { ClaimAgeSearch } from '#engine/optimizer/types/answer.ts';
import type {
  ExactLedgerValidation,
  LedgerRecommendationState,
} from '#engine/optimizer/types/schedule.ts';
import type {
  TournamentCandidateRow,
  TournamentResult,
} from '#engine/optimizer/types/tournament.ts';

/** What the optimizer found, and why, in the words of a report. */
export interface ReportEvidence {
  readonly objectiveId: ObjectivePolicyId;
  readonly objectiveLabel: string;
  readonly recommendationState: LedgerRecommendationState | 'none';
  readonly winnerLabel: string;
  readonly winnerSource: TournamentResult['winnerSource'];
  readonly validation: ValidationEvidence | null;
  readonly candidates: readonly CandidateEvidence[];
  /** Null where no other claim age was looked for. */
  readonly claimAge: ClaimAgeEvidence | null;
}

export interface ValidationEvidence
  extends Pick<
    ExactLedgerValidation,
    | 'afterTaxEstateDelta'
    | 'endingNetWorthDelta'
    | 'lifetimeTaxDelta'
    | 'moneyLastsYearsDelta'
    | 'requestedConversionTotal'
    | 'executedConversionTotal'
    | 'executedConversionRatio'
    | 'firstMateriallyUnexecutedYear'
    | 'traditionalDepletionYear'
    | 'recommendationState'
  > {
  readonly baselineAfterTaxEstate: number;
  readonly candidateAfterTaxEstate: number;
}

export interface CandidateEvidence
  extends Pick<
    TournamentCandidateRow,
    'label' | 'afterTaxEstateDelta' | 'lifetimeTaxDelta' | 'moneyLastsYearsDelta'
  > {
  readonly candidateId: string;
  readonly lossReason: string;
}

/** Stored evidence may lack what is optional here. */
export interface ClaimAgeEvidence
  extends Pick<
    ClaimAgeSearch,
    | 'combinationsEvaluated'
    | 'winningClaimLabel'
    | 'jointExactEstate'
    | 'currentClaimExactEstate'
    | 'claimChangeEstateGain'
    | 'estateYear'
  > {
  readonly outcome?: ClaimAgeSearch['outcome'];
  readonly unpricedAca?: readonly UnpricedAcaYear[];
  readonly alreadyClaimed?: readonly (Omit<ClaimAgeSearch['alreadyClaimed'][number], 'streamId'> & {
    readonly name: string;
  })[];
}

interface UnpricedAcaYear {
  readonly year: number;
  readonly reasons: readonly string[];
  /** The edit that took out the year's premiums. */
  readonly removedBy?: AcaContractEdit;
}

/** A copy for the report, which tells by itself what the plan says of years without premiums. */
export function snapshotFindings(
  findings: ReportEvidence | undefined,
  healthcare: Pick<HealthcareConfig, 'acaYearsRemoved'>,
): ReportEvidence | null {
  if (!findings) return null;
  const copy = cloneJson(findings);
  if (!copy.claimAge?.unpricedAca) return copy;
  const unpricedAca = copy.claimAge.unpricedAca.map((unpriced) => {
    const removedBy = unpriced.reasons.includes('missing-year-contract')
      ? acaContractRemovalFor(healthcare, unpriced.year)
      : null;
    return removedBy === null ? unpriced : { ...unpriced, removedBy };
  });
  return { ...copy, claimAge: { ...copy.claimAge, unpricedAca } };
}
