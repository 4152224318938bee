/*
 * Edits the yearly amounts in `plan.expenses`. The baseline is always a number, while the other
 * figures may be missing, and one helper ties path, value and commit together for each of those. A
 * missing figure reaches its field as null, and a null on commit removes the member from the draft
 * again. The survivor share is shown only when the household has more than one person; hiding it
 * does not remove a stored share.
 */
import type { ExpensePlan } from '#engine/model/plan.ts';
import { MoneyField } from '../../form/MoneyField.tsx';
import { PercentField } from '../../form/NumberField.tsx';
import { usePlan, usePlanDollarsWord } from '../../form/planContext.ts';
import { Card } from '../../kit/Card.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { Fold } from '../../kit/Fold.tsx';
import { LEARN } from '../../learn/learnLinks.ts';

/** The figures that a plan may leave out. */
type OptionalFigure =
  | 'requiredAnnual'
  | 'survivorSpendingPct'
  | 'idealAnnual'
  | 'excessAnnual'
  | 'bequestTargetDollars';

export function SpendingCard() {
  const { plan, update } = usePlan();
  const dollars = usePlanDollarsWord();
  const { expenses, household } = plan;
  // Spread into a field, so that the path, the value shown and the member written all come from
  // the same name and cannot drift apart.
  const field = (member: OptionalFigure) => ({
    path: `expenses.${member}`,
    allowNull: true,
    value: expenses[member] ?? null,
    onCommit: (figure: number | null) =>
      update((draft) => setFigure(draft.expenses, member, figure)),
  });
  return (
    <Card title="Spending" hint={<>What your life costs in a year, in {dollars} dollars.</>}>
      <Fields>
        <MoneyField
          help="What you spend in a year without healthcare, debt payments, property costs and insurance: the plan adds those."
          learn={LEARN.spendingBudget}
          path="expenses.baseAnnual"
          value={expenses.baseAnnual}
          warning={baselineWarning(expenses)}
          onCommit={(amount) =>
            update((draft) => {
              // A blank baseline becomes 0 instead of being removed, and 0 then brings up the
              // warning that nothing is spent yet.
              draft.expenses.baseAnnual = amount ?? 0;
            })
          }
        />
        <MoneyField
          {...field('requiredAnnual')}
          help="The part of the baseline that no guardrail cuts. Leave it blank if that is all of it."
        />
        {household.people.length > 1 && (
          <PercentField
            {...field('survivorSpendingPct')}
            help="The share of your spending as a couple that one of you would need alone. Blank counts as 100%."
            learn={LEARN.survivorSpending}
          />
        )}
      </Fields>
      <Fold
        title="More"
        isSet={[expenses.idealAnnual, expenses.excessAnnual, expenses.bequestTargetDollars].some(
          (figure) => figure !== undefined,
        )}
      >
        <Fields>
          <MoneyField
            {...field('idealAnnual')}
            help="What you would like to spend on top of the baseline. Guardrails fund it only in good years."
          />
          <MoneyField
            {...field('excessAnnual')}
            help="What you would spend on top of the ideal. Guardrails fund it last, and only in good years."
          />
          <MoneyField
            {...field('bequestTargetDollars')}
            help="What should be left for your heirs after tax."
            learn={LEARN.sustainableSpending}
          />
        </Fields>
      </Fold>
    </Card>
  );
}

/**
 * The policy is checked first: under amortized spending even a baseline of 0 only gets the note
 * that it is not used.
 */
function baselineWarning({ baseAnnual, spendingPolicy }: ExpensePlan): string | null {
  if (spendingPolicy?.mode === 'abw') return 'Not used: amortized spending replaces it.';
  return baseAnnual === 0 ? 'Nothing is spent yet, so results look too good.' : null;
}

function setFigure(expenses: ExpensePlan, member: OptionalFigure, figure: number | null): void {
  // Deletes the member instead of storing null. The "More" fold counts whatever is not `undefined`
  // as set, so a stored null would mark it as filled in.
  if (figure === null) delete expenses[member];
  else expenses[member] = figure;
}
