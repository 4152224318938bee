/*
 * Checks insurance policies, income ladders, recurring incomes, Roth conversion targets and
 * spending against rules that span several members or sections of a plan. Each check stands alone:
 * it reads the plan, reports through addIssue and carries on, so one pass can collect several
 * issues. Those that look up people or account types take a context, or derive it from the plan
 * when none is passed.
 */
import { publishedBracketRatesPct } from '../../params/bracketRates.ts';
import { packForYear } from '../../params/packForYear.ts';
import type { Account } from '../accounts.ts';
import type { AddIssue } from '../planIssue.ts';
import type { Plan } from '../planSchema.ts';
import { accountChannel, policyChannel, type SharedIdGroup, sharedIdGroups } from '../sharedIds.ts';
import { planCrossFieldContext } from './context.ts';
import { refuseUnknownPerson } from './idsAndReferences.ts';

export function checkInsuranceCrossFieldRules(
  plan: Plan,
  addIssue: AddIssue,
  { personIds } = planCrossFieldContext(plan),
): void {
  for (const [index, policy] of plan.insurance.entries()) {
    const refuse = (member: string, message: string) => {
      addIssue(['insurance', index, member], message);
    };
    // The person is held under a different member by kind, owner for ltc and insured for the
    // others, so the issue must point to the one that the policy has.
    if (policy.kind === 'ltc') {
      refuseUnknownPerson(policy.owner, ['insurance', index, 'owner'], personIds, addIssue);
    } else {
      refuseUnknownPerson(policy.insured, ['insurance', index, 'insured'], personIds, addIssue);
    }
    // An end age is needed in this mode alone; other modes pass without one.
    if (policy.premiumMode === 'untilAge' && policy.premiumEndAge === undefined) {
      refuse('premiumEndAge', "premiumEndAge is required when premiumMode is 'untilAge'");
    }
    if (policy.kind !== 'permanentLife') continue;
    // The default lets a missing schedule and an empty one be refused by the same length test.
    const { beneficiary, cashValueMode, cashValueSchedule = [] } = policy;
    // The word estate stands for no person, so it must not be looked up among the household's ids.
    if (beneficiary !== 'estate') {
      refuseUnknownPerson(beneficiary, ['insurance', index, 'beneficiary'], personIds, addIssue);
    }
    if (cashValueMode === 'schedule' && cashValueSchedule.length === 0) {
      refuse('cashValueSchedule', "cashValueSchedule is required when cashValueMode is 'schedule'");
    }
  }
  checkPolicyIds(plan, addIssue);
}

/**
 * Accounts and policies are grouped together because a policy id may clash with an account id as
 * well as with another policy's. The channel given for each row lets sharedIdGroups decide which
 * equal ids really collide.
 */
function checkPolicyIds({ accounts, insurance }: Plan, addIssue: AddIssue): void {
  // Without policies there is no row on which this check could report.
  if (insurance.length === 0) return;
  const groups = sharedIdGroups(
    accounts.map(({ id, type }) => ({ id, channel: accountChannel(type) })),
    insurance.map(({ id, kind }) => ({ id, channel: policyChannel(kind) })),
  );
  for (const group of groups) {
    const message = sharedPolicyIdMessage(group);
    for (const { collection, index } of group.members) {
      // Account rows of a group are passed over here, so a clash between an account and a policy
      // is reported on the policy, which is the one told to change.
      if (collection === 'insurance') addIssue(['insurance', index, 'id'], message);
    }
  }
}

function sharedPolicyIdMessage({ id, space, members }: SharedIdGroup): string {
  // An account in the group takes precedence: if two policies and an account share an id, both
  // policies get the message about the account.
  if (members.some(({ collection }) => collection === 'accounts')) {
    return `insurance policy id "${id}" is also an account id; give the policy its own id`;
  }
  const kind = space === 'ltcBenefits' ? 'LTC' : 'permanent-life';
  return `insurance policy id "${id}" is used by more than one ${kind} policy; give each its own id`;
}

/**
 * Account types from which a ladder may be bought. Typing the set by Account['type'] makes the
 * compiler refuse a misspelt entry.
 */
const LADDER_FUNDING: ReadonlySet<Account['type']> = new Set(['cash', 'taxable', 'equityComp']);

export function checkIncomeFloorLadders(
  plan: Plan,
  addIssue: AddIssue,
  { accountTypeById } = planCrossFieldContext(plan),
): void {
  // A plan without an incomeFloor has no ladders, and the empty list makes the loop do nothing.
  for (const [index, ladder] of plan.incomeFloor?.ladders.entries() ?? []) {
    const path = ['incomeFloor', 'ladders', index];
    const { startYear, endYear, purchase } = ladder;
    // Equal years are allowed, so a ladder from 2030 to 2030 pays out for one year.
    if (endYear < startYear) {
      addIssue([...path, 'endYear'], 'a ladder must end in or after its first payout year');
    }
    if (purchase === undefined) continue;
    // The purchase must come strictly earlier: for a first payout in 2030, a purchase in 2029
    // passes and one in 2030 is refused.
    if (purchase.year >= startYear) {
      addIssue(
        [...path, 'purchase', 'year'],
        'a ladder must be purchased before its first payout year',
      );
    }
    // A missing type means that no account has this id. That case is told apart from an account of
    // an unsuitable type, so that the message names the right mistake.
    const fundingType = accountTypeById.get(purchase.fundingAccountId);
    if (fundingType === undefined) {
      addIssue(
        [...path, 'purchase', 'fundingAccountId'],
        'a ladder purchase must be funded from an existing account',
      );
    } else if (!LADDER_FUNDING.has(fundingType)) {
      addIssue(
        [...path, 'purchase', 'fundingAccountId'],
        'a TIPS ladder purchase must be funded from cash, taxable, or equity-comp savings',
      );
    }
  }
}

export function checkRecurringIncomeWindows({ incomes }: Plan, addIssue: AddIssue): void {
  for (const [index, income] of incomes.entries()) {
    if (income.type !== 'recurring') continue;
    const { startYear, endYear } = income;
    // A null year leaves that side of the window open, so there is nothing to compare. With both
    // years given, 2030 to 2029 is refused and 2030 to 2030 passes.
    if (startYear !== null && endYear !== null && endYear < startYear) {
      addIssue(
        ['incomes', index, 'endYear'],
        'a recurring income must end in or after the year it starts',
      );
    }
  }
}

/** A conversion target must be one that the law of its first year has. */
export function checkRothConversionFillToTarget({ strategies }: Plan, addIssue: AddIssue): void {
  const conversion = strategies.rothConversion;
  if (conversion.mode !== 'fillToTarget') return;
  const { startYear, endYear, target, targetValue } = conversion;
  const path = ['strategies', 'rothConversion'];
  if (endYear < startYear) {
    addIssue([...path, 'endYear'], 'a conversion window must end in or after the year it starts');
  }
  const refuseTarget = (message: string) => {
    addIssue([...path, 'targetValue'], message);
  };
  if (target === 'topOfBracket') {
    // The last rate is cut off because the top bracket has no upper edge to fill to. This relies
    // on the rates being in ascending order: from 10, 12, 22, 24, 32, 35 and 37, the 37 is
    // dropped.
    const rates = publishedBracketRatesPct(startYear).slice(0, -1);
    // The value has to equal a listed rate; one that lies between two rates, such as 23, is
    // refused.
    if (targetValue === null || !rates.includes(targetValue)) {
      refuseTarget(
        `a bracket target must be one of the published rates below the top bracket (${rates.join(', ')})`,
      );
    }
  } else if (target === 'irmaaTier') {
    const tiers = publishedIrmaaTierCount(startYear);
    // Number.isInteger refuses null and fractions such as 2.5, but does not narrow the type, hence
    // the Number calls. With 5 tiers, 1 and 5 pass while 0 and 6 are refused.
    if (!Number.isInteger(targetValue) || Number(targetValue) < 1 || Number(targetValue) > tiers) {
      refuseTarget(`an IRMAA tier target must be a whole number from 1 to ${tiers}`);
    }
  } else if (target === 'fixedMagi' && (targetValue === null || targetValue <= 0)) {
    refuseTarget('a fixed MAGI target must be above 0');
  }
}

/**
 * Gives the highest tier number that a conversion starting in this year may target, counted from
 * the parameters that packForYear picks for it.
 */
export function publishedIrmaaTierCount(year: number): number {
  return packForYear(year).pack.medicare.irmaaTiers.length;
}

export function checkSpendingPhasesPerson(
  plan: Plan,
  addIssue: AddIssue,
  { personIds } = planCrossFieldContext(plan),
): void {
  const { phases, phasesAgeOf } = plan.expenses;
  const path = ['expenses', 'phasesAgeOf'];
  // A person who is named must exist even if there are no phases. If nobody is named, that is
  // refused only when there are phases and more than one person, as with a single person the age
  // to follow is clear.
  if (phasesAgeOf !== undefined) {
    refuseUnknownPerson(phasesAgeOf, path, personIds, addIssue);
  } else if (phases.length > 0 && plan.household.people.length > 1) {
    addIssue(path, 'spending phases must name the person whose age they follow');
  }
}

export function checkRequiredSpendingFloor({ expenses }: Plan, addIssue: AddIssue): void {
  const { requiredAnnual, baseAnnual } = expenses;
  // Equal amounts pass, and an absent requiredAnnual sets no floor to compare.
  if (requiredAnnual !== undefined && requiredAnnual > baseAnnual) {
    addIssue(
      ['expenses', 'requiredAnnual'],
      'required annual spending cannot exceed baseline (target) annual spending',
    );
  }
}

export function checkOneTimeGoalWindows({ expenses }: Plan, addIssue: AddIssue): void {
  for (const [index, goal] of expenses.oneTimeGoals.entries()) {
    const { year, earliestYear, latestYear, allowPartialFunding, minFundingPct } = goal;
    const refuse = (member: string, message: string) => {
      addIssue(['expenses', 'oneTimeGoals', index, member], message);
    };
    // The three date tests are independent and can report on the same member. For a goal in 2030
    // with earliestYear 2032 and latestYear 2031, earliestYear is refused twice, once against
    // latestYear and once against the goal year.
    if (earliestYear !== undefined && latestYear !== undefined && earliestYear > latestYear) {
      refuse('earliestYear', 'earliestYear cannot be after latestYear');
    }
    if (earliestYear !== undefined && earliestYear > year) {
      refuse('earliestYear', 'earliestYear cannot be after the goal year');
    }
    if (latestYear !== undefined && latestYear < year) {
      refuse('latestYear', 'latestYear cannot be before the goal year');
    }
    // A minimum of 100 percent would leave no room for funding in part, so 99 passes and 100 is
    // refused. An absent minimum passes.
    if (allowPartialFunding === true && minFundingPct !== undefined && minFundingPct >= 100) {
      refuse('minFundingPct', 'partial funding requires a minimum funding percent below 100');
    }
  }
}
