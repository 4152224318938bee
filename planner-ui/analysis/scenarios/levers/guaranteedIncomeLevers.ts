import type { Account } from '#engine/model/accounts.ts';
import {
  ANNUITY_MAX_START_AGE,
  ANNUITY_MIN_START_AGE,
  PENSION_MAX_START_AGE,
  PENSION_MIN_START_AGE,
} from '#engine/model/guaranteedIncome.ts';
import type { Plan } from '#engine/model/planSchema.ts';
import type { LeverRequests } from './definitions.ts';
import { firstIssue, type NumberLimits, validateNumber } from './inputChecks.ts';
import { type LeverBuild, type LeverOutcome, refused } from './leverBuild.ts';
import { differsInSomeYear } from './projectedYears.ts';

type Change = LeverRequests['pension'];

export function buildPensionLever({
  plan,
  request,
  context: { startYear },
  yearsOf,
}: LeverBuild<'pension'>): LeverOutcome {
  const issue = changeIssue('Pension', request, 40);
  if (issue !== null) return refused(issue);
  const pensions = plan.accounts.filter((account) => account.type === 'pension');
  if (pensions.length === 0) return refused('Add an existing pension before using this lever.');
  const paying = pensions.filter(
    ({ lumpSumElection, lumpSumOffer }) =>
      lumpSumElection === undefined ||
      lumpSumOffer === undefined ||
      lumpSumOffer.electionYear > startYear,
  );
  if (paying.length === 0) {
    return refused(
      'All existing pensions have an effective lump-sum election and no longer pay during the projection.',
    );
  }
  const ageIssue = startAgeIssue(paying, 'pension', request, {
    min: PENSION_MIN_START_AGE,
    max: PENSION_MAX_START_AGE,
  });
  if (ageIssue !== null) return refused(ageIssue);
  const edited = withIncomeChanged(plan, paying, request);
  if (!differsInSomeYear(yearsOf(plan), yearsOf(edited), ({ incomes }) => incomes.pension)) {
    return refused('The requested pension changes do not alter any projected payments.');
  }
  return {
    ok: true,
    name: `All pensions: ${changeName(request)}`,
    edited,
    warnings:
      paying.length < pensions.length
        ? [
            'Pensions with a lump-sum election already effective at projection start are left unchanged.',
          ]
        : [],
  };
}

export function buildAnnuityLever({
  plan,
  request,
  context: { startYear },
  yearsOf,
}: LeverBuild<'annuity'>): LeverOutcome {
  const issue = changeIssue('Annuity', request, 55);
  if (issue !== null) return refused(issue);
  const owned = plan.accounts
    .filter((account) => account.type === 'annuity')
    .filter(({ purchase }) => purchase === undefined || purchase.year < startYear);
  if (owned.length === 0) {
    return refused('Add an annuity owned at projection start before using this lever.');
  }
  const ageIssue = startAgeIssue(owned, 'annuity', request, {
    min: ANNUITY_MIN_START_AGE,
    max: ANNUITY_MAX_START_AGE,
  });
  if (ageIssue !== null) return refused(ageIssue);
  const edited = withIncomeChanged(plan, owned, request);
  const [years, changedYears] = [yearsOf(plan), yearsOf(edited)];
  // The start age of an annuity bought with taxed money also decides how much of each payment is
  // taxed.
  const changes =
    differsInSomeYear(years, changedYears, ({ incomes }) => incomes.annuity) ||
    differsInSomeYear(years, changedYears, ({ magi }) => magi);
  if (!changes) {
    return refused('The requested annuity changes do not alter any projected payments.');
  }
  return {
    ok: true,
    name: `All annuities owned at projection start: ${changeName(request)}`,
    edited,
  };
}

type GuaranteedIncome = Extract<Account, { startAge: number }>;

function changeIssue(
  kind: string,
  { monthlyChangePct, startAgeDelta }: Change,
  mostYears: number,
): string | null {
  return firstIssue(
    validateNumber(monthlyChangePct, `${kind} monthly-income change`, {
      min: -100,
      exclusiveMax: 1000,
    }),
    validateNumber(startAgeDelta, `${kind} start-age change`, {
      integer: true,
      min: -mostYears,
      max: mostYears,
    }),
  );
}

function startAgeIssue(
  accounts: readonly GuaranteedIncome[],
  kind: string,
  { startAgeDelta }: Change,
  limits: NumberLimits,
): string | null {
  return firstIssue(
    ...accounts.map(({ name, startAge }) =>
      validateNumber(startAge + startAgeDelta, `${name} ${kind} start age`, limits),
    ),
  );
}

function withIncomeChanged(
  plan: Plan,
  changed: readonly GuaranteedIncome[],
  { monthlyChangePct, startAgeDelta }: Change,
): Plan {
  const isChanged = (account: Account): account is GuaranteedIncome =>
    changed.some((one) => one === account);
  return {
    ...plan,
    accounts: plan.accounts.map((account) =>
      isChanged(account)
        ? {
            ...account,
            startAge: account.startAge + startAgeDelta,
            monthlyAmount: account.monthlyAmount * (1 + monthlyChangePct / 100),
          }
        : account,
    ),
  };
}

const changeName = ({ monthlyChangePct, startAgeDelta }: Change): string =>
  `income ${signed(monthlyChangePct)}%, start age ${signed(startAgeDelta)}y`;

const signed = (value: number): string => (value < 0 ? `${value}` : `+${value}`);
