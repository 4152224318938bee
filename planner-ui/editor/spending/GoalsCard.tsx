/*
 * Lists the plan's one-time goals with an editor for each, and appends or removes entries. Titles
 * are the labels plus suffixes computed from all labels together, so suffixes and goals must keep
 * the same order. Edits address a goal by index, while React tracks its editor by id, so an editor
 * keeps its state when an earlier goal is removed.
 */
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { usePlan } from '../../form/planContext.ts';
import { addAndFocus } from '../../kit/addAndFocus.ts';
import { Button } from '../../kit/Button.tsx';
import { Card } from '../../kit/Card.tsx';
import { RecordList } from '../../kit/RecordList.tsx';
import { ordinalSuffixes } from '../../planFields/ordinalSuffixes.ts';
import { AddButtons } from '../EditorSection.tsx';
import { newId } from '../newId.ts';
import { GoalEditor, NO_LABEL } from './GoalEditor.tsx';

export function GoalsCard() {
  const { plan, update } = usePlan();
  const { oneTimeGoals } = plan.expenses;
  const suffixes = ordinalSuffixes(oneTimeGoals.map(({ label }) => label));
  const add = () =>
    update(({ expenses }) => {
      // The year after the projection starts: with a start in 2030, a new goal falls in 2031.
      const year = projectionStartYear(plan, new Date()) + 1;
      expenses.oneTimeGoals.push({ id: newId(), label: NO_LABEL, year, amount: 0 });
    });
  return (
    <Card
      title="One-time goals"
      hint={<>What you pay for once, on top of the yearly spending: a car, a roof, a wedding.</>}
    >
      <RecordList path="expenses.oneTimeGoals">
        {oneTimeGoals.map((goal, index) => (
          <GoalEditor
            key={goal.id}
            goal={goal}
            index={index}
            title={`${goal.label}${suffixes[index]}`}
            onRemove={() => update(({ expenses }) => expenses.oneTimeGoals.splice(index, 1))}
          />
        ))}
      </RecordList>
      <AddButtons>
        <Button small onClick={() => addAndFocus(add)}>
          + Goal
        </Button>
      </AddButtons>
    </Card>
  );
}
