/*
 * Edits the order in which accounts are drawn on and the two optional reserves of a plan. Values
 * come from `plan.strategies`, and each commit goes back through `update`, which hands over a
 * draft to change. The chosen mode decides whether a second select for the bracket appears, and
 * the size of the household decides whether the survivor's reserve is offered.
 */
import type { Strategies, WithdrawalStrategy } from '#engine/model/strategies.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { MoneyField } from '../../form/MoneyField.tsx';
import { usePlan, usePlanDollarsWord } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { Card } from '../../kit/Card.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { Fold } from '../../kit/Fold.tsx';
import { LEARN } from '../../learn/learnLinks.ts';
import { bracketOptions } from './bracketOptions.ts';

const ORDERS = [
  {
    value: 'sequential',
    label: 'Sequential (cash → taxable → equity comp → traditional → Roth)',
  },
  { value: 'proportional', label: 'Proportional across accounts' },
  { value: 'bracketTargeted', label: 'Bracket-targeted' },
] as const;

/**
 * Stored when the user switches to the bracket-targeted mode, so that the second select has a rate
 * to show at once. Other modes keep no rate, so switching away from 24 and back starts at 12
 * again.
 */
const FIRST_BRACKET_PCT = 12;

export function WithdrawalsCard() {
  const { plan, update } = usePlan();
  const dollars = usePlanDollarsWord();
  const { strategies, household } = plan;
  const { withdrawalOrder, taxableSafetyNetFloor, survivorReserveTarget } = strategies;
  // Replaces the whole object, not just its mode, so that no `bracketPct` stays behind under a
  // mode that has none.
  const setOrder = (order: WithdrawalStrategy) =>
    update((draft) => {
      draft.strategies.withdrawalOrder = order;
    });
  // Builds the props that both money fields share. A reserve that is absent from the plan reaches
  // the field as null, and `setReserve` turns null back into absence.
  const reserve = (member: 'taxableSafetyNetFloor' | 'survivorReserveTarget') => ({
    path: `strategies.${member}`,
    allowNull: true,
    value: strategies[member] ?? null,
    onCommit: (amount: number | null) =>
      update((draft) => setReserve(draft.strategies, member, amount)),
  });
  return (
    <Card title="Withdrawals">
      <Fields>
        <SelectField
          help="From which accounts the plan takes what your income does not cover."
          learn={LEARN.withdrawalOrder}
          path="strategies.withdrawalOrder.mode"
          wide
          options={ORDERS}
          value={withdrawalOrder.mode}
          onCommit={(mode) =>
            setOrder(
              mode === 'bracketTargeted' ? { mode, bracketPct: FIRST_BRACKET_PCT } : { mode },
            )
          }
        />
        {withdrawalOrder.mode === 'bracketTargeted' && (
          <SelectField
            help="Pre-tax accounts are drawn on first, up to the top of this federal bracket."
            path="strategies.withdrawalOrder.bracketPct"
            options={bracketOptions(
              projectionStartYear(plan, new Date()),
              withdrawalOrder.bracketPct,
            )}
            value={String(withdrawalOrder.bracketPct)}
            onCommit={(rate) => setOrder({ mode: 'bracketTargeted', bracketPct: Number(rate) })}
          />
        )}
      </Fields>
      <Fold
        title="Reserves"
        isSet={taxableSafetyNetFloor !== undefined || survivorReserveTarget !== undefined}
      >
        <Fields>
          <MoneyField
            {...reserve('taxableSafetyNetFloor')}
            help={`Kept in cash and taxable accounts until all else is spent, in ${dollars} dollars.`}
          />
          {household.people.length > 1 && (
            <MoneyField
              {...reserve('survivorReserveTarget')}
              help="What should be left in every year of whoever survives. Only the optimizer's survivor objective reads it."
            />
          )}
        </Fields>
      </Fold>
    </Card>
  );
}

/**
 * Removes the member when the field is emptied. A stored null would differ from undefined, so the
 * "Reserves" fold would count it as set. An amount of 0 is stored and does count as set.
 */
function setReserve(
  strategies: Strategies,
  member: 'taxableSafetyNetFloor' | 'survivorReserveTarget',
  amount: number | null,
): void {
  if (amount === null) delete strategies[member];
  else strategies[member] = amount;
}
