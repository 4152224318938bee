/*
 * Lets the user list late-life care episodes, edit them and see what one costs in its first year.
 * The list and its fields read the plan from context and write through `update`, addressing an
 * event by its index in `careEvents`. The cost sentence instead takes its plan together with the
 * projection and finds the event by id. Adding depends on `nextCareEvent`: it supplies the details
 * of the next event, and its null both disables the button and turns the insertion into a no-op.
 */
import type { CareEvent } from '#engine/model/plan.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { MoneyField } from '../../form/MoneyField.tsx';
import { NumberField } from '../../form/NumberField.tsx';
import { usePlan, usePlanDollarsWord } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { addAndFocus } from '../../kit/addAndFocus.ts';
import { Button } from '../../kit/Button.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { optionsByName } from '../../kit/option.ts';
import { Record } from '../../kit/Record.tsx';
import { RecordList } from '../../kit/RecordList.tsx';
import { LearnLink } from '../../learn/LearnLink.tsx';
import { LEARN } from '../../learn/learnLinks.ts';
import { useSoundProjection } from '../../workspace/useSoundProjection.ts';
import { AddButtons } from '../EditorSection.tsx';
import { newId } from '../newId.ts';
import { Subsection } from '../Subsection.tsx';
import styles from './CareEvents.module.css';
import {
  careEventTitles,
  duplicateCareEvents,
  firstCareYear,
  nextCareEvent,
  USUAL_CARE,
} from './careEvents.ts';

/**
 * The status container for duplicate warnings is rendered even when there are none, so that
 * assistive technology already watches the region when a notice appears in it. Duplicates are
 * warned about, not blocked, because the stress test counts each of them. The wording follows the
 * count: 2 gives "the extra if it was", 3 gives "the extras if they were".
 */
export function CareEvents() {
  const { plan, update } = usePlan();
  // Runs parallel to `plan.careEvents`: the title at an index belongs to the event at that index.
  const titles = careEventTitles(plan);
  const isFull = nextCareEvent(plan) === null;
  // Asks for the next event again on the draft, so the insertion rests on the state being changed
  // and not on what was last rendered.
  const add = () =>
    update((draft) => {
      const next = nextCareEvent(draft);
      // Spread order matters: whatever `next` supplies overrides the same property in
      // `USUAL_CARE`, which fills in the rest.
      if (next) draft.careEvents.push({ id: newId(), ...USUAL_CARE, ...next });
    });
  return (
    <Subsection
      title="Care events"
      hint={
        <>
          A deterministic late-life care episode, a spending spike an LTC policy on the same person
          can absorb. Add one to see the stress test below. <LearnLink {...LEARN.ltcCosts} />
        </>
      }
    >
      <RecordList path="careEvents">
        {plan.careEvents.map((event, index) => (
          <Record
            key={event.id}
            chip="Care"
            title={titles[index] ?? ''}
            name={`care event ${titles[index]}`}
            onRemove={() => update(({ careEvents }) => careEvents.splice(index, 1))}
          >
            <CareEventFields event={event} index={index} />
            <CareInPlan eventId={event.id} />
          </Record>
        ))}
      </RecordList>
      <div role="status" className={styles['warnings']}>
        {duplicateCareEvents(plan).map(({ personId, name, startAge, count }) => (
          <Notice key={`${startAge} ${personId}`} kind="warn">
            {name} has {count} care events starting at age {startAge}. All {count} count toward the
            care cost the stress test prices when it runs; remove the extra
            {count === 2 ? ' if it was' : 's if they were'} added by mistake.
          </Notice>
        ))}
      </div>
      <AddButtons>
        <Button
          small
          disabled={isFull}
          title={isFull ? 'Every start age a care event can have is already taken.' : undefined}
          onClick={() => addAndFocus(add)}
        >
          + Care event
        </Button>
      </AddButtons>
    </Subsection>
  );
}

interface CareEventFieldsProps {
  readonly event: CareEvent;
  readonly index: number;
}

/**
 * A cleared entry arrives as null or undefined and gets a fallback: the usual start age or
 * duration, or 0 for the cost. Ages and years are rounded to whole numbers, so 84.6 is stored as
 * 85, while the cost is stored as entered.
 */
function CareEventFields({ event, index }: CareEventFieldsProps) {
  const { plan, update } = usePlan();
  const dollarsWord = usePlanDollarsWord();
  const path = `careEvents.${index}`;
  // Merges only the given properties, so committing one field leaves the others of the same event
  // alone.
  const set = (changes: Partial<CareEvent>) =>
    update(({ careEvents }) => {
      // If the index no longer points to an event, the change is dropped.
      const own = careEvents[index];
      if (own) Object.assign(own, changes);
    });
  return (
    <Fields>
      <SelectField
        label="Who needs care"
        help="Whose care late in life is tested. Only a long-term-care policy on the same person helps to pay for it."
        learn={LEARN.ltcCosts}
        options={optionsByName(plan.household.people)}
        value={event.personId}
        onCommit={(personId) => set({ personId })}
      />
      <NumberField
        help="How old the person is when care begins."
        learn={LEARN.ltcCosts}
        path={`${path}.startAge`}
        value={event.startAge}
        onCommit={(age) => set({ startAge: Math.round(age ?? USUAL_CARE.startAge) })}
      />
      <NumberField
        help="If care lasts longer than a policy's benefit period, you pay for the rest yourself."
        learn={LEARN.ltcCosts}
        path={`${path}.durationYears`}
        value={event.durationYears}
        onCommit={(years) => set({ durationYears: Math.round(years ?? USUAL_CARE.durationYears) })}
      />
      <MoneyField
        hint="Additive to baseline spending; an LTC policy on this person offsets it."
        help={`The annual care cost in ${dollarsWord} dollars before any LTC policy benefit. This is added on top of baseline spending during the event.`}
        learn={LEARN.ltcCosts}
        path={`${path}.annualCost`}
        value={event.annualCost}
        onCommit={(amount) => set({ annualCost: amount ?? 0 })}
      />
    </Fields>
  );
}

/**
 * If care prices rise faster than others, shows what care costs in its first year: for a distant
 * year, that is far more than the amount entered.
 */
function CareInPlan({ eventId }: { readonly eventId: string }) {
  // The plan comes from the same hook as the projection, so the event, its neighbours and the
  // projected years are read as a set. Mixing in the plan from `usePlan` could pair an event with
  // years projected for other entries.
  const { plan, projection } = useSoundProjection();
  const dollarsWord = usePlanDollarsWord();
  const { healthcareExtraInflationPct: extraPct } = plan.assumptions;
  const event = plan.careEvents.find(({ id }) => id === eventId);
  // Ends up falsy if the event is not in this plan, if there is no projection, or if no first care
  // year is found. The check below then shows nothing.
  const care =
    event && projection && firstCareYear(event, plan.careEvents, projection.result.years);
  // With no extra rise in care prices, the amount entered already tells the cost, so the sentence
  // appears only above 0%.
  if (!care || extraPct <= 0) return null;
  return (
    <p>
      In {care.year} that is {fmtMoney(care.cost)} a year in {dollarsWord} dollars: the plan lets
      care prices rise {extraPct}% a year faster than others.
    </p>
  );
}
