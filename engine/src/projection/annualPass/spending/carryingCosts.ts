/*
 * Lists what insurance and property cost in one year, with a row for each policy or property that
 * is still charged. Premiums depend on the life and age of one person, whereas property costs go
 * on while anybody is alive and the property is unsold. The two functions share no state, and
 * their rows keep the order of the input.
 */
import { effectivePropertySaleYear } from '../../../income/effectivePropertySaleYear.ts';
import type { Account } from '../../../model/accounts.ts';
import type { InsurancePolicy } from '../../../model/insuranceAndIncomeFloor.ts';
import type { AccountCostSite, InsurancePremiumSite } from '../ledger/cashFlowYearSites.ts';
import type { PersonYear, YearFacts } from '../yearFacts.ts';

/**
 * What life and long-term care insurance costs in a year. Premiums are level: inflation does not
 * raise them.
 */
export function annualInsurancePremiumRows({
  policies,
  resolveSubject,
}: {
  readonly policies: readonly InsurancePolicy[];
  readonly resolveSubject: (personId: string) => Pick<PersonYear, 'alive' | 'ageAttained'>;
}): InsurancePremiumSite[] {
  const rows: InsurancePremiumSite[] = [];
  for (const policy of policies) {
    const { id: policyId, premiumMode, annualPremium: amount } = policy;
    // Long-term care premiums follow the life and age of the owner, and those of other policies
    // follow the insured.
    const subjectPersonId = policy.kind === 'ltc' ? policy.owner : policy.insured;
    const { alive, ageAttained } = resolveSubject(subjectPersonId);
    // An end age counts in the mode `untilAge` alone. If none is stated there, premiums go on
    // until death.
    const endAge = premiumMode === 'untilAge' ? policy.premiumEndAge : undefined;
    const isPaidUp = premiumMode === 'paidUp' || (endAge !== undefined && ageAttained >= endAge);
    if (alive && !isPaidUp) rows.push({ policyId, subjectPersonId, amount });
  }
  return rows;
}

export interface PropertyCostYear
  extends Readonly<Pick<YearFacts, 'year' | 'anyAlive' | 'inflFactor'>> {
  readonly accounts: readonly Account[];
  readonly startYear: number;
}

/** What taxes and insurance of property cost in a year. They end before the year of its sale. */
export function annualPropertyCarryingCosts({
  accounts,
  year,
  startYear,
  anyAlive,
  inflFactor,
}: PropertyCostYear): AccountCostSite[] {
  if (!anyAlive) return [];
  const rows: AccountCostSite[] = [];
  for (const account of accounts) {
    if (account.type !== 'property') continue;
    const saleYear = effectivePropertySaleYear(account, startYear);
    // A sale in 2031 makes 2030 the last year with costs. If the sale year is null, no sale ends
    // them.
    if (saleYear !== null && year >= saleYear) continue;
    // A cost that is undefined counts as 0, so a property that states neither still gets a row.
    const { id: accountId, ownerPersonId, propertyTaxAnnual = 0, insuranceAnnual = 0 } = account;
    const amount = (propertyTaxAnnual + insuranceAnnual) * inflFactor;
    rows.push({ accountId, ownerPersonId, amount });
  }
  return rows;
}
