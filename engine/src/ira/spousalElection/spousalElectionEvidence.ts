/*
 * Gathers the dated facts that count for a spousal election at the opening or the end of a tax
 * year. The stage is turned into a cutoff day, the observed history is checked against it, and
 * results committed by a projection are merged in when a simulation context is given. Elections
 * and contributions are then kept if they happened by the cutoff. Problems do not stop the
 * collection: they are appended to the caller's `missing` array, so the returned evidence is
 * complete only if nothing was added there.
 */
import {
  formatCivilDate,
  isCivilIsoDate,
  isoYear,
  parseCivilIsoDate,
} from '../../params/civilDates.ts';
import type { Section402c2j4Determination } from './spousalCatchUp.ts';
import type { RequiredDistributionYear } from './spousalElectionEvaluation.ts';

export type VerifiedAnswer = 'verifiedYes' | 'verifiedNo' | 'unknown';

interface ObservedEvent {
  readonly executedOn: string;
  readonly provenance: string;
}

export interface ObservedDistributionYear extends RequiredDistributionYear {
  /** The day up to which distributions were seen. */
  readonly observedThrough: string;
  /**
   * The row is not accepted until distributions have been observed up to this day, since a later
   * payment could still have met the requirement.
   */
  readonly legalDeadline: string;
  readonly provenance: string;
}

/** What was observed of a surviving spouse and an inherited IRA. */
export interface SpousalElectionGateFacts {
  readonly soleBeneficiaryStatus: 'verifiedSole' | 'verifiedNotSole' | 'unknown';
  readonly unlimitedWithdrawalRight: VerifiedAnswer;
  readonly beneficiaryIsDirectSpouseNamedOnIra: VerifiedAnswer;
  readonly affirmativeRedesignation: ObservedEvent | null;
  readonly nonRolloverContributions: readonly ObservedEvent[];
  readonly postDeathRequiredDistributionHistory: readonly ObservedDistributionYear[];
  readonly factsAsOfDate: string;
  readonly factsProvenance: string;
  /**
   * Looked at for problems only once an election has taken place by the cutoff.
   */
  readonly section402c2j4: Section402c2j4Determination;
}

interface ModeledEvent {
  readonly executedOn: string;
  readonly commitId: string;
}

export interface ModeledDistributionYear extends RequiredDistributionYear {
  readonly legalDeadline: string;
  readonly commitId: string;
}

/** What a projection has already settled beyond the observed facts. */
export interface SpousalSimulationContext {
  readonly simulationId: string;
  /**
   * Modeled events dated after this year are reported as missing evidence, not silently dropped.
   */
  readonly committedThroughTaxYear: number;
  readonly requiredDistributionHistory: readonly ModeledDistributionYear[];
  readonly affirmativeRedesignation?: ModeledEvent;
  readonly nonRolloverContributions: readonly ModeledEvent[];
  /**
   * Replaces the observed determination when the election itself is modeled, because the observed
   * one does not describe that election.
   */
  readonly section402c2j4?: Section402c2j4Determination;
}

export interface EvidenceRequest {
  readonly taxYear: number;
  readonly determinationStage: 'openingOfTaxYear' | 'endOfTaxYear';
  readonly electionFacts: SpousalElectionGateFacts;
  readonly simulationContext?: SpousalSimulationContext;
}

/** The evidence that counts at the beginning or end of the year, as requested. */
export interface SpousalElectionEvidence {
  /** The day on which the spouse elected to own the IRA. Null if this has not happened yet. */
  readonly electedOn: string | null;
  readonly catchUp: Section402c2j4Determination;
  readonly contributionYears: readonly number[];
  readonly history: readonly RequiredDistributionYear[];
}

/**
 * Collects the evidence that counts on the day of the determination. Adds to `missing` what is
 * incomplete, has no valid date or source, or has dates that do not fit together. From the observed
 * history, it adds only the first year at fault.
 */
export function collectSpousalElectionEvidence(
  request: EvidenceRequest,
  missing: string[],
): SpousalElectionEvidence {
  const { electionFacts, simulationContext } = request;
  const cutoff = stageCutoff(request);
  const historyProblem =
    cutoff === null ? 'factsAsOfDate' : problemOfObservedHistory(request, cutoff);
  // Collection goes on after a history problem, so one call can also report faults in the election
  // and the contributions.
  if (historyProblem !== undefined) missing.push(historyProblem);
  const settled =
    simulationContext === undefined
      ? observedAlone(electionFacts)
      : withModeled(request, simulationContext, missing);
  const { redesignation, catchUp, contributionYears, history } = settled;
  // Without a cutoff nobody can say which events have happened, so the election stays null and the
  // observed contributions are left out.
  if (cutoff === null) return { electedOn: null, catchUp, contributionYears, history };

  let electedOn: string | null = null;
  if (redesignation !== null) {
    const hasOccurred = occurredBy(redesignation, cutoff);
    if (hasOccurred === undefined) missing.push('affirmativeRedesignation evidence');
    // An event after the cutoff is neither a fault nor evidence: it is skipped, and `electedOn`
    // stays null.
    if (hasOccurred === true) {
      electedOn = redesignation.executedOn;
      // The amount to catch up depends on the year, so the determination is compared with the year
      // of the election, not with the tax year of the request.
      const catchUpProblem = problemOfCatchUp(catchUp, isoYear(electedOn));
      if (catchUpProblem !== undefined) missing.push(catchUpProblem);
    }
  }
  // Modeled contributions are already in the list by now; this adds the observed ones that
  // happened by the cutoff.
  for (const contribution of electionFacts.nonRolloverContributions) {
    const hasOccurred = occurredBy(contribution, cutoff);
    if (hasOccurred === undefined) missing.push('nonRolloverContribution evidence');
    if (hasOccurred === true) contributionYears.push(isoYear(contribution.executedOn));
  }
  return { electedOn, catchUp, contributionYears, history };
}

/** The day of the determination. Null if `taxYear` is not a valid calendar year. */
function stageCutoff({ taxYear, determinationStage }: EvidenceRequest): string | null {
  const day =
    determinationStage === 'openingOfTaxYear' ? { month: 1, day: 1 } : { month: 12, day: 31 };
  const cutoff = formatCivilDate({ year: taxYear, ...day });
  return isCivilIsoDate(cutoff) ? cutoff : null;
}

function problemOfObservedHistory(
  { determinationStage, electionFacts }: EvidenceRequest,
  cutoff: string,
): string | undefined {
  const { factsAsOfDate, postDeathRequiredDistributionHistory } = electionFacts;
  if (!isCivilIsoDate(factsAsOfDate)) return 'factsAsOfDate';
  const isOpening = determinationStage === 'openingOfTaxYear';
  // Opening means the start of January 1, so history must end before that day. For 2026, a
  // deadline of 2025-12-31 counts at the opening while 2026-01-01 does not; at year end,
  // 2026-12-31 still counts. Plain string comparison works because ISO dates sort in calendar
  // order.
  const isKnown = (date: string) => (isOpening ? date < cutoff : date <= cutoff);
  for (const row of postDeathRequiredDistributionHistory) {
    const { taxYear, observedThrough, legalDeadline, provenance } = row;
    if (
      provenance.trim() === '' ||
      !isCivilIsoDate(observedThrough) ||
      !isCivilIsoDate(legalDeadline)
    ) {
      return `history evidence taxYear ${taxYear}`;
    }
    // Comes before the chronology check, so a row that was observed too early gets this more
    // specific message.
    if (observedThrough < legalDeadline) {
      return `history observed before legal deadline taxYear ${taxYear}`;
    }
    // Nothing can have been observed after the day on which the facts were stated, nor may the row
    // rely on days beyond the cutoff.
    if (observedThrough > factsAsOfDate || !isKnown(legalDeadline) || !isKnown(observedThrough)) {
      return `history chronology taxYear ${taxYear}`;
    }
  }
  return undefined;
}

interface SettledEvidence {
  readonly redesignation: ObservedEvent | null;
  readonly catchUp: Section402c2j4Determination;
  readonly contributionYears: number[];
  readonly history: RequiredDistributionYear[];
}

/**
 * Returns fresh arrays because the callers append to them; the observed history passed in by the
 * caller stays unchanged.
 */
function observedAlone(facts: SpousalElectionGateFacts): SettledEvidence {
  return {
    redesignation: facts.affirmativeRedesignation,
    catchUp: facts.section402c2j4,
    contributionYears: [],
    history: [...facts.postDeathRequiredDistributionHistory],
  };
}

/**
 * Adds what the projection has settled to the observed facts. Each `ModeledEvent` and
 * `ModeledDistributionYear` needs a `commitId` of its own and must belong to a year that the
 * projection has settled.
 */
function withModeled(
  { taxYear, determinationStage, electionFacts }: EvidenceRequest,
  simulation: SpousalSimulationContext,
  missing: string[],
): SettledEvidence {
  const { simulationId, committedThroughTaxYear: committedThrough } = simulation;
  // At the opening of 2026 a projection can have settled 2025 at the latest; at the end of 2026 it
  // may also have settled 2026.
  const lastSettledYear = determinationStage === 'openingOfTaxYear' ? taxYear - 1 : taxYear;
  if (
    simulationId.trim() === '' ||
    !Number.isSafeInteger(committedThrough) ||
    committedThrough > lastSettledYear
  ) {
    missing.push('simulationContext commitment boundary');
  }
  const commitIds = new Set<string>();
  // Shared by history rows, the election and contributions, so an id used for one kind cannot be
  // used again for another. The id is recorded even when the item is later refused for a different
  // reason.
  const isNewCommit = (commitId: string) => {
    const isNew = commitId.trim() !== '' && !commitIds.has(commitId);
    commitIds.add(commitId);
    return isNew;
  };
  const isCommitted = ({ commitId, executedOn }: ModeledEvent) => {
    const date = parseCivilIsoDate(executedOn);
    // `isNewCommit` stands first so that the id is registered even if the date turns out to be
    // invalid.
    return isNewCommit(commitId) && date !== null && date.year <= committedThrough;
  };

  const { contributionYears, history, ...observed } = observedAlone(electionFacts);
  // Starts with the observed years, so a modeled row cannot replace or repeat an observed one.
  const years = new Set(history.map((row) => row.taxYear));
  for (const row of simulation.requiredDistributionHistory) {
    const deadline = parseCivilIsoDate(row.legalDeadline);
    // The deadline, not the tax year, must fall in a settled year. A 2025 row with a deadline in
    // April 2026 is refused while the projection is committed only through 2025, and accepted once
    // it reaches 2026.
    if (
      isNewCommit(row.commitId) &&
      Number.isSafeInteger(row.taxYear) &&
      deadline !== null &&
      row.taxYear <= deadline.year &&
      deadline.year <= committedThrough &&
      !years.has(row.taxYear)
    ) {
      years.add(row.taxYear);
      history.push(row);
    } else {
      missing.push(`simulation history commitment taxYear ${row.taxYear}`);
    }
  }

  let { redesignation, catchUp } = observed;
  const elected = simulation.affirmativeRedesignation;
  if (elected !== undefined) {
    // An observed election takes precedence: a modeled one beside it is reported and leaves both
    // the election and its determination as they were.
    if (isCommitted(elected) && redesignation === null) {
      // The simulation's id serves as the source, so a blank one makes this election fail the
      // later evidence check as well.
      redesignation = { executedOn: elected.executedOn, provenance: simulationId };
      // Without a modeled determination the result is `incomplete`, which later surfaces as a
      // problem instead of falling back on the observed one.
      catchUp = simulation.section402c2j4 ?? { status: 'incomplete', reason: 'invalidInput' };
    } else {
      missing.push('simulation affirmative commitment');
    }
  }
  for (const contribution of simulation.nonRolloverContributions) {
    // The year is taken without a test against the cutoff; `isCommitted` has already limited it to
    // settled years.
    if (isCommitted(contribution)) contributionYears.push(isoYear(contribution.executedOn));
    else missing.push('simulation contribution commitment');
  }
  return { redesignation, catchUp, contributionYears, history };
}

/** Whether an event happened by `cutoff`. Undefined if the event has no valid date or no source. */
function occurredBy(
  { executedOn, provenance }: ObservedEvent,
  cutoff: string,
): boolean | undefined {
  if (provenance.trim() === '' || !isCivilIsoDate(executedOn)) return undefined;
  // The cutoff day itself is included, so an election made on January 1 counts at the opening of
  // that year.
  return executedOn <= cutoff;
}

function problemOfCatchUp(
  determination: Section402c2j4Determination,
  electionYear: number,
): string | undefined {
  // The reason is passed on in the text, so 'missingCurrentYearReferenceBalance' reaches the
  // caller as "section402c2j4 missingCurrentYearReferenceBalance".
  if (determination.status === 'incomplete') return `section402c2j4 ${determination.reason}`;
  const { factsAsOfDate, provenance } = determination;
  if (!isCivilIsoDate(factsAsOfDate) || provenance.trim() === '') return 'section402c2j4 evidence';
  // Only an `applicable` determination carries a year. The not-applicable ones need just a valid
  // date and a source.
  const isOfAnotherYear =
    determination.status === 'applicable' && determination.distributionTaxYear !== electionYear;
  return isOfAnotherYear ? 'section402c2j4 distributionTaxYear' : undefined;
}
