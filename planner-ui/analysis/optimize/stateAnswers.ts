import type { StateTaxYearHouseholdFacts } from '#engine/model/householdYearFacts.ts';
import {
  type Account,
  householdPlanningHorizonYear,
  type Pension,
  type Plan,
} from '#engine/model/plan.ts';
import type { StandingQuestion } from '#engine/tax/stateTax/worksheet/question.ts';
import { localCalendarDateIso } from '../../editor/accounts/beneficiaryRecord.ts';
import type { EmployerPlanType } from '../../editor/assumptions/AccountFacts.tsx';
import {
  householdYearFactsFor,
  patchHouseholdYearFacts,
  type YearFactChanges,
} from '../../editor/assumptions/yearFacts.ts';
import { peopleUnder65 } from './openStateFacts.ts';
import {
  accountsOfUnknownBasis,
  employerPlansOfUnknownType,
  pensionsOfUnknownSource,
} from './unknownAccountFacts.ts';

type PensionSource = NonNullable<Pension['source']>;

/** What a household answers about itself, and about its people and accounts by their ids. */
export interface StateAnswers {
  readonly hasNoDependents: boolean;
  readonly isClaimedAsDependent: boolean;
  readonly disabledPersonIds: readonly string[];
  /**
   * The contributions that were taxed before, by account id. An account without an entry has the
   * usual answer: 0 here, `USUAL_PLAN_TYPE` in `employerPlanTypes`.
   */
  readonly taxedBefore: Readonly<Record<string, number>>;
  readonly employerPlanTypes: Readonly<Record<string, EmployerPlanType>>;
  /** By pension id. No answer is filled in, because the answer can lower the tax. */
  readonly pensionSources: Readonly<Record<string, PensionSource>>;
}

export function usualAnswers({ household }: Plan): StateAnswers {
  return {
    hasNoDependents: !household.hasQualifyingDependent,
    isClaimedAsDependent: false,
    disabledPersonIds: [],
    taxedBefore: {},
    employerPlanTypes: {},
    pensionSources: {},
  };
}

export const USUAL_PLAN_TYPE: EmployerPlanType = '401k';

/** Whether the question has an answer that can be recorded. */
export function isAnswered({ kind }: StandingQuestion, answers: StateAnswers): boolean {
  if (kind === 'noDependents') return answers.hasNoDependents;
  return kind !== 'pensionSource' || Object.keys(answers.pensionSources).length > 0;
}

/** Changes `plan` itself. Facts that are already recorded stay. */
export function recordStateAnswers(
  plan: Plan,
  startYear: number,
  questions: readonly StandingQuestion[],
  answers: StateAnswers,
): void {
  for (const { kind } of questions) RECORDERS[kind](plan, startYear, answers);
}

const RECORDERS: Readonly<
  Record<StandingQuestion['kind'], (plan: Plan, startYear: number, answers: StateAnswers) => void>
> = {
  noDependents(plan, startYear, { hasNoDependents }) {
    if (!hasNoDependents) return;
    completeYearFacts(plan, startYear, ({ exemptionDependentCount = 0 }) => ({
      exemptionDependentCount,
    }));
  },
  claimedAsDependent(plan, startYear, answers) {
    completeYearFacts(
      plan,
      startYear,
      ({ iowaClaimedAsDependent = answers.isClaimedAsDependent }) => ({ iowaClaimedAsDependent }),
    );
  },
  disabledPeople(plan, startYear, { disabledPersonIds }) {
    completeYearFacts(plan, startYear, (row) => ({
      ownerStateTaxFacts: withDisabledPeople(plan, row, disabledPersonIds),
    }));
  },
  taxedBefore(plan, startYear, { taxedBefore }) {
    for (const account of accountsOfUnknownBasis(plan)) {
      recordTaxedBefore(plan, startYear, account, taxedBefore[account.id] ?? 0);
    }
  },
  employerPlanType(plan, _, { employerPlanTypes }) {
    for (const account of employerPlansOfUnknownType(plan)) {
      account.employerPlanType = employerPlanTypes[account.id] ?? USUAL_PLAN_TYPE;
    }
  },
  pensionSource(plan, _, { pensionSources }) {
    for (const pension of pensionsOfUnknownSource(plan)) {
      const source = pensionSources[pension.id];
      if (source) pension.source = source;
    }
  },
};

/**
 * Records facts for all years of the plan, because conversions raise questions even in years that
 * have none without them.
 */
function completeYearFacts(
  plan: Plan,
  startYear: number,
  factsOf: (row: StateTaxYearHouseholdFacts) => YearFactChanges,
): void {
  const lastYear = householdPlanningHorizonYear(plan);
  for (let year = startYear; year <= lastYear; year += 1) {
    patchHouseholdYearFacts(plan, year, factsOf(householdYearFactsFor(plan, year) ?? { year }));
  }
}

type OwnerFacts = NonNullable<StateTaxYearHouseholdFacts['ownerStateTaxFacts']>[number];

/**
 * Adds for West Virginia whether people under 65 are disabled. From 65 on, their age alone is
 * enough for the state.
 */
function withDisabledPeople(
  plan: Plan,
  { year, ownerStateTaxFacts = [] }: StateTaxYearHouseholdFacts,
  disabledPersonIds: readonly string[],
): OwnerFacts[] | undefined {
  const younger = peopleUnder65(plan, year);
  const asked = younger.map(({ id }) => ({
    ownerPersonId: id,
    westVirginiaEligibleAge65OrDisabled: disabledPersonIds.includes(id),
    ...ownerStateTaxFacts.find(({ ownerPersonId }) => ownerPersonId === id),
  }));
  const others = ownerStateTaxFacts.filter(
    ({ ownerPersonId }) => !younger.some(({ id }) => id === ownerPersonId),
  );
  const facts = [...others, ...asked];
  return facts.length > 0 ? facts : undefined;
}

/**
 * A pension has a field for the amount that was taxed before. For other accounts it is recorded as
 * evidence.
 */
function recordTaxedBefore(
  { household, stateTaxFacts }: Plan,
  taxYear: number,
  account: Account,
  openingBasis: number,
): void {
  if (account.type === 'pension') {
    account.stateEligibility = {
      ...account.stateEligibility,
      knownPreviouslyTaxedBasis: openingBasis,
    };
    return;
  }
  const evidence = {
    taxYear,
    state: 'MA',
    accountId: account.id,
    ownerPersonId: account.ownerPersonId ?? household.people[0]?.id ?? '',
    kind: 'pension' as const,
    openingBasis,
    provenance: { source: 'user-entered', asOf: localCalendarDateIso() },
  };
  stateTaxFacts.basisPoolEvidence = [...(stateTaxFacts.basisPoolEvidence ?? []), evidence];
}
