/*
 * Decides for one tax year whether a surviving spouse's inherited IRA moves to owner treatment.
 * The checks run from the most to the least conclusive: the relationship, verified ineligibility,
 * unknown facts, the evaluator's verdict, and last the catch-up of a late election. Each can end
 * the decision, and only a result of `evaluated` can route the account to owner treatment. The
 * rules on what begins that treatment are the evaluator's; the code here chooses how many years of
 * history it gets to see.
 */
import type { PersonId, UsdCents } from '../../model/fieldKinds.ts';
import { isoYear } from '../../params/civilDates.ts';
import {
  evaluateBeneficiarySpousalElection,
  isUnderdistributed,
  type SpousalElectionEvaluation,
} from './spousalElectionEvaluation.ts';
import {
  collectSpousalElectionEvidence,
  type EvidenceRequest,
  type SpousalElectionEvidence,
  type SpousalElectionGateFacts,
} from './spousalElectionEvidence.ts';

/**
 * The tax year, the stage, the election facts and the optional simulation come from
 * `EvidenceRequest`, so the same object can be handed on to the collector of evidence.
 */
export interface SpousalElectionGateInput extends EvidenceRequest {
  readonly beneficiaryPersonId: PersonId;
  readonly decedentPersonId: PersonId;
  readonly relationship: 'survivingSpouse' | 'notSurvivingSpouse';
  readonly deathDate: string;
  /**
   * The part of the owner's distribution for the year of death that is still to be taken.
   * Projections pass 0.
   */
  readonly deathYearDecedentResidualRmd: UsdCents;
}

/**
 * Each reason stands for a fact verified to be against the spouse. A fact that is merely unknown
 * leads to `missingFacts` instead.
 */
type SpousalElectionIneligibility =
  'notSoleBeneficiary' | 'noUnlimitedWithdrawalRight' | 'notDirectSpouseNamedOnIra';

/**
 * The residual is joined to every outcome, because it is due whatever the election comes to.
 * Callers can still narrow the result by `status`.
 */
export type SpousalElectionGateResult = SpousalElectionGateOutcome & {
  readonly deathYearDecedentResidualRmdDue: UsdCents;
};

type SpousalElectionGateOutcome =
  | {
      readonly status: 'spousalElectionNotApplicable';
      readonly evaluator: SpousalElectionEvaluation;
    }
  | { readonly status: 'eligibilityNotMet'; readonly reason: SpousalElectionIneligibility }
  | { readonly status: 'missingFacts'; readonly missing: readonly string[] }
  | {
      readonly status: 'lateElectionCatchUpIncomplete';
      readonly requiredAmount: UsdCents;
      readonly observedDistributedAmount: UsdCents;
      readonly remainingAmount: UsdCents;
    }
  | {
      readonly status: 'evaluated';
      readonly evaluator: SpousalElectionEvaluation;
      /**
       * True exactly when the evaluator says that owner treatment has begun.
       */
      readonly routeToOwnerTreatment: boolean;
      readonly evaluationContext: 'observed' | 'simulation';
      /**
       * Present only if the request has a simulation context; otherwise the key is left out, not
       * set to undefined.
       */
      readonly simulationId?: string;
    };

/**
 * Whether an inherited IRA follows the rules of an owner from now on. While facts are missing, or
 * while a late election still owes its catch-up, it stays on the beneficiary's schedule.
 */
export function gateBeneficiarySpousalElectionForAnnualCoordinator(
  input: SpousalElectionGateInput,
): SpousalElectionGateResult {
  const outcome =
    input.relationship === 'survivingSpouse' ? gateSurvivingSpouse(input) : gateOtherPerson(input);
  return { ...outcome, deathYearDecedentResidualRmdDue: input.deathYearDecedentResidualRmd };
}

/**
 * The empty lists are enough because the relationship alone decides. The evaluator is still
 * called, so that the result carries its evaluation; any other status than the expected one ends
 * as a missing fact and never as owner treatment.
 */
function gateOtherPerson(input: SpousalElectionGateInput): SpousalElectionGateOutcome {
  const { beneficiaryPersonId, decedentPersonId, relationship, deathDate, taxYear } = input;
  const evaluator = evaluateBeneficiarySpousalElection({
    beneficiaryPersonId,
    decedentPersonId,
    relationship,
    deathDate,
    taxYear,
    requiredDistributionHistory: [],
    contributionYears: [],
    affirmativeElectionYear: null,
  });
  return evaluator.status === 'spousalElectionNotApplicable'
    ? { status: evaluator.status, evaluator }
    : { status: 'missingFacts', missing: ['unexpected evaluator status for non-spouse'] };
}

function gateSurvivingSpouse(input: SpousalElectionGateInput): SpousalElectionGateOutcome {
  const { electionFacts, simulationContext } = input;
  const ineligibility = ineligibilityOf(electionFacts);
  // This must come before the unknown facts: a spouse verified not to be the sole beneficiary gets
  // that answer even if the provenance is blank.
  if (ineligibility !== undefined) return { status: 'eligibilityNotMet', reason: ineligibility };
  const missing = unknownFactsOf(electionFacts);
  // The collector receives the same `missing` array and adds its own findings to it, so the length
  // is tested only afterwards and the evidence is not used before that test.
  const evidence = collectSpousalElectionEvidence(input, missing);
  if (missing.length > 0) return { status: 'missingFacts', missing };

  const evaluator = evaluateEvidence(input, evidence);
  if (evaluator.status === 'spousalElectionEvidenceIncomplete') {
    const fact = `requiredDistributionHistory taxYear ${evaluator.missingTaxYear}`;
    return { status: 'missingFacts', missing: [fact] };
  }
  if (evaluator.status === 'spousalElectionEvidenceInconsistent') {
    return { status: 'missingFacts', missing: [`inconsistent: ${evaluator.reason}`] };
  }
  const { catchUp } = evidence;
  const hasBegun = evaluator.status === 'spousalOwnerTreatmentBegun';
  // Only an election waits for a catch-up. If a shortfall or a contribution began the treatment,
  // the remaining amount is ignored. With 5,000 required and 3,000 distributed, the 2,000 left
  // blocks the election; at 0 it goes through.
  if (
    hasBegun &&
    evaluator.trigger === 'affirmativeElection' &&
    catchUp.status === 'applicable' &&
    catchUp.remainingToDistributeBeforeElection > 0
  ) {
    return {
      status: 'lateElectionCatchUpIncomplete',
      requiredAmount: catchUp.amountTreatedAsCurrentDistributionRmd,
      observedDistributedAmount: catchUp.amountActuallyDistributed,
      remainingAmount: catchUp.remainingToDistributeBeforeElection,
    };
  }
  return {
    status: 'evaluated',
    evaluator,
    routeToOwnerTreatment: hasBegun,
    ...(simulationContext === undefined
      ? { evaluationContext: 'observed' }
      : { evaluationContext: 'simulation', simulationId: simulationContext.simulationId }),
  };
}

function ineligibilityOf(
  facts: SpousalElectionGateFacts,
): SpousalElectionIneligibility | undefined {
  if (facts.soleBeneficiaryStatus === 'verifiedNotSole') return 'notSoleBeneficiary';
  if (facts.unlimitedWithdrawalRight === 'verifiedNo') return 'noUnlimitedWithdrawalRight';
  if (facts.beneficiaryIsDirectSpouseNamedOnIra === 'verifiedNo') {
    return 'notDirectSpouseNamedOnIra';
  }
  return undefined;
}

function unknownFactsOf(facts: SpousalElectionGateFacts): string[] {
  // The wider type `string[]` is needed because names other than the three statuses are added to
  // the list later.
  const missing: string[] = STATUSES.filter((name) => facts[name] === 'unknown');
  if (facts.factsProvenance.trim() === '') missing.push('factsProvenance');
  return missing;
}

/**
 * The order here is the order in which unknown statuses are reported. `as const` keeps the names
 * as literal types, so that they can index the facts.
 */
const STATUSES = [
  'soleBeneficiaryStatus',
  'unlimitedWithdrawalRight',
  'beneficiaryIsDirectSpouseNamedOnIra',
] as const;

/**
 * Determines from the evidence whether the spouse is treated as the owner. History is needed only
 * up to the first year in which this may have begun.
 */
function evaluateEvidence(
  input: SpousalElectionGateInput,
  { electedOn, contributionYears, history }: SpousalElectionEvidence,
): SpousalElectionEvaluation {
  const { beneficiaryPersonId, decedentPersonId, relationship, deathDate, taxYear } = input;
  const isOpeningStage = input.determinationStage === 'openingOfTaxYear';
  const electionYear = electedOn === null ? null : isoYear(electedOn);
  // An election on January 1 covers its whole year, so the year before is the last one that needs
  // history. Without an election the comparison with `true` gives false.
  const isOpeningElection = electedOn?.endsWith('-01-01') === true;

  // The last year whose history is required. For 2026 it starts at 2025 in the opening stage and
  // at 2026 at year end; `limitTo` can only lower it, so the order of the calls below does not
  // matter.
  let evaluatedThrough = isOpeningStage ? taxYear - 1 : taxYear;
  const limitTo = (year: number) => {
    evaluatedThrough = Math.min(evaluatedThrough, year);
  };
  // An election on 2024-01-01 sets the limit to 2023, one on 2025-06-01 to 2025.
  if (electionYear !== null) limitTo(isOpeningElection ? electionYear - 1 : electionYear);
  for (const year of contributionYears) limitTo(year);
  for (const row of history) if (isUnderdistributed(row)) limitTo(row.taxYear);
  // An event in the current year makes that year's own row unnecessary: with an election on
  // 2026-06-01, the end of 2026 asks for history through 2025 only.
  if (electionYear === taxYear || contributionYears.includes(taxYear)) limitTo(taxYear - 1);

  // Only the history is cut at the limit. Contribution years and the election year go in whole, so
  // the evaluator can still find a beginning that lies after the last required row.
  return evaluateBeneficiarySpousalElection({
    beneficiaryPersonId,
    decedentPersonId,
    relationship,
    deathDate,
    taxYear,
    completedThroughTaxYear: evaluatedThrough,
    affirmativeElectionAtTaxYearOpening: isOpeningElection,
    requiredDistributionHistory: history.filter((row) => row.taxYear <= evaluatedThrough),
    contributionYears,
    affirmativeElectionYear: electionYear,
  });
}
