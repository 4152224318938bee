/*
 * Lists the scheduled gifts with what the projection makes of each, and opens a form to add
 * another. The gifts come from the current plan, whereas the outcomes come from the plan that
 * useSoundPlan supplies, taken up after paint. The two are joined by actionId, so an edit shows
 * first and its outcome follows.
 */
import { useMemo, useState } from 'react';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { usePlan } from '../../form/planContext.ts';
import { Button } from '../../kit/Button.tsx';
import { useSoundPlan } from '../../workspace/PlanProvider.tsx';
import { useAfterPaint } from '../../workspace/useAfterPaint.ts';
import { AddButtons } from '../EditorSection.tsx';
import { Subsection } from '../Subsection.tsx';
import { namedQcdActions } from '../strategy/actionLists.ts';
import { QcdForm } from './QcdForm.tsx';
import { projectNamedQcdGifts } from './qcdOutcomes.ts';
import { ScheduledGift } from './ScheduledGift.tsx';

const QCD_SECTION_HEADING = 'Qualified charitable distributions (QCDs)';
const QCD_NAMED_STANDS_DOWN_SCALAR =
  "In a year with a scheduled gift, the plan's annual QCD amount is not used.";

/** Schedules gifts from an IRA to a charity, and shows whether the projection carries them out. */
export function RetirementActionQcdAuthoringSection() {
  const { plan } = usePlan();
  // While the form is open it takes the place of the add button, so only one draft can exist at a
  // time.
  const [isAdding, setAdding] = useState(false);
  // Projects only after the page shows what was typed, because a projection takes time.
  const projected = useAfterPaint(useSoundPlan());
  // The projection, the form and each listed gift share this one value, so they agree on the start
  // year.
  const startYear = projectionStartYear(plan, new Date());
  const outcomes = useMemo(
    () => projectNamedQcdGifts(projected, startYear),
    [projected, startYear],
  );
  // A gift just added may not be in the projected plan yet. It then has no entry in outcomes and
  // is shown with null.
  const gifts = namedQcdActions(plan);
  return (
    <Subsection
      title={QCD_SECTION_HEADING}
      hint={`A gift Corvanta sends straight from one IRA to one charity on a date you choose. Everything below is your own statement about the gift; nothing is filled in for you. ${QCD_NAMED_STANDS_DOWN_SCALAR}`}
    >
      {gifts.length === 0 && !isAdding && <p>No charitable gifts are scheduled.</p>}
      {gifts.map((gift) => (
        <ScheduledGift
          key={gift.actionId}
          gift={gift}
          outcome={outcomes.get(gift.actionId) ?? null}
          startYear={startYear}
        />
      ))}
      {isAdding ? (
        <QcdForm startYear={startYear} onClose={() => setAdding(false)} />
      ) : (
        <AddButtons>
          <Button small onClick={() => setAdding(true)}>
            + Charitable gift
          </Button>
        </AddButtons>
      )}
    </Subsection>
  );
}
