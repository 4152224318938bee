/*
 * Turns an inherited account of the plan into the question that the spousal election gate answers.
 * The account is first tested for whether the question arises at all, then for facts without which
 * it cannot be asked; either test can end the work early. What remains is cut down to what was
 * known by a cutoff date, so that a later election, contribution or observation cannot influence
 * an earlier determination. Dates are compared as ISO strings, whose alphabetical order is their
 * order in time. Amounts change from plan dollars to ledger cents on the way.
 */
import type { RothAccount, TraditionalAccount } from '../../model/balanceAccounts.ts';
import { planDollarsToLedgerCents } from '../../model/exactCents.ts';
import { asPersonId, asUsdCents } from '../../model/fieldKinds.ts';
import type { InheritedAccount } from '../../model/inheritedAccount.ts';
import type { SpousalElectionFacts } from '../../model/spousalElection.ts';
import { formatCivilDate, isCivilIsoDate } from '../../params/civilDates.ts';
import {
  determineSection402c2j4CatchUp,
  type Section402c2j4Determination,
} from './spousalCatchUp.ts';
import type {
  EvidenceRequest,
  ObservedDistributionYear,
  SpousalElectionGateFacts,
  SpousalSimulationContext,
  VerifiedAnswer,
} from './spousalElectionEvidence.ts';
import {
  gateBeneficiarySpousalElectionForAnnualCoordinator,
  type SpousalElectionGateResult,
} from './spousalElectionGate.ts';

export interface InheritedElectionRequest {
  readonly account: TraditionalAccount | RothAccount;
  readonly taxYear: number;
  readonly determinationStage: EvidenceRequest['determinationStage'];
  readonly simulationContext?: SpousalSimulationContext;
}

/**
 * Whether a surviving spouse inherited an IRA directly, not through a trust or estate. Only then
 * can the spouse make it their own.
 */
export function isInheritedBySpouse({
  kind,
  inherited,
}: TraditionalAccount | RothAccount): boolean {
  // Undefined for an account that was not inherited, which then fails the comparisons below
  // instead of throwing.
  const beneficiary = inherited?.beneficiary;
  return (
    kind === 'ira' &&
    beneficiary?.beneficiaryClass === 'designated-individual' &&
    beneficiary.edbCategory === 'surviving-spouse'
  );
}

/**
 * Determines whether a spouse owns an inherited IRA at the beginning or end of a year, from the
 * plan and from what a projection has settled. Null if `isInheritedBySpouse` is false.
 */
export function gateSpousalElectionFromInheritedAccount(
  request: InheritedElectionRequest,
): SpousalElectionGateResult | null {
  const { account, taxYear, determinationStage, simulationContext } = request;
  const { inherited, ownerPersonId } = account;
  // This has to come before the checks for missing facts: an account that no spouse can take over
  // gets null, not a request for facts that would change nothing.
  if (inherited?.beneficiary === undefined || !isInheritedBySpouse(account)) return null;
  const { decedentId, ownerDeathDate, beneficiary } = inherited;
  const { spousalElectionFacts: facts } = beneficiary;
  // Both ids are checked together, so that one answer can name both. The checks after this one
  // stop at the first problem.
  if (ownerPersonId === null || decedentId === undefined) {
    const missing = [
      ...(ownerPersonId === null ? ['beneficiaryPersonId'] : []),
      ...(decedentId === undefined ? ['decedentId'] : []),
    ];
    return missingFacts(missing);
  }
  if (ownerDeathDate === undefined) return missingFacts(['ownerDeathDate']);
  if (facts === undefined) return missingFacts([ELECTION_HISTORY]);
  const problem = problemOfFacts(facts);
  if (problem !== undefined) return missingFacts([problem]);

  // For 2026 the cutoff is 2026-01-01 at the opening and 2026-12-31 at any other stage. An
  // election made on the cutoff day itself still counts.
  const isOpening = determinationStage === 'openingOfTaxYear';
  const cutoff = formatCivilDate(
    isOpening ? { year: taxYear, month: 1, day: 1 } : { year: taxYear, month: 12, day: 31 },
  );
  return gateBeneficiarySpousalElectionForAnnualCoordinator({
    beneficiaryPersonId: asPersonId(ownerPersonId),
    decedentPersonId: asPersonId(decedentId),
    relationship: 'survivingSpouse',
    ...(simulationContext && { simulationContext }),
    deathDate: ownerDeathDate,
    taxYear,
    determinationStage,
    electionFacts: {
      soleBeneficiaryStatus: soleStatus(beneficiary.soleBeneficiary),
      unlimitedWithdrawalRight: unlimitedRight(beneficiary.spouseUnlimitedWithdrawalRight),
      beneficiaryIsDirectSpouseNamedOnIra: facts.directSpouseNamedOnIra ?? 'unknown',
      affirmativeRedesignation: redesignationBy(cutoff, facts),
      nonRolloverContributions: (facts.nonRolloverContributionEvents ?? [])
        .filter((event) => event.executionDate <= cutoff && event.observedAsOfDate <= cutoff)
        .map(({ executionDate, provenance }) => ({
          executedOn: executionDate,
          provenance: provenance.source,
        })),
      postDeathRequiredDistributionHistory: historyKnownBy(cutoff, inherited, isOpening),
      factsAsOfDate: facts.provenance.asOf,
      factsProvenance: facts.provenance.source,
      section402c2j4: catchUpOf(account.type, facts),
    },
    deathYearDecedentResidualRmd: NO_CENTS,
  });
}

const ELECTION_HISTORY = 'explicit election and contribution history';
const NO_CENTS = asUsdCents(0);

/**
 * The gate's own form of answer, so that callers handle facts missing here like those that the
 * gate finds missing. No residual distribution of the decedent is reported.
 */
function missingFacts(missing: readonly string[]): SpousalElectionGateResult {
  return { status: 'missingFacts', missing, deathYearDecedentResidualRmdDue: NO_CENTS };
}

/**
 * An unanswered question stays `unknown`. Treating undefined as false would turn it into a
 * verified no.
 */
export function soleStatus(
  isSole: boolean | undefined,
): SpousalElectionGateFacts['soleBeneficiaryStatus'] {
  if (isSole === undefined) return 'unknown';
  return isSole ? 'verifiedSole' : 'verifiedNotSole';
}

export function unlimitedRight(hasRight: boolean | undefined): VerifiedAnswer {
  if (hasRight === undefined) return 'unknown';
  return hasRight ? 'verifiedYes' : 'verifiedNo';
}

/**
 * Returns the name of the first fact that is missing or inconsistent, or undefined if the gate can
 * be asked.
 */
function problemOfFacts({
  affirmativeElectionYear: electionYear,
  affirmativeElectionDate: electionDate,
  nonRolloverContributionYears: contributionYears,
  nonRolloverContributionEvents: events,
}: SpousalElectionFacts): string | undefined {
  // Only undefined means unanswered. A date of null states that there was no election, and passes.
  if (
    (electionYear === undefined && electionDate === undefined) ||
    contributionYears === undefined
  ) {
    return ELECTION_HISTORY;
  }
  // A year alone cannot be compared with a cutoff inside that year, so the exact date is asked
  // for.
  if (typeof electionYear === 'number' && electionDate === undefined) {
    return 'affirmativeElectionDate';
  }
  // Without events, an empty list of years is enough, since it says that nothing was contributed.
  // Any year in the list needs its event, because the gate is given dates and not years.
  if (events === undefined) {
    return contributionYears.length > 0 ? 'nonRolloverContributionEvents' : undefined;
  }
  // Each contribution must be made, then observed, then vouched for by its source, in that order;
  // equal dates are allowed.
  const areInOrder = events.every(
    ({ executionDate, observedAsOfDate, provenance }) =>
      isCivilIsoDate(executionDate) &&
      isCivilIsoDate(observedAsOfDate) &&
      executionDate <= observedAsOfDate &&
      provenance.asOf >= observedAsOfDate &&
      provenance.source.trim() !== '',
  );
  return areInOrder ? undefined : 'nonRolloverContributionEvents chronology/provenance';
}

function redesignationBy(
  cutoff: string,
  { affirmativeElectionDate: electedOn, provenance }: SpousalElectionFacts,
): SpousalElectionGateFacts['affirmativeRedesignation'] {
  // Null stands for no election known by the cutoff. An election dated after the facts were stated
  // is also left out, because that statement cannot vouch for it. One made on 2026-03-01 is
  // therefore null at the opening of 2026 but counts at its end, if the facts are from that day or
  // later.
  if (typeof electedOn !== 'string' || electedOn > cutoff || electedOn > provenance.asOf) {
    return null;
  }
  return { executedOn: electedOn, provenance: provenance.source };
}

/**
 * The years of the spouse's distributions as a beneficiary. A year counts only if the household
 * observed it on or after its deadline, and no later than `cutoff`. The year of death is left out,
 * because its distribution was the owner's.
 */
function historyKnownBy(
  cutoff: string,
  { annualDistributionHistory = [], ownerDeathYear }: InheritedAccount,
  isOpening: boolean,
): ObservedDistributionYear[] {
  const cutoffYear = Number(cutoff.slice(0, 4));
  // The opening of 2026 looks at years up to 2025, and its end also at 2026.
  const lastYear = isOpening ? cutoffYear - 1 : cutoffYear;
  return annualDistributionHistory.flatMap((row) => {
    const { taxYear, observedAsOfDate: observed, legalDistributionDeadline: deadline } = row;
    if (taxYear <= ownerDeathYear || taxYear > lastYear) return [];
    if (observed === undefined || deadline === undefined) return [];
    // At the opening the cutoff is January 1, and only what was observed before that day was known
    // when the year began. At the end, December 31 itself is included. A row for 2025 observed on
    // 2026-01-05 thus counts at the end of 2026 but not at its opening.
    const isKnown = isOpening ? observed < cutoff : observed <= cutoff;
    // Before the deadline more could still be taken, so the amount would not yet show whether the
    // year's requirement was met.
    if (!isKnown || observed < deadline) return [];
    return {
      taxYear,
      requiredAmount: planDollarsToLedgerCents(row.requiredAmount),
      distributedAmount: planDollarsToLedgerCents(row.distributedAmount),
      observedThrough: observed,
      legalDeadline: deadline,
      provenance: row.provenance.source,
    };
  });
}

function catchUpOf(
  accountType: 'traditional' | 'roth',
  { section402c2j4Inputs: inputs, preElectionDistributionMethod }: SpousalElectionFacts,
): Section402c2j4Determination {
  // Without the worksheet nothing can be calculated, so the answer is incomplete rather than an
  // amount of zero.
  if (inputs === undefined) return { status: 'incomplete', reason: 'unknownDistributionMethod' };
  const { currentYearRmdReferenceBalance: balance, provenance } = inputs;
  // The spread comes first because the entries after it replace some of its values: dollar amounts
  // by cents, and the provenance record by its source alone. A balance of `unknown` is passed on
  // as it is, since it has no cents.
  return determineSection402c2j4CatchUp({
    ...inputs,
    accountType,
    preElectionDistributionMethod: preElectionDistributionMethod ?? 'unknown',
    currentYearRmdReferenceBalance:
      balance === 'unknown' ? balance : planDollarsToLedgerCents(balance),
    actualPriorYearDistributions: new Map(
      inputs.actualPriorYearDistributions.map(({ taxYear, amount }) => [
        taxYear,
        planDollarsToLedgerCents(amount),
      ]),
    ),
    actualPreElectionDistributionsCurrentYear: planDollarsToLedgerCents(
      inputs.actualPreElectionDistributionsCurrentYear,
    ),
    currentDistributionOrRemainingInterest: planDollarsToLedgerCents(
      inputs.currentDistributionOrRemainingInterest,
    ),
    factsAsOfDate: provenance.asOf,
    provenance: provenance.source,
  });
}
