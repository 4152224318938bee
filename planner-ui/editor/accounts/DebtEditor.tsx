import type { Debt } from '#engine/model/plan.ts';
import { MoneyField } from '../../form/MoneyField.tsx';
import { NumberField, PercentField } from '../../form/NumberField.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { useAccountCommit } from './useAccountCommit.ts';

interface DebtAccountEditorProps {
  readonly account: Debt;
  readonly index: number;
}

export function DebtAccountEditor({ account, index }: DebtAccountEditorProps) {
  const commit = useAccountCommit(index);
  const { interestPct, monthlyPayment, payoffYear } = account;
  const path = `accounts.${index}`;
  return (
    <Fields>
      <PercentField
        path={`${path}.interestPct`}
        value={interestPct}
        onCommit={(pct) => commit('interestPct', pct ?? 0)}
      />
      <MoneyField
        help="Escrow is what the lender collects for property tax and insurance. These go on after the loan is paid off."
        hint="P&I only, escrow goes on the home account."
        path={`${path}.monthlyPayment`}
        value={monthlyPayment}
        warning={paymentWarning(account)}
        onCommit={(payment) => commit('monthlyPayment', payment ?? 0)}
      />
      <NumberField
        help="In this year the plan pays all that is left at once, out of your savings and with the tax that selling them costs. Try it to see whether paying early is better than keeping the loan."
        hint="Blank = run to term."
        path={`${path}.payoffYear`}
        allowNull
        value={payoffYear ?? null}
        onCommit={(year) => commit('payoffYear', year === null ? undefined : Math.round(year))}
      />
    </Fields>
  );
}

/**
 * Warns if the payment is less than the interest and no payoff year is set, because the debt then
 * only grows.
 */
function paymentWarning({ balance, interestPct, monthlyPayment, payoffYear }: Debt): string | null {
  const isGrowing = monthlyPayment * 12 < balance * (interestPct / 100);
  return isGrowing && payoffYear == null ? 'Less than the interest, so the debt only grows.' : null;
}
