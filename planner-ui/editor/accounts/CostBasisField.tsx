import type { EquityCompAccount, TaxableAccount } from '#engine/model/plan.ts';
import { MoneyField } from '../../form/MoneyField.tsx';
import { useAccountCommit } from './useAccountCommit.ts';

interface CostBasisFieldProps {
  readonly account: TaxableAccount | EquityCompAccount;
  readonly index: number;
}

export function CostBasisField({ account, index }: CostBasisFieldProps) {
  const commit = useAccountCommit(index);
  return (
    <MoneyField
      hint="Aggregate basis; gains realize pro-rata."
      path={`accounts.${index}.costBasis`}
      value={account.costBasis}
      warning={
        account.costBasis === 0 && account.balance > 0
          ? 'At $0, all that you sell counts as gain. Enter what you paid.'
          : null
      }
      onCommit={(basis) => commit('costBasis', basis ?? 0)}
    />
  );
}
