import type { Plan } from '#engine/model/plan.ts';
import { classifiableIraAccounts } from '../../editor/retirement-actions/eligibilityFacts.ts';

/** For who has pre-tax savings and no IRA: what can be applied comes out of IRAs. Null: all is there. */
export function employerPlanAdvice(plan: Plan): string | null {
  const hasPreTaxMoney = plan.accounts.some(
    (account) => account.type === 'traditional' && !account.inherited && account.balance > 0,
  );
  return hasPreTaxMoney && classifiableIraAccounts(plan).length === 0
    ? 'A 401(k) can be moved into an IRA after you leave the job, and converted from there. Once it is an IRA in your plan, this page can apply the amounts below. Until then, enter them yourself under Strategy.'
    : null;
}
