import type { Annuity, Pension } from '#engine/model/plan.ts';
import { MoneyField } from '../../form/MoneyField.tsx';
import { PercentField } from '../../form/NumberField.tsx';
import { useAccountCommit } from './useAccountCommit.ts';

interface MonthlyPaymentFieldsProps {
  readonly account: Pension | Annuity;
  readonly index: number;
}

/** Fields for a payment for life and its yearly increase. */
export function MonthlyPaymentFields({ account, index }: MonthlyPaymentFieldsProps) {
  const commit = useAccountCommit(index);
  const path = `accounts.${index}`;
  return (
    <>
      <MoneyField
        path={`${path}.monthlyAmount`}
        value={account.monthlyAmount}
        help="What it pays in the year of its start age. The COLA raises it from there, also where the payments began years ago."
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
