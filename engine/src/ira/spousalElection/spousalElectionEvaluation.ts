/*
 * Decides whether a surviving spouse has become the owner of an inherited IRA, and from which tax
 * year. The evaluator validates the years, the yearly history and the spouse's acts, stopping at
 * the first contradiction. It then gathers dated triggers from elections, contributions and
 * shortfalls, and picks the earliest one that is not after the tax year. Before answering, it
 * checks that the history reaches far enough to support the result. Contradictory evidence and a
 * missing year are returned as separate statuses, and neither carries an evidence identifier.
 */
import { deriveActionStructuralId } from '../../foundation/structuralIds.ts';
import { isUsdCents, type PersonId } from '../../model/fieldKinds.ts';
import { parseCivilIsoDate } from '../../params/civilDates.ts';

/** What a beneficiary had to take in a year and what was taken, in cents. */
export interface RequiredDistributionYear {
  readonly taxYear: number;
  readonly requiredAmount: number;
  readonly distributedAmount: number;
}

export interface SpousalElectionEvaluatorInput {
  readonly beneficiaryPersonId: PersonId;
  readonly decedentPersonId: PersonId;
  readonly relationship: 'survivingSpouse' | 'notSurvivingSpouse';
  readonly deathDate: string;
  /** The year for which the answer is wanted. */
  readonly taxYear: number;
  /** The last year whose history is complete. Absent: `taxYear`. */
  readonly completedThroughTaxYear?: number;
  /** Whether the election was made on January 1 of its year. */
  readonly affirmativeElectionAtTaxYearOpening?: boolean;
  /**
   * Needs one row for each year after the death up to the last complete year. Order does not
   * matter, but a repeated year is rejected.
   */
  readonly requiredDistributionHistory: readonly RequiredDistributionYear[];
  /** The years of contributions that were not rollovers. */
  readonly contributionYears: readonly number[];
  /**
   * May lie after `taxYear`; such an election is accepted but does not count yet.
   */
  readonly affirmativeElectionYear: number | null;
}

/**
 * These names also go into the evidence identifier, so renaming one changes the identifiers
 * derived from it.
 */
type SpousalElectionTrigger =
  'affirmativeElection' | 'contributionMade' | 'undistributedRequiredAmount';

export type SpousalElectionEvaluation =
  | {
      readonly status: 'spousalElectionNotApplicable';
      readonly relationship: 'notSurvivingSpouse';
      readonly evidenceId: string;
    }
  | { readonly status: 'spousalElectionEvidenceInconsistent'; readonly reason: string }
  | { readonly status: 'spousalElectionEvidenceIncomplete'; readonly missingTaxYear: number }
  | {
      readonly status: 'spousalOwnerTreatmentNotBegun';
      readonly evaluatedThroughTaxYear: number;
      readonly evidenceId: string;
    }
  | {
      readonly status: 'spousalOwnerTreatmentBegun';
      readonly trigger: SpousalElectionTrigger;
      readonly effectiveTaxYear: number;
      readonly evidenceId: string;
    };

/**
 * Whether, and from which year, a surviving spouse owns an inherited IRA: by electing it, by
 * contributing to it, or by leaving in it what a beneficiary had to take (Treas. Reg.
 * § 1.408-8(c)(1)).
 */
export function evaluateBeneficiarySpousalElection(
  input: SpousalElectionEvaluatorInput,
): SpousalElectionEvaluation {
  const { taxYear, completedThroughTaxYear: completedThrough = taxYear, relationship } = input;
  const deathYear = parseCivilIsoDate(input.deathDate)?.year;
  if (deathYear === undefined) return inconsistent('deathDate is not a civil ISO date');
  // The bounds must hold before the loop over the years runs, since they keep it finite and inside
  // the period being judged.
  const yearProblem = problemOfYears(taxYear, deathYear, completedThrough);
  if (yearProblem !== undefined) return inconsistent(yearProblem);

  // The position of each value is part of the identifier, and absent triggers are filled with null
  // so that the list keeps its length. A result without a trigger ends in two nulls; a
  // contribution in 2023 ends in "contributionMade", 2023.
  const evidenceIdOf = (status: SpousalElectionEvaluation['status'], begun?: DatedTrigger) =>
    deriveActionStructuralId('beneficiarySpousalElection', [
      status,
      input.beneficiaryPersonId,
      input.decedentPersonId,
      input.deathDate,
      taxYear,
      completedThrough,
      begun?.trigger ?? null,
      begun?.year ?? null,
    ]);
  // A beneficiary who is not a spouse leaves here, so neither the history nor the contribution
  // years are examined for that case.
  if (relationship === 'notSurvivingSpouse') {
    if (input.affirmativeElectionYear !== null) {
      return inconsistent('a non-spouse beneficiary cannot elect owner treatment');
    }
    const status = 'spousalElectionNotApplicable';
    return { status, relationship, evidenceId: evidenceIdOf(status) };
  }

  if (input.beneficiaryPersonId === input.decedentPersonId) {
    return inconsistent('beneficiary and decedent are the same person');
  }
  const history = historyByYear(input, deathYear, completedThrough);
  if (typeof history === 'string') return inconsistent(history);
  const actProblem = problemOfSpouseActs(input, deathYear);
  if (actProblem !== undefined) return inconsistent(actProblem);
  // The order of this list settles ties: the election comes first, then contributions, and the
  // loop below appends shortfalls last.
  const triggers = triggersOfSpouseActs(input);
  // The year of death is not examined. For a death in 2022 with history complete through 2025,
  // this visits 2023, 2024 and 2025; if the history is complete only through 2022 or 2021, it
  // visits none. A gap ends the evaluation even when an earlier election has already been found.
  for (let year = deathYear + 1; year <= completedThrough; year += 1) {
    const row = history.get(year);
    if (row === undefined) {
      return { status: 'spousalElectionEvidenceIncomplete', missingTaxYear: year };
    }
    if (isUnderdistributed(row)) triggers.push({ trigger: 'undistributedRequiredAmount', year });
  }
  // A completed year cannot exceed `taxYear`, so this limit matters for elections and
  // contributions, which may be dated later.
  const begun = earliestTrigger(triggers, taxYear);
  // Comes after the choice of trigger because a short history is acceptable only when ownership
  // began within it.
  if (!reachesTaxYear(input, completedThrough, begun)) {
    return inconsistent(
      'completed history ends before the prior year without an established owner transition',
    );
  }
  if (begun === undefined) {
    const status = 'spousalOwnerTreatmentNotBegun';
    return { status, evaluatedThroughTaxYear: completedThrough, evidenceId: evidenceIdOf(status) };
  }
  const status = 'spousalOwnerTreatmentBegun';
  const { trigger, year: effectiveTaxYear } = begun;
  return { status, trigger, effectiveTaxYear, evidenceId: evidenceIdOf(status, begun) };
}

interface DatedTrigger {
  readonly trigger: SpousalElectionTrigger;
  readonly year: number;
}

function inconsistent(reason: string): SpousalElectionEvaluation {
  return { status: 'spousalElectionEvidenceInconsistent', reason };
}

function problemOfYears(
  taxYear: number,
  deathYear: number,
  completedThrough: number,
): string | undefined {
  if (!Number.isSafeInteger(taxYear)) return 'taxYear is not an integer';
  if (taxYear < deathYear) return 'taxYear precedes the year of death';
  // One year before the death is allowed, so that a caller evaluating the year of death itself can
  // state that the prior year is the last complete one.
  const isWithinBoundary =
    Number.isSafeInteger(completedThrough) &&
    completedThrough <= taxYear &&
    completedThrough >= deathYear - 1;
  return isWithinBoundary
    ? undefined
    : 'completedThroughTaxYear is outside the distribution-history boundary';
}

/** Returns the history by tax year, or a text that says what is wrong with it. */
function historyByYear(
  input: SpousalElectionEvaluatorInput,
  deathYear: number,
  completedThrough: number,
): ReadonlyMap<number, RequiredDistributionYear> | string {
  const history = new Map<number, RequiredDistributionYear>();
  // The first faulty row decides the message, so the order of the input can change the reason but
  // not whether the history is accepted.
  for (const row of input.requiredDistributionHistory) {
    const { taxYear, requiredAmount, distributedAmount } = row;
    if (!Number.isSafeInteger(taxYear)) return 'history year is not an integer';
    if (taxYear <= deathYear) return 'history covers a year at or before the year of death';
    if (taxYear > completedThrough) {
      // The wording follows the field the caller supplied: without `completedThroughTaxYear`, the
      // limit is `taxYear` itself.
      return input.completedThroughTaxYear === undefined
        ? 'history covers a year after taxYear'
        : 'history covers a year after completedThroughTaxYear';
    }
    // Overwriting an earlier row could hide a shortfall, so a repeated year is refused even if
    // both rows agree.
    if (history.has(taxYear)) return 'history repeats a year';
    if (!isUsdCents(requiredAmount)) return 'history requiredAmount is not usd cents';
    if (!isUsdCents(distributedAmount)) return 'history distributedAmount is not usd cents';
    history.set(taxYear, row);
  }
  return history;
}

function problemOfSpouseActs(
  {
    affirmativeElectionYear,
    affirmativeElectionAtTaxYearOpening,
    contributionYears,
  }: SpousalElectionEvaluatorInput,
  deathYear: number,
): string | undefined {
  // The opening flag qualifies the date of an election, so it has no meaning without one.
  if (affirmativeElectionYear === null) {
    if (affirmativeElectionAtTaxYearOpening === true) {
      return 'opening execution requires an affirmative election year';
    }
  } else if (affirmativeElectionYear < deathYear) {
    return 'affirmative election precedes the year of death';
  }
  // The year of death itself is accepted, unlike in the history, which begins in the year after.
  for (const year of contributionYears) {
    if (!Number.isSafeInteger(year)) return 'contribution year is not an integer';
    if (year < deathYear) return 'contribution precedes the year of death';
  }
  return undefined;
}

function triggersOfSpouseActs({
  affirmativeElectionYear,
  contributionYears,
}: SpousalElectionEvaluatorInput): DatedTrigger[] {
  // `map` builds a new array, so the caller can append shortfalls without touching the input.
  const contributions = contributionYears.map((year) => ({
    trigger: 'contributionMade' as const,
    year,
  }));
  if (affirmativeElectionYear === null) return contributions;
  return [{ trigger: 'affirmativeElection', year: affirmativeElectionYear }, ...contributions];
}

export function isUnderdistributed({
  requiredAmount,
  distributedAmount,
}: Pick<RequiredDistributionYear, 'requiredAmount' | 'distributedAmount'>): boolean {
  // Strict comparison: 999 of 1,000 is a shortfall, 1,000 of 1,000 is not, and a year with nothing
  // required cannot be one.
  return distributedAmount < requiredAmount;
}

/**
 * The earliest trigger up to `taxYear`. Among triggers of the same year, the first in the list
 * counts.
 */
function earliestTrigger(
  triggers: readonly DatedTrigger[],
  taxYear: number,
): DatedTrigger | undefined {
  let earliest: DatedTrigger | undefined;
  for (const candidate of triggers) {
    if (candidate.year > taxYear) continue;
    // `<` rather than `<=` keeps the earlier list entry on a tie, which is what gives an election
    // precedence over a shortfall of the same year.
    if (earliest === undefined || candidate.year < earliest.year) earliest = candidate;
  }
  return earliest;
}

/** Whether the history is complete up to the tax year, or until the spouse became the owner. */
function reachesTaxYear(
  { taxYear, affirmativeElectionAtTaxYearOpening }: SpousalElectionEvaluatorInput,
  completedThrough: number,
  begun: DatedTrigger | undefined,
): boolean {
  // The current year may still be open: for 2026, history through 2025 is enough even if nothing
  // has triggered ownership.
  if (completedThrough >= taxYear - 1) return true;
  if (begun === undefined) return false;
  const isOpeningElection =
    affirmativeElectionAtTaxYearOpening === true && begun.trigger === 'affirmativeElection';
  // With history through 2023, a transition in 2023 is covered. One in 2024 is covered only if it
  // is an election made on January 1, because then no part of 2024 was spent as a beneficiary.
  return begun.year <= completedThrough + (isOpeningElection ? 1 : 0);
}
