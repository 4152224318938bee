import type { RothAccount, TraditionalAccount } from '../model/balanceAccounts.ts';
import type { Plan } from '../model/planSchema.ts';
import { EARLY_DISTRIBUTION_MIN_AGE_YEARS } from '../tax/earlyDistribution.ts';
import {
  type RetirementDistributionEvent,
  type RetirementDistributionFact,
  retirementDistributionFactsForYear,
} from '../tax/retirementDistributionFacts.ts';

/**
 * Which of a year's distributions went into a Roth account: all of them, or an amount by account.
 */
export type RothConversionsOfYear =
  | 'wholeEvent'
  | {
      readonly taxableByAccount: ReadonlyMap<string, number>;
      /** The part of `taxableByAccount` that was converted at 59½ or later. */
      readonly atAge59HalfOrOlderByAccount: ReadonlyMap<string, number>;
    };

/**
 * Collects the facts about a year's distributions from traditional and Roth accounts on which state
 * taxes depend. Amounts are by account id: `amounts` what federal income includes, `grossAmounts`
 * what was paid.
 */
export function stateRetirementEventsFromAccountAmounts(
  plan: Readonly<Pick<Plan, 'household' | 'accounts' | 'stateTaxFacts'>>,
  year: number,
  amounts: ReadonlyMap<string, number>,
  eventPrefix: string,
  grossAmounts = amounts,
  conversions?: RothConversionsOfYear,
): RetirementDistributionFact[] {
  const facts: RetirementDistributionFact[] = [];
  for (const [accountId, included] of amounts) {
    const account = plan.accounts.find(({ id }) => id === accountId);
    if (account?.type !== 'traditional' && account?.type !== 'roth') continue;
    const grossDistribution = grossAmounts.get(accountId) ?? included;
    if (included <= 0 && grossDistribution <= 0) continue;
    const recipientPersonId = account.ownerPersonId ?? plan.household.people[0]?.id ?? '';
    const event: RetirementDistributionEvent = {
      eventId: `${eventPrefix}:${year}:${accountId}`,
      accountId,
      recipientPersonId,
      sourceOwnerPersonId: account.inherited?.decedentId ?? recipientPersonId,
      source: account.kind === 'ira' ? 'ira' : 'employerPlan',
      federallyIncludedAmount: included,
    };
    for (const fact of retirementDistributionFactsForYear(plan, year, [event])) {
      facts.push({
        ...fact,
        ...planTypeOf(account, fact),
        grossDistribution,
        accountTaxTreatment: account.type,
        ...rothConversionOf(fact, conversions),
      });
    }
  }
  return facts;
}

function planTypeOf(
  account: TraditionalAccount | RothAccount,
  { qualifiedPlanType }: RetirementDistributionFact,
): Pick<RetirementDistributionFact, 'qualifiedPlanType'> {
  if (account.type !== 'traditional' || qualifiedPlanType !== undefined) return {};
  const { employerPlanType } = account;
  return employerPlanType === undefined ? {} : { qualifiedPlanType: employerPlanType };
}

function rothConversionOf(
  fact: RetirementDistributionFact,
  conversions: RothConversionsOfYear | undefined,
): Pick<
  RetirementDistributionFact,
  'rothConversionAmount' | 'rothConversionAmountAtAge59HalfOrOlder'
> {
  const part = conversionPart(fact, conversions);
  if (part === undefined) return {};
  return {
    rothConversionAmount: part.amount,
    rothConversionAmountAtAge59HalfOrOlder: part.atAge59HalfOrOlder,
  };
}

/**
 * The part of a distribution's federally included amount that went into a Roth account. Undefined
 * if there is none.
 */
export function conversionPart(
  fact: RetirementDistributionFact,
  conversions: RothConversionsOfYear | undefined,
): { readonly amount: number; readonly atAge59HalfOrOlder: number } | undefined {
  if (conversions === undefined) return undefined;
  const included = Math.max(0, fact.federallyIncludedAmount);
  if (conversions === 'wholeEvent') {
    if (included === 0) return undefined;
    const age = fact.ageAtDistributionYears ?? fact.minimumAgeAtDistributionYears ?? 0;
    const isLate = age >= EARLY_DISTRIBUTION_MIN_AGE_YEARS;
    return { amount: included, atAge59HalfOrOlder: isLate ? included : 0 };
  }
  const { accountId = '' } = fact;
  const converted = conversions.taxableByAccount.get(accountId) ?? 0;
  const amount = Math.max(0, Math.min(included, converted));
  if (amount === 0) return undefined;
  const late = conversions.atAge59HalfOrOlderByAccount.get(accountId) ?? 0;
  return { amount, atAge59HalfOrOlder: Math.max(0, Math.min(amount, late)) };
}
