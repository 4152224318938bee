import type { IncomeStream, Plan } from '#engine/model/plan.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { usePlan } from '../../form/planContext.ts';
import { addAndFocus } from '../../kit/addAndFocus.ts';
import { Button } from '../../kit/Button.tsx';
import { EmptyState } from '../../kit/EmptyState.tsx';
import { Record } from '../../kit/Record.tsx';
import { AddButtons, EditorSection } from '../EditorSection.tsx';
import { IncomeFields } from './IncomeFields.tsx';
import { INCOME_LABEL, makeIncome } from './incomeModel.ts';
import { useIncomeRemoval } from './useIncomeRemoval.ts';

/** Benefits are added where they are edited, in the Social Security section. */
const ADDED_TYPES = ['wages', 'recurring', 'oneTime'] as const;

const BENEFIT_REMOVAL_TIP =
  'Deletes this benefit from the plan (the same as Remove on the Social Security step).';

export function IncomeSection() {
  const { plan, update } = usePlan();
  const { remove, dialogs } = useIncomeRemoval();
  const add = (type: (typeof ADDED_TYPES)[number]) =>
    update(({ household, incomes }) => {
      const [first] = household.people;
      if (first) incomes.push(makeIncome(type, first.id, projectionStartYear(plan, new Date())));
    });
  return (
    <EditorSection
      section="income"
      hint="Wages run until each person's retirement age and drive contributions and the SS earnings test. Social Security uses monthly claiming factors."
    >
      {plan.incomes.length === 0 && <EmptyState>No income streams yet. Add one below.</EmptyState>}
      {plan.incomes.map((income, index) => (
        <Record
          key={income.id}
          chip={INCOME_LABEL[income.type]}
          title={titleOf(income, plan)}
          // Wages and a benefit both go by the name of a person.
          removeLabel={`Remove ${titleOf(income, plan)} (${INCOME_LABEL[income.type]})`}
          removeTip={income.type === 'socialSecurity' ? BENEFIT_REMOVAL_TIP : undefined}
          onRemove={() => remove(index)}
        >
          <IncomeFields stream={income} index={index} />
        </Record>
      ))}
      <AddButtons>
        {ADDED_TYPES.map((type) => (
          <Button key={type} small onClick={() => addAndFocus(() => add(type))}>
            + {INCOME_LABEL[type]}
          </Button>
        ))}
      </AddButtons>
      {dialogs}
    </EditorSection>
  );
}

function titleOf(income: IncomeStream, { household }: Plan): string {
  if ('label' in income) return income.label;
  return household.people.find(({ id }) => id === income.personId)?.name ?? '';
}
