import {
  type Account,
  type AllocationWeights,
  isLogicalBalanceAccount,
} from '#engine/model/plan.ts';
import { CheckboxField } from '../../form/CheckboxField.tsx';
import { PercentField } from '../../form/NumberField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { isAllocatable } from './accountKinds.ts';
import { updateAccountField } from './accountWrites.ts';
import { useAccountCommit } from './useAccountCommit.ts';

/** Favors no class: whoever asks for a mix is about to enter their own. */
const EVEN_START_WEIGHTS: AllocationWeights = { usStocks: 25, intlStocks: 25, bonds: 25, cash: 25 };

interface InvestmentFieldsProps {
  readonly account: Account;
  readonly index: number;
}

/** How an account grows: at one return, or as a mix of asset classes. */
export function InvestmentFields({ account, index }: InvestmentFieldsProps) {
  const { update } = usePlan();
  const commit = useAccountCommit(index);
  if (!isLogicalBalanceAccount(account)) return null;
  const allocation = isAllocatable(account) ? account.allocation : undefined;
  return (
    <>
      {!allocation && (
        <PercentField
          label="Expected return"
          help="How much the account grows in an average year, before inflation is taken off. Blank takes the return that holds for the whole plan, under Assumptions."
          hint="Blank = default assumption."
          path={`accounts.${index}.annualReturnPct`}
          allowNull
          value={account.annualReturnPct}
          onCommit={(returnPct) => commit('annualReturnPct', returnPct)}
        />
      )}
      {isAllocatable(account) && (
        <CheckboxField
          label="Model asset classes"
          help="Describes the account as a mix of US stocks, international stocks, bonds and cash. Its growth, and the taxable yield of a brokerage account, then follow the mix, which can change over the years and be rebalanced. Monte Carlo lets each class rise and fall by itself. What each class earns is set under Assumptions."
          value={allocation !== undefined}
          onCommit={(isMix) =>
            update((draft) => {
              if (!isMix) {
                updateAccountField(draft, index, 'allocation', undefined);
                return;
              }
              updateAccountField(draft, index, 'allocation', {
                mode: 'static',
                rebalancing: 'annual',
                weights: { ...EVEN_START_WEIGHTS },
              });
              if (account.type !== 'taxable') return;
              // Else these would override what the mix yields.
              updateAccountField(draft, index, 'interestYieldPct', undefined);
              updateAccountField(draft, index, 'dividendYieldPct', undefined);
              updateAccountField(draft, index, 'qualifiedRatio', undefined);
            })
          }
        />
      )}
    </>
  );
}
