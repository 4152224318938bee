import type { InheritedAccountEvidence } from '#engine/ira/inherited/inheritedAccountYear.ts';
import type { InheritedAccount } from '#engine/model/inheritedAccount.ts';
import type { Account, Plan } from '#engine/model/plan.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import { inheritedFactsFromAccount } from './inheritedFacts.ts';
import {
  evidenceNotes,
  inheritedRegimeLabel,
  ROTH_FIVE_YEAR_INCOMPLETE_NOTE,
} from './inheritedTexts.ts';
import {
  type InheritedYearRow,
  inheritedRequirementKindLabelForYear,
  isSuccessorScopeEvidence,
} from './inheritedYearLabels.ts';
import type { ReportBlocks } from './reportBlocks.ts';
import { roundDollar } from './roundDollar.ts';

/** How one inherited account is emptied, and by which rules. */
export type InheritedSchedule = ReportBlocks['inherited-schedules']['accounts'][number];

type InheritedIra = Extract<Account, { type: 'traditional' | 'roth' }> & {
  readonly inherited: InheritedAccount;
};

export function isInheritedIra(account: Account): account is InheritedIra {
  return (
    (account.type === 'traditional' || account.type === 'roth') && account.inherited !== undefined
  );
}

export function buildInheritedSchedules(
  plan: Pick<Plan, 'accounts'>,
  years: readonly Pick<YearResult, 'year' | 'inheritedAccounts'>[],
): ReportBlocks['inherited-schedules'] {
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
  first: InheritedYearRow,
  rows: readonly InheritedYearRow[],
): InheritedSchedule {
  const all = rows.map(({ evidence }) => evidence);
  const primary = primaryInheritedRegimeLabel(account, first, rows);
  const isSuccessorScope = all.some(isSuccessorScopeEvidence);
  const refusal = all.findLast(
    (evidence) => evidence.refusalReason !== undefined && !isSuccessorScopeEvidence(evidence),
  );
  const deadline = all.findLast(({ finalDeadlineYear }) => finalDeadlineYear !== undefined);
  const rothNote = inheritedRothFiveYearIncompleteNote(account, first.year);
  return {
    accountId: account.id,
    accountName: account.name,
    ...primary,
    classification: classificationOf(all),
    finalDeadlineYear: isSuccessorScope ? null : (deadline?.finalDeadlineYear ?? null),
    refusalReason: refusal?.refusalReason ?? null,
    refusalCode: refusal?.refusalCode ?? null,
    isLegacyApproximation:
      first.evidence.regime === 'legacy-planning-approximation' ||
      all.some(({ requirementKind }) => requirementKind === 'legacy'),
    isRefusal: refusal !== undefined,
    isSuccessorScope,
    needsProfessionalConfirmation: rothNote !== null || all.some(needsProfessionalConfirmation),
    notes: [...new Set([...all.flatMap(evidenceNotes), ...(rothNote === null ? [] : [rothNote])])],
    citations: [...new Set(all.flatMap(({ citations }) => citations))],
    facts: inheritedFactsFromAccount(account),
    years: rows.map((row) => ({
      year: row.year,
      requirementKind: row.evidence.requirementKind,
      kindLabel: inheritedRequirementKindLabelForYear(account.inherited, row, rows),
      requiredAmount: roundDollar(row.evidence.requiredAmount),
      executedRequiredAmount: roundDollar(row.evidence.executedRequiredAmount),
      voluntaryAmount: roundDollar(row.evidence.voluntaryAmount),
    })),
  };
}

/**
 * The rules that are named for the whole schedule. These are the rules of its first year, unless a
 * spouse treats the account as their own: then the rules for that are named.
 */
function primaryInheritedRegimeLabel(
  { inherited }: InheritedIra,
  first: InheritedYearRow,
  rows: readonly InheritedYearRow[],
): Pick<InheritedSchedule, 'regime' | 'matrixRow' | 'regimeLabel'> {
  const { election, treatAsOwnElectionYear } = inherited.beneficiary ?? {};
  const transition = rows.find(
    ({ evidence }) => evidence.regime === 'spouse-treat-as-own-transition',
  );
  const { regime, matrixRow } = (transition ?? first).evidence;
  if (!transition && election !== 'treat-as-own') {
    return { regime, matrixRow, regimeLabel: inheritedRegimeLabel(regime) };
  }
  const from = treatAsOwnElectionYear === undefined ? '' : ` (from ${treatAsOwnElectionYear})`;
  return {
    regime: 'spouse-treat-as-own-transition',
    matrixRow,
    regimeLabel: inheritedRegimeLabel('spouse-treat-as-own-transition') + from,
  };
}

/**
 * Whether the law behind the schedule is settled. A single `unsettled` year makes the whole
 * schedule `unsettled`. Null if no year is classified.
 */
function classificationOf(
  all: readonly InheritedAccountEvidence[],
): InheritedSchedule['classification'] {
  const found = new Set(all.map(({ classification }) => classification));
  if (found.has('unsettled')) return 'unsettled';
  return found.has('settled') ? 'settled' : null;
}

/**
 * Returns a note if the schedule begins within the five tax years that start with the year of the
 * owner's first Roth contribution. Earnings withdrawn in these years can be taxed.
 */
function inheritedRothFiveYearIncompleteNote(
  { type, inherited }: InheritedIra,
  firstYear: number,
): string | null {
  const startYear = inherited.beneficiary?.roth5YearStartYear;
  const isIncomplete = type === 'roth' && startYear !== undefined && firstYear <= startYear + 4;
  return isIncomplete ? ROTH_FIVE_YEAR_INCOMPLETE_NOTE : null;
}

type ConfirmedFacts = Partial<
  Pick<
    InheritedAccountEvidence,
    'requirementKind' | 'regime' | 'classification' | 'limitation' | 'refusalReason' | 'disclosures'
  >
>;

/**
 * Whether a year rests on an estimate or an open question that a tax professional should settle.
 */
export function needsProfessionalConfirmation({
  requirementKind,
  regime,
  classification,
  limitation,
  refusalReason,
  disclosures = [],
}: ConfirmedFacts): boolean {
  return (
    requirementKind === 'legacy' ||
    regime === 'legacy-planning-approximation' ||
    classification === 'unsettled' ||
    limitation !== undefined ||
    refusalReason !== undefined ||
    disclosures.length > 0
  );
}

const LIFE_EXPECTANCY_REGIMES: ReadonlySet<string> = new Set<InheritedAccountEvidence['regime']>([
  'edb-life-expectancy',
  'roth-edb-life-expectancy',
  'spouse-remain-beneficiary',
]);

/** Says by when the account has to be empty, as far as the model knows. */
export function inheritedDeadlineExplanation({
  finalDeadlineYear,
  isLegacyApproximation,
  regime,
}: Pick<InheritedSchedule, 'finalDeadlineYear' | 'isLegacyApproximation' | 'regime'>): string {
  if (finalDeadlineYear !== null) {
    return `${finalDeadlineYear} (entire interest by end of that calendar year, when the schedule fixes one).`;
  }
  if (isLegacyApproximation) {
    return "The simpler planning estimate empties the account by the 10th year after the owner's death.";
  }
  if (regime === 'spouse-treat-as-own-transition') {
    return "After the transition the account follows the owner's own RMD rules.";
  }
  if (LIFE_EXPECTANCY_REGIMES.has(regime)) {
    return "No fixed deadline year: amounts continue over the beneficiary's life expectancy.";
  }
  // Reached, for example, if the account's facts are not modeled.
  return 'The model names no deadline year here. The yearly schedule shows which amounts it requires, and when.';
}
