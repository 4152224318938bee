/*
 * Gathers, for each inherited IRA of a plan, the yearly evidence of the projection into one
 * schedule for reports. The accounts are filtered first, then matched by id with each year's
 * evidence, and the resulting rows are condensed into labels, flags, notes and yearly amounts. The
 * rows keep the order of the projected years, and several steps rely on it: the first row stands
 * for the start, and searches from the end find the latest statement. The deadline sentence is
 * worked out separately, from a finished schedule.
 */
import type { InheritedAccountEvidence } from '#engine/ira/inherited/inheritedAccountYear.ts';
import type { Account, Plan } from '#engine/model/plan.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import { inheritedFactsFromAccount } from './inheritedFacts.ts';
import {
  DISCLOSURE_NOTE_LABELS,
  evidenceNotes,
  inheritedRegimeLabel,
  inheritedRequirementKindLabel,
  ROTH_FIVE_YEAR_INCOMPLETE_NOTE,
} from './inheritedTexts.ts';

/** How one inherited account is emptied, and by which rules. */
export interface InheritedSchedule {
  readonly accountId: string;
  readonly accountName: string;
  readonly regime: InheritedAccountEvidence['regime'];
  readonly regimeLabel: string;
  readonly matrixRow: string;
  /**
   * Unsettled as soon as one year is; null if no year is classified either way.
   */
  readonly classification: 'settled' | 'unsettled' | null;
  /**
   * Null if no year states a deadline, and also if the beneficiary dies in the course of the
   * schedule.
   */
  readonly finalDeadlineYear: number | null;
  /**
   * From the latest refused year, not counting years refused because of the beneficiary's death.
   * The code below comes from the same year.
   */
  readonly refusalReason: string | null;
  readonly refusalCode: string | null;
  readonly isLegacyApproximation: boolean;
  readonly isRefusal: boolean;
  /** Whether the beneficiary dies in the course of it. */
  readonly isSuccessorScope: boolean;
  readonly needsProfessionalConfirmation: boolean;
  readonly notes: readonly string[];
  readonly citations: readonly string[];
  readonly facts: readonly string[];
  /**
   * Only years with evidence for this account, so there may be fewer than in the projection.
   */
  readonly years: readonly InheritedScheduleYear[];
}

export interface InheritedScheduleYear {
  readonly year: number;
  readonly requirementKind: InheritedAccountEvidence['requirementKind'];
  readonly kindLabel: string;
  /**
   * This and the two amounts below are rounded to whole numbers, each on its own, so sums of them
   * can differ slightly from rounded totals.
   */
  readonly requiredAmount: number;
  readonly executedRequiredAmount: number;
  readonly voluntaryAmount: number;
}

/**
 * The intersection takes undefined out of `inherited`, so the functions below can read it without
 * a check.
 */
export type InheritedIra = Extract<Account, { type: 'traditional' | 'roth' }> & {
  readonly inherited: NonNullable<unknown>;
};

interface YearRow {
  readonly year: number;
  readonly evidence: InheritedAccountEvidence;
}

export function isInheritedIra(account: Account): account is InheritedIra {
  return (
    (account.type === 'traditional' || account.type === 'roth') && account.inherited !== undefined
  );
}

/**
 * Expects the years in ascending order. An inherited account for which no year has evidence gets
 * no schedule.
 */
export function buildInheritedSchedules(
  plan: Pick<Plan, 'accounts'>,
  years: readonly YearResult[],
): { readonly accounts: readonly InheritedSchedule[] } {
  return {
    accounts: plan.accounts.filter(isInheritedIra).flatMap((account) => {
      const rows = years.flatMap(({ year, inheritedAccounts = [] }) => {
        const evidence = inheritedAccounts.find(({ accountId }) => accountId === account.id);
        return evidence ? { year, evidence } : [];
      });
      const [first] = rows;
      return first ? scheduleOf(account, first, rows) : [];
    }),
  };
}

function scheduleOf(
  account: InheritedIra,
  first: YearRow,
  rows: readonly YearRow[],
): InheritedSchedule {
  const all = rows.map(({ evidence }) => evidence);
  const primary = primaryInheritedRegimeLabel(account, first, rows);
  const isSuccessorScope = all.some(isSuccessorScopeEvidence);
  // Searched from the end, so the latest refusal wins. Years after the beneficiary's death are
  // reported through `isSuccessorScope` instead, and do not make the schedule a refusal on their
  // own.
  const refused = all.findLast(
    (evidence) => evidence.refusalReason !== undefined && !isSuccessorScopeEvidence(evidence),
  );
  // The latest year that states a deadline decides, as a later year may state another than an
  // earlier one.
  const deadline = all.findLast(({ finalDeadlineYear }) => finalDeadlineYear !== undefined);
  const isRothOpen = isRothFiveYearIncomplete(account, first.year);
  const classifications = new Set(all.map(({ classification }) => classification));
  // The legacy flag looks at the first year's own regime as well, because `primary` may have
  // replaced it with the spouse's transition. Sets remove notes and citations that recur year
  // after year, and keep the order of their first appearance.
  return {
    accountId: account.id,
    accountName: account.name,
    ...primary,
    classification: classifications.has('unsettled')
      ? 'unsettled'
      : classifications.has('settled')
        ? 'settled'
        : null,
    finalDeadlineYear: isSuccessorScope ? null : (deadline?.finalDeadlineYear ?? null),
    refusalReason: refused?.refusalReason ?? null,
    refusalCode: refused?.refusalCode ?? null,
    isLegacyApproximation:
      primary.regime === 'legacy-planning-approximation' ||
      first.evidence.regime === 'legacy-planning-approximation' ||
      all.some(({ requirementKind }) => requirementKind === 'legacy'),
    isRefusal: refused !== undefined,
    isSuccessorScope,
    needsProfessionalConfirmation: isRothOpen || all.some(needsProfessionalConfirmation),
    notes: [
      ...new Set([
        ...all.flatMap(evidenceNotes),
        ...(isRothOpen ? [ROTH_FIVE_YEAR_INCOMPLETE_NOTE] : []),
      ]),
    ],
    citations: [...new Set(all.flatMap(({ citations }) => citations))],
    facts: inheritedFactsFromAccount(account),
    years: rows.map((row) => ({
      year: row.year,
      requirementKind: row.evidence.requirementKind,
      kindLabel: inheritedRequirementKindLabelForYear(account, row, rows),
      requiredAmount: Math.round(row.evidence.requiredAmount),
      executedRequiredAmount: Math.round(row.evidence.executedRequiredAmount),
      voluntaryAmount: Math.round(row.evidence.voluntaryAmount),
    })),
  };
}

/**
 * All fields are optional, so that callers can ask with only a part of a year's evidence.
 */
type ConfirmedFacts = Partial<
  Pick<
    InheritedAccountEvidence,
    'requirementKind' | 'regime' | 'classification' | 'limitation' | 'refusalReason' | 'disclosures'
  >
>;

/** Whether a year rests on something that only a tax professional can settle. */
export function needsProfessionalConfirmation({
  requirementKind,
  regime,
  classification,
  limitation,
  refusalReason,
  disclosures = [],
}: ConfirmedFacts): boolean {
  // One ground is enough. An empty list of disclosures counts as none.
  return (
    requirementKind === 'legacy' ||
    regime === 'legacy-planning-approximation' ||
    classification === 'unsettled' ||
    limitation !== undefined ||
    refusalReason !== undefined ||
    disclosures.length > 0
  );
}

/**
 * Chooses the regime that stands for the whole schedule. A spouse's choice to treat the account as
 * their own takes precedence over the first year's regime, whether it shows in the plan's election
 * or only in some year's evidence.
 */
function primaryInheritedRegimeLabel(
  { inherited }: InheritedIra,
  first: YearRow,
  rows: readonly YearRow[],
): Pick<InheritedSchedule, 'regime' | 'matrixRow' | 'regimeLabel'> {
  const { election, treatAsOwnElectionYear } = inherited.beneficiary ?? {};
  const regime = 'spouse-treat-as-own-transition';
  const transition = rows.find(({ evidence }) => evidence.regime === regime);
  if (election !== 'treat-as-own' && !transition) {
    const { evidence } = first;
    return {
      regime: evidence.regime,
      matrixRow: evidence.matrixRow,
      regimeLabel: inheritedRegimeLabel(evidence.regime),
    };
  }
  // The election year is known only from the plan; a transition found in the evidence alone gets
  // the label without a year.
  const from = treatAsOwnElectionYear === undefined ? '' : ` (from ${treatAsOwnElectionYear})`;
  // If the election is made but no projected year shows the transition, the row of the first year
  // stands in.
  return {
    regime,
    matrixRow: (transition ?? first).evidence.matrixRow,
    regimeLabel: inheritedRegimeLabel(regime) + from,
  };
}

/**
 * Used both as a refusal code and as the key of a disclosure's text.
 */
const SUCCESSOR = 'successor-clock-out-of-scope';

/** The disclosure of that name also stands on years in which the beneficiary is alive. */
function isSuccessorScopeEvidence({ refusalCode }: InheritedAccountEvidence): boolean {
  return refusalCode === SUCCESSOR;
}

/** Five tax years have to pass from the owner's first contribution. */
function isRothFiveYearIncomplete({ type, inherited }: InheritedIra, firstYear: number): boolean {
  const startYear = inherited.beneficiary?.roth5YearStartYear;
  // The start year counts as the first of the five: with a start in 2022, a first year of 2026 is
  // still incomplete (2026 <= 2022 + 4), and 2027 no longer is.
  return type === 'roth' && startYear !== undefined && firstYear <= startYear + 4;
}

/**
 * Names what a year requires. Where nothing is required, the label gives the reason if the facts
 * show one: the spouse's own rules have taken over, or the spouse is still waiting for the first
 * required year.
 */
function inheritedRequirementKindLabelForYear(
  { inherited }: InheritedIra,
  { year, evidence }: YearRow,
  rows: readonly YearRow[],
): string {
  // Has to come first, since it applies whatever kind of requirement the evidence names.
  if (isSuccessorScopeEvidence(evidence)) return DISCLOSURE_NOTE_LABELS[SUCCESSOR] ?? '';
  if (evidence.requirementKind !== 'none') {
    return inheritedRequirementKindLabel(evidence.requirementKind);
  }
  const { election, treatAsOwnElectionYear, ownerYearOfDeathRmdSatisfied, edbCategory } =
    inherited.beneficiary ?? {};
  if (election === 'treat-as-own' && treatAsOwnElectionYear !== undefined) {
    const isOwnerTakenCareOf =
      treatAsOwnElectionYear === inherited.ownerDeathYear && ownerYearOfDeathRmdSatisfied === true;
    // With an owner's death and election in 2025 and that year's RMD satisfied, 2025 says "from
    // next year", while 2026 falls through to the sentence below.
    if (year === treatAsOwnElectionYear && isOwnerTakenCareOf) {
      return 'Owner RMD rules apply from next year';
    }
    if (year >= treatAsOwnElectionYear) return 'Owner RMD rules apply from the election year.';
  }
  // A Roth account reaches this only for a surviving spouse, since other beneficiaries can come
  // under the same regime.
  const isSpouseWaiting =
    evidence.regime === 'spouse-remain-beneficiary' ||
    (evidence.regime === 'roth-edb-life-expectancy' && edbCategory === 'surviving-spouse');
  if (!isSpouseWaiting) return inheritedRequirementKindLabel('none');
  // The rows are in ascending order, so the first match is the nearest. With requirements from
  // 2031 on, the label for 2028 names 2031; if no later row requires anything, it says
  // "commencement".
  const start = rows.find(
    (later) => later.year > year && later.evidence.requirementKind !== 'none',
  );
  return `No amount required until ${start?.year ?? 'commencement'}`;
}

/** By when the account has to be empty. */
export function inheritedDeadlineExplanation(
  schedule: Pick<
    InheritedSchedule,
    'finalDeadlineYear' | 'isLegacyApproximation' | 'isRefusal' | 'regime' | 'years'
  >,
): string {
  const { finalDeadlineYear, isLegacyApproximation, isRefusal, regime, years } = schedule;
  // A fixed year settles the answer, even for a schedule that is also an estimate or a refusal.
  if (finalDeadlineYear !== null) {
    return `${finalDeadlineYear} (entire interest by end of that calendar year, when the schedule fixes one).`;
  }
  // The flags and the regime overlap, because the regime of a schedule can hide a legacy year. Any
  // one of these grounds leads to the ten-year sentence.
  const isEstimate =
    isLegacyApproximation ||
    isRefusal ||
    ['legacy-planning-approximation', 'unsupported', 'needs-review'].includes(regime) ||
    years.some(({ requirementKind }) => requirementKind === 'legacy');
  if (isEstimate) {
    return "The simpler planning estimate empties the account by the 10th year after the owner's death.";
  }
  return regime === 'spouse-treat-as-own-transition'
    ? "After the transition the account follows the owner's own RMD rules."
    : "No fixed deadline year: amounts continue over the beneficiary's life expectancy.";
}
