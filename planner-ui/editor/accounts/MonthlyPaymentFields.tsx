import type { Annuity, Pension } from '#engine/model/plan.ts';
import { MoneyField } from '../../form/MoneyField.tsx';
import { PercentField } from '../../form/NumberField.tsx';
import { useAccountCommit } from './useAccountCommit.ts';

interface MonthlyPaymentFieldsProps {
  readonly account: Pension | Annuity;
  readonly index: number;
}

/** What is paid for life, and how it rises. */
export function MonthlyPaymentFields({ account, index }: MonthlyPaymentFieldsProps) {
  const commit = useAccountCommit(index);
  const path = `accounts.${index}`;
  return (
    <>
      <MoneyField
        path={`${path}.monthlyAmount`}
        value={account.monthlyAmount}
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
