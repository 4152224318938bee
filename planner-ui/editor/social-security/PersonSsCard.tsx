import { Link } from 'react-router';
import type { Person } from '#engine/model/plan.ts';
import { possessiveOf } from '#engine/model/possessiveOf.ts';
import { parseCivilIsoDate } from '#engine/params/civilDates.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { socialSecurityStreamFor } from '#engine/socialSecurity/openClaims.ts';
import { usePlan } from '../../form/planContext.ts';
import { addAndFocus } from '../../kit/addAndFocus.ts';
import { Button } from '../../kit/Button.tsx';
import { EmptyState } from '../../kit/EmptyState.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { Record } from '../../kit/Record.tsx';
import { makeIncome } from '../income/incomeDefaults.ts';
import { useIncomeRemoval } from '../income/useIncomeRemoval.ts';
import { BenefitEditor } from './BenefitEditor.tsx';
import type { SetStream } from './benefitEditing.ts';

/** A person's own benefit: the first, should the plan hold several. */
export function PersonSsCard({ person }: { readonly person: Person }) {
  const { plan, update } = usePlan();
  const { remove, dialogs } = useIncomeRemoval();
  const stream = socialSecurityStreamFor(plan, person.id);
  if (!stream) {
    const startYear = projectionStartYear(plan, new Date());
    const add = () =>
      update(({ incomes }) => incomes.push(makeIncome('socialSecurity', person.id, startYear)));
    return (
      <Record title={person.name}>
        <EmptyState
          action={
            <Button small onClick={() => addAndFocus(add)}>
              + Add benefit
            </Button>
          }
        >
          No benefit yet. Add one even without own earnings, at $0: spousal and survivor benefits
          need it.
        </EmptyState>
      </Record>
    );
  }
  const streamIndex = plan.incomes.indexOf(stream);
  const setStream: SetStream = (mutator) =>
    update(({ incomes }) => {
      const own = incomes.find(({ id }) => id === stream.id);
      if (own?.type === 'socialSecurity') mutator(own);
    });
  return (
    <>
      <Record
        title={person.name}
        name={`${possessiveOf(person.name)} benefit`}
        onRemove={() => remove(streamIndex)}
      >
        {parseCivilIsoDate(person.dob) ? (
          <BenefitEditor key={stream.id} {...{ person, stream, streamIndex, setStream }} />
        ) : (
          <Notice kind="warn">
            Benefits follow from the date of birth. Enter it on the{' '}
            <Link to="../household">Household</Link> page first.
          </Notice>
        )}
      </Record>
      {dialogs}
    </>
  );
}
