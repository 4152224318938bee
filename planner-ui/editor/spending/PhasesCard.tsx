/*
 * Offers ready-made spending shapes and a hand-edited list of age phases, all held in one stored
 * list, `plan.expenses.phases`. The plan keeps no shape name here: on each render the card
 * generates the phases of the shapes and compares them with the stored list to find the choice to
 * mark. Choosing a shape or pressing Apply replaces the whole list through `setPhases`, while the
 * rows below change or remove single phases in the draft. An edit in a row can therefore unmark a
 * shape, or mark one again.
 */
import { useState } from 'react';
import type { ExpensePhase, Plan } from '#engine/model/plan.ts';
import { ageOfPerson } from '../../explain/householdTexts.ts';
import { NumberField, PercentField } from '../../form/NumberField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { Card } from '../../kit/Card.tsx';
import { ChoiceButtons } from '../../kit/ChoiceButtons.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { Fold } from '../../kit/Fold.tsx';
import { optionsByName } from '../../kit/option.ts';
import { RowsEditor } from '../../kit/RowsEditor.tsx';
import { LearnLink } from '../../learn/LearnLink.tsx';
import { LEARN } from '../../learn/learnLinks.ts';
import styles from './PhasesCard.module.css';
import { nextPhase, phasesPersonOf, retirementAgeOfPhases, setPhases } from './phaseChanges.ts';
import { annualDeltaPhases, spendingShapePhases } from './spendingShapes.ts';

const SHAPES = [
  { value: 'flat', label: 'Constant-real (no decline)' },
  { value: 'smile', label: 'Smile: average retiree (−10% at 75, −20% at 85)' },
  { value: 'smirk', label: 'Smirk: median retiree (−1%/yr real)' },
  { value: 'frontLoaded', label: 'Front-loaded: +10% until 75' },
] as const;

export function PhasesCard() {
  const { plan, update } = usePlan();
  // Local to the card and stored only as the phases that Apply makes of it. It starts at −1.5 on
  // each mount, whatever phases the plan holds.
  const [yearlyChangePct, setYearlyChangePct] = useState(-1.5);
  const { phases } = plan.expenses;
  const { people } = plan.household;
  const retirementAge = retirementAgeOfPhases(plan);
  // Takes the first shape whose phases match exactly. A list that fits none leaves `shape`
  // undefined, which reaches the buttons as null.
  const shape = SHAPES.find(({ value }) =>
    areEqual(phases, spendingShapePhases(value, retirementAge)),
  );
  // Both the shapes and Apply go through this, so either one discards phases entered by hand.
  const replacePhases = (next: ExpensePhase[]) => update((draft) => setPhases(draft, next));
  return (
    <Card
      title="Spending over time"
      hint={
        <>
          Many people spend less as they grow older. The baseline can follow {phasesAgeWords(plan)}.{' '}
          <LearnLink {...LEARN.spendingProfiles} />
        </>
      }
    >
      <div className={styles['shapes']}>
        <ChoiceButtons
          label="Spending over time"
          options={SHAPES}
          value={shape?.value ?? null}
          onCommit={(value) => replacePhases(spendingShapePhases(value, retirementAge))}
        />
      </div>
      <Fold title="Your own shape" isSet={phases.length > 0}>
        <Fields>
          <PercentField
            label="Yearly change"
            help="How much more or less you spend each year of retirement, beyond inflation. Apply replaces all phases below."
            min={-5}
            max={5}
            value={yearlyChangePct}
            onCommit={(pct) => setYearlyChangePct(pct ?? 0)}
            action={
              <button
                type="button"
                onClick={() => replacePhases(annualDeltaPhases(yearlyChangePct, retirementAge))}
              >
                Apply
              </button>
            }
          />
          {people.length > 1 && (
            <SelectField
              help="Whose age starts each phase, also after that person has died."
              path="expenses.phasesAgeOf"
              options={optionsByName(people)}
              value={phasesPersonOf(plan)?.id ?? ''}
              onCommit={(id) =>
                update(({ expenses }) => {
                  // Changes only whose age is followed. The phases keep their ages and
                  // multipliers, so the same list then starts by another person's birthday.
                  expenses.phasesAgeOf = id;
                })
              }
            />
          )}
        </Fields>
        <PhaseRows phases={phases} />
      </Fold>
    </Card>
  );
}

/**
 * Phases carry no id, so a row is known by its position: the key, the name, the path and the edits
 * all use the same index.
 */
function PhaseRows({ phases }: { readonly phases: readonly ExpensePhase[] }) {
  const { update } = usePlan();
  return (
    <RowsEditor
      label="Phases"
      columns={['From age', 'Multiplier']}
      rows={phases.map(({ fromAge, multiplier }, index) => {
        const path = `expenses.phases.${index}`;
        // Each field commits only its own member, so changing the age leaves the multiplier in the
        // draft as it is, and the reverse.
        const change = (changes: Partial<ExpensePhase>) =>
          update(({ expenses }) => {
            // If the draft no longer has a phase at this index, the changes land in a throwaway
            // object and the plan stays as it was.
            Object.assign(expenses.phases[index] ?? {}, changes);
          });
        return {
          key: index,
          name: `phase ${index + 1}`,
          fields: [
            <NumberField
              key="age"
              labelEnd={`, phase ${index + 1}`}
              path={`${path}.fromAge`}
              step={1}
              value={fromAge}
              onCommit={(age) => change({ fromAge: age ?? 0 })}
            />,
            <NumberField
              key="multiplier"
              labelEnd={`, phase ${index + 1}`}
              path={`${path}.multiplier`}
              step={0.05}
              value={multiplier}
              onCommit={(factor) => change({ multiplier: factor ?? 0 })}
            />,
          ],
          // Later phases move down by one: after the first of three is removed, the former phase 2
          // is shown and edited as phase 1.
          onRemove: () => update(({ expenses }) => expenses.phases.splice(index, 1)),
        };
      })}
      addLabel="+ Phase"
      onAdd={() =>
        update((draft) => setPhases(draft, [...draft.expenses.phases, nextPhase(phases)]))
      }
    />
  );
}

function phasesAgeWords(plan: Plan): string {
  if (plan.household.people.length === 1) return 'your age';
  return ageOfPerson(phasesPersonOf(plan)?.name ?? 'the named person');
}

/**
 * Order counts, and multipliers must be identical, not merely close. The length check comes first,
 * since `every` alone would accept a list that is only the beginning of the other. Two empty lists
 * are equal.
 */
function areEqual(phases: readonly ExpensePhase[], others: readonly ExpensePhase[]): boolean {
  return (
    phases.length === others.length &&
    phases.every(
      ({ fromAge, multiplier }, index) =>
        fromAge === others[index]?.fromAge && multiplier === others[index].multiplier,
    )
  );
}
