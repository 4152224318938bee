import { joinNatural } from '#engine/foundation/yearLists.ts';
import type { Plan, TraditionalAccount } from '#engine/model/plan.ts';
import { classifiableIraAccounts } from '../../editor/retirement-actions/eligibilityFacts.ts';
import type { OptimizeView } from './optimizeView.ts';

interface EmployerPlanAdvice {
  readonly text: string;
  /** The page of the plan on which the user can act on the advice. */
  readonly section: 'Accounts' | 'Strategy';
}

/**
 * Explains how savings in an employer's plan can be converted, because the page can only apply
 * conversions out of IRAs. Null if there is nothing to explain.
 */
export function employerPlanAdvice(view: OptimizeView): EmployerPlanAdvice | null {
  const { plan } = view.request;
  if (savesWithEmployersOnly(plan)) {
    if (view.optimizedPlan) return null;
    return view.displayedConversionCount > 0
      ? {
          text: `${AFTER_THE_JOB} Once it is an IRA in your plan, this page can apply the amounts below. Until then, enter them yourself under Strategy.`,
          section: 'Strategy',
        }
      : {
          text: `${AFTER_THE_JOB} Once it is an IRA in your plan, this page can recommend amounts.`,
          section: 'Accounts',
        };
  }
  const leftOut = preTaxAccounts(plan).filter(({ kind }) => kind === 'employer');
  if (!view.published || leftOut.length === 0) return null;
  const names = joinNatural(leftOut.map(({ name }) => name));
  return {
    text: `Nothing comes out of ${names}: only IRAs are converted here. After the job, a 401(k) can be moved into an IRA. Once it is one in your plan, this page converts it, too.`,
    section: 'Accounts',
  };
}

const AFTER_THE_JOB =
  'A 401(k) can be moved into an IRA after you leave the job, and converted from there.';

export const savesWithEmployersOnly = (plan: Plan): boolean =>
  preTaxAccounts(plan).length > 0 && classifiableIraAccounts(plan).length === 0;

const preTaxAccounts = ({ accounts }: Plan): readonly TraditionalAccount[] =>
  accounts.filter(
    (account): account is TraditionalAccount =>
      account.type === 'traditional' && !account.inherited && account.balance > 0,
  );
