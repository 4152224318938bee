/*
 * Finds the entries of a plan that are dated before its first year and words a warning for each.
 * Every entry goes to a function for its kind, which returns an event or null without comparing
 * the year to the start. `preStartEvents` then drops the events that are not early, in one place
 * for all kinds, and numbers identical warnings last. The wording depends on what becomes of an
 * entry: it may be left out, treated as already paid or moved to the first year.
 */
import { wholeDollars } from '../../foundation/wholeDollars.ts';
import { quotePlanLadder } from '../../income/bondLadder.ts';
import type { Account } from '../../model/accounts.ts';
import type { IncomeStream } from '../../model/incomes.ts';
import type { TipsLadder } from '../../model/insuranceAndIncomeFloor.ts';
import type { Plan } from '../../model/planSchema.ts';
import type {
  RetirementActionRequest,
  SourceAllocationRequest,
} from '../../model/retirementActions.ts';
import type { RothConversionStrategy } from '../../model/strategies.ts';
import { civilDateWords } from './civilDateWords.ts';
import { numberIdenticalWarnings } from './numberIdenticalWarnings.ts';

/** Something that a plan dates before its first year, and what the projection makes of it. */
export interface PreStartEvent {
  readonly kind:
    | 'oneTimeGoal'
    | 'oneTimeIncome'
    | 'recurringIncomeEnded'
    | 'annuityPurchase'
    | 'tipsLadderPurchase'
    | 'hecmLineOpening'
    | 'propertySale'
    | 'debtPayoff'
    | 'rothWindowEnded'
    | 'rothConversionScheduled'
    | 'namedRothConversion'
    | 'namedQcd'
    | 'namedWithdrawal';
  /** The id of the plan's entry. Null for conversions of the strategy, which have none. */
  readonly id: string | null;
  /**
   * The user's own name for the entry, or a fixed text for conversions, gifts and withdrawals.
   */
  readonly label: string;
  /**
   * The year that decides whether the event is early. For something that spans years it is the
   * last one, such as the end of an income or of a conversion window.
   */
  readonly year: number;
  /** A message that tells the user what the projection makes of the entry. */
  readonly warning: string;
}

/**
 * An entry dated in `startYear` itself is not early. One account can give several events: a
 * property with both an early credit line and an early sale gives two.
 */
export function preStartEvents(plan: Plan, startYear: number): PreStartEvent[] {
  const { accounts, expenses, incomes, incomeFloor, strategies } = plan;
  const start: PlanStart = {
    startYear,
    before: `before this plan starts in ${startYear}`,
    // An id that matches no account still yields a readable sentence, and `personName` does the
    // same for people.
    accountName: (id) =>
      accounts.find((account) => account.id === id)?.name ?? 'the funding account',
    personName: (id) =>
      plan.household.people.find((person) => person.id === id)?.name ?? 'a household member',
  };
  // Events are grouped in the order of these lines. Within a group, they keep the order of the
  // plan's list.
  const events = [
    ...expenses.oneTimeGoals.map((goal) => goalEvent(goal, start)),
    ...incomes.map((income) => incomeEvent(income, start)),
    ...accounts.map((account) => annuityEvent(account, start)),
    ...(incomeFloor?.ladders ?? []).map((ladder) => ladderEvent(ladder, start)),
    ...accounts.map((account) => hecmEvent(account, start)),
    ...accounts.map((account) => saleEvent(account, start)),
    ...accounts.map((account) => payoffEvent(account, start)),
    ...conversionEvents(strategies.rothConversion, start),
    ...strategies.retirementActions.map((action) => actionEvent(action, start)),
  ];
  // The callback also tests the year, so TypeScript does not infer from it that nulls are gone.
  // The cast below states what the filter has ensured.
  const early = events.filter((event) => event !== null && event.year < startYear);
  return numberIdenticalWarnings(early as PreStartEvent[]);
}

/**
 * What the wording functions share, built once for each plan.
 */
interface PlanStart {
  readonly startYear: number;
  /**
   * A clause for the middle of a sentence, without a capital or a full stop.
   */
  readonly before: string;
  readonly accountName: (id: string) => string;
  readonly personName: (id: string) => string;
}

/**
 * Returns the event of a plan's item, worded as if it were dated before the start: `preStartEvents`
 * drops the later ones. Null if the item has none.
 */
type EventOf<Item> = (item: Item, start: PlanStart) => PreStartEvent | null;

const goalEvent: EventOf<Plan['expenses']['oneTimeGoals'][number]> = (
  { id, label, year: planned, latestYear = planned },
  { startYear, before },
) => {
  // A goal may wait until its latest year, so that year counts. Planned for 2027 with a latest
  // year of 2030, it is not early for a start in 2030; with 2029 it is, and the warning names
  // 2029. Without a latest year, the planned one stands in.
  const year = Math.max(planned, latestYear);
  return {
    kind: 'oneTimeGoal',
    id,
    label,
    year,
    warning: `The ${label} goal is dated ${year}, ${before}, so it is not counted. If it has not happened, move it to ${startYear} or later.`,
  };
};

const incomeEvent: EventOf<IncomeStream> = (income, { startYear, before }) => {
  if (income.type === 'oneTime') {
    const { id, label, year } = income;
    return {
      kind: 'oneTimeIncome',
      id,
      label,
      year,
      warning: `The ${label} income is dated ${year}, ${before}, so it is not counted. If it has not arrived, move it to ${startYear} or later.`,
    };
  }
  // An income without an end year is still paid at the start, so it has nothing to report.
  if (income.type !== 'recurring' || income.endYear === null) return null;
  const { id, label, endYear: year } = income;
  return {
    kind: 'recurringIncomeEnded',
    id,
    label,
    year,
    warning: `The ${label} income ends in ${year}, ${before}, so it is not counted. If it is still paid, move its end year to ${startYear} or later.`,
  };
};

const annuityEvent: EventOf<Account> = (account, { before, accountName }) => {
  // An annuity without a purchase takes no premium from another account, so there is nothing to
  // warn about.
  if (account.type !== 'annuity' || account.purchase === undefined) return null;
  const { id, name, purchase } = account;
  const { year, fundingAccountId, premium } = purchase;
  return {
    kind: 'annuityPurchase',
    id,
    label: name,
    year,
    warning: `The ${name} purchase is dated ${year}, ${before}, so it is treated as already paid: the premium is not taken from ${accountName(fundingAccountId)}. If that balance still includes the premium, lower it by ${wholeDollars(premium)}.`,
  };
};

const ladderEvent: EventOf<TipsLadder> = (ladder, { startYear, before, accountName }) => {
  const { id, name, purchase } = ladder;
  if (purchase === undefined) return null;
  const { year, fundingAccountId } = purchase;
  // The ladder is priced as of the plan's first year, not the year of purchase. This runs before
  // the early events are filtered, so later purchases are priced too.
  const quote = quotePlanLadder(ladder, startYear);
  const cost = quote && wholeDollars(quote.build.totalCost);
  // Both texts continue the phrase "treated as" in the warning. Without a quote there is no cost
  // to name, so the second one mentions no account.
  const consequence = cost
    ? `already paid: its ${cost} cost is not taken from ${accountName(fundingAccountId)}. If that balance still includes the cost, lower it by ${cost}.`
    : 'already paid. Its payout window buys no rungs, so nothing is taken from any balance.';
  return {
    kind: 'tipsLadderPurchase',
    id,
    label: name,
    year,
    warning: `The ${name} TIPS ladder purchase is dated ${year}, ${before}, so it is treated as ${consequence}`,
  };
};

const hecmEvent: EventOf<Account> = (account, { startYear, before }) => {
  // The credit line is part of its property, so the event carries the property's id and name. Only
  // `kind` tells it from the sale of the same property.
  if (account.type !== 'property' || account.hecm === undefined) return null;
  const { id, name } = account;
  const { openYear: year } = account.hecm;
  return {
    kind: 'hecmLineOpening',
    id,
    label: name,
    year,
    warning: `The HECM line of credit on ${name} is dated to open in ${year}, ${before}, so it is modeled as opening in ${startYear}. If the line is already open, its credit and loan balance here start from ${startYear}, not from ${year}.`,
  };
};

const saleEvent: EventOf<Account> = (account, { startYear, before }) => {
  if (account.type !== 'property' || account.plannedSaleYear === null) return null;
  const { id, name, plannedSaleYear: year, value } = account;
  // A property worth nothing brings no proceeds, so its warning speaks of the running costs that
  // end instead.
  const consequence =
    value > 0
      ? `the plan sells it in ${startYear}. If it has already been sold, remove the ${name} and add the proceeds to an account.`
      : `its property tax and insurance stop from ${startYear}.`;
  return {
    kind: 'propertySale',
    id,
    label: name,
    year,
    warning: `The ${name} sale is dated ${year}, ${before}, so ${consequence}`,
  };
};

const payoffEvent: EventOf<Account> = (account, { startYear, before }) => {
  // A payoff year of 0 counts as unset, like null. A debt with no balance has nothing left to pay
  // off.
  if (account.type !== 'debt' || !account.payoffYear || account.balance <= 0) return null;
  const { id, name, payoffYear: year, balance, interestPct } = account;
  // One year of interest is added to the balance: 10,000 at 6 percent gives 10,600.
  const paid = wholeDollars(balance * (1 + interestPct / 100));
  return {
    kind: 'debtPayoff',
    id,
    label: name,
    year,
    warning: `The ${name} payoff is dated ${year}, ${before}, so the plan pays it off in ${startYear}: ${paid}, its ${wholeDollars(balance)} balance with a year of interest. If it was paid, set its balance to $0.`,
  };
};

/**
 * Returns a list, unlike the functions for single entries, because one strategy can schedule many
 * conversions.
 */
function conversionEvents(
  strategy: RothConversionStrategy,
  { startYear, before }: PlanStart,
): PreStartEvent[] {
  switch (strategy.mode) {
    case 'none':
      return [];
    case 'fillToTarget': {
      // The end of the window decides. A window from 2026 to 2029 is early for a start in 2030,
      // while one from 2026 to 2031 is dropped by the filter although it begins early.
      const { startYear: from, endYear: year } = strategy;
      const warning = `The Roth conversion window runs from ${from} to ${year}, ending ${before}, so no conversion is modeled. If conversions are still planned, move the window to ${startYear} or later.`;
      return [
        { kind: 'rothWindowEnded', id: null, label: 'Roth conversion window', year, warning },
      ];
    }
    default:
      // An amount of 0 converts nothing, so it gets no warning. Two conversions of the same amount
      // in the same year read alike and have no id, so only the numbering tells them apart.
      return strategy.conversions
        .filter(({ amount }) => amount > 0)
        .map(({ year, amount }) => ({
          kind: 'rothConversionScheduled',
          id: null,
          label: 'Roth conversion',
          year,
          warning: `A ${wholeDollars(amount)} Roth conversion is scheduled for ${year}, ${before}, so it is not modeled. If it happened, its dollars are already in the account balances.`,
        }));
  }
}

const actionEvent: EventOf<RetirementActionRequest> = (action, start) => {
  // Requests without this field get no event, and the check narrows the type for the code below.
  if (!('executionSequence' in action)) return null;
  const { before, startYear, personName } = start;
  const { actionId: id, year, executionDate } = action;
  // Requests are in cents, so 1,000 becomes $10.
  const amount = wholeDollars(action.requestedAmount / 100);
  // The date is only for the wording, and one that cannot be parsed is replaced by the year.
  // Whether the action is early depends on `year` alone.
  const dated = `is dated ${civilDateWords(executionDate) ?? year}, ${before}, so it is not modeled.`;
  switch (action.kind) {
    case 'rothConversion':
      return {
        kind: 'namedRothConversion',
        id,
        label: 'Roth conversion',
        year,
        warning: `A ${amount} Roth conversion for ${personName(action.personId)} from ${sourceNames(action.allocations, start)} ${dated} If it happened, its dollars are already in the account balances.`,
      };
    // A gift has a single source, wrapped in a list so that `sourceNames` can serve it too.
    case 'qcd':
      return {
        kind: 'namedQcd',
        id,
        label: 'Qualified charitable distribution',
        year,
        warning: `A ${amount} qualified charitable distribution by ${personName(action.donorPersonId)} from ${sourceNames([action.allocation], start)} to ${action.charity.name} ${dated} If the gift has not been made, move it to ${startYear} or later.`,
      };
    case 'ordinaryWithdrawal':
      return {
        kind: 'namedWithdrawal',
        id,
        label: 'Withdrawal',
        year,
        warning: `A ${amount} withdrawal for ${personName(action.personId)} from ${sourceNames(action.allocations, start)} ${dated} If it happened, the account balances already reflect it.`,
      };
  }
};

/**
 * Joins the account names for a sentence: three accounts A, B and C become "A, B and C".
 */
function sourceNames(
  allocations: readonly SourceAllocationRequest[],
  { accountName }: PlanStart,
): string {
  // Duplicates are removed by name, not by id, so two accounts with the same name are mentioned
  // once.
  const names = [
    ...new Set(allocations.map(({ sourceAccountId }) => accountName(sourceAccountId))),
  ];
  // Taking the last name off leaves the ones to be joined by commas. The fallback applies when
  // there are no allocations.
  const last = names.pop() ?? 'the funding account';
  return names.length === 0 ? last : `${names.join(', ')} and ${last}`;
}
