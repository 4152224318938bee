import { joinNatural } from '#engine/foundation/yearLists.ts';
import type { Plan } from '#engine/model/plan.ts';
import { classifiableIraAccounts } from '../../editor/retirement-actions/eligibilityFacts.ts';

/** What a household has to enter under Accounts before it can convert anything. Null: all is there. */
export function missingAccountAdvice(plan: Plan): string | null {
  const hasPreTaxMoney = plan.accounts.some(
    (account) => account.type === 'traditional' && !account.inherited && account.balance > 0,
  );
  if (!hasPreTaxMoney) return null;
  if (!plan.accounts.some((account) => account.type === 'roth' && account.kind === 'ira')) {
    return 'Add a Roth IRA under Accounts, even one with $0 in it: conversions need a place to go.';
  }
  return classifiableIraAccounts(plan).length === 0
    ? 'Conversions that can be applied come out of IRAs. If money will move from an employer plan into an IRA, enter it as an IRA under Accounts.'
    : null;
}

/** For who has an IRA and no Roth IRA: their share of a schedule is left out. Null: nobody's is. */
export function missingShareAdvice({ accounts, household: { people } }: Plan): string | null {
  const has = (type: 'traditional' | 'roth', personId: string) =>
    accounts.some(
      (account) =>
        account.type === type &&
        account.kind === 'ira' &&
        account.ownerPersonId === personId &&
        !account.inherited &&
        (type === 'roth' || account.balance > 0),
    );
  const names = people
    .filter(({ id }) => has('traditional', id) && !has('roth', id))
    .map(({ name }) => name);
  return names.length > 0
    ? `More may be worth converting: ${joinNatural(names)} can convert nothing without a Roth IRA. Add one under Accounts, even with $0 in it.`
    : null;
}
