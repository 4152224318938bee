import { firstPaymentYear, fullAnnualPayment } from '#engine/income/guaranteedIncomeYear.ts';
import { guaranteedIncomeOwnerId } from '#engine/model/accountIdentity.ts';
import type { Annuity, Pension, Plan } from '#engine/model/plan.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { MoneyField } from '../../form/MoneyField.tsx';
import { PercentField } from '../../form/NumberField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { useAccountCommit } from './useAccountCommit.ts';

interface MonthlyPaymentFieldsProps {
  readonly account: Pension | Annuity;
  readonly index: number;
}

/** Fields for a payment for life and its yearly increase. */
export function MonthlyPaymentFields({ account, index }: MonthlyPaymentFieldsProps) {
  const { plan } = usePlan();
  const commit = useAccountCommit(index);
  const path = `accounts.${index}`;
  return (
    <>
      <MoneyField
        path={`${path}.monthlyAmount`}
        value={account.monthlyAmount}
        help="What it pays in the year of its start age. The COLA raises it from there, also where the payments began years ago."
        warning={raisedSinceStart(plan, account)}
        onCommit={(amount) => commit('monthlyAmount', amount ?? 0)}
      />
      <PercentField
        path={`${path}.colaPct`}
        value={account.colaPct}
        onCommit={(pct) => commit('colaPct', pct ?? 0)}
      />
    </>
  );
}

/**
 * Warns if the payments began before the plan's first year and have risen since, because the user
 * may have entered today's amount.
 */
function raisedSinceStart(plan: Plan, account: Pension | Annuity): string | null {
  const owner = plan.household.people.find(({ id }) => id === guaranteedIncomeOwnerId(account));
  if (!owner) return null;
  const firstYear = firstPaymentYear(account, owner);
  const startYear = projectionStartYear(plan, new Date());
  const paidNow = fullAnnualPayment(account, startYear - firstYear) / 12;
  return firstYear < startYear && paidNow > account.monthlyAmount
    ? `This is the amount of ${firstYear}. With the COLA it is ${fmtMoney(paidNow)} in ${startYear}.`
    : null;
}
