/*
 * Decides which parts of the card a plan needs and puts them in order: facts, gifts, then migrated
 * actions. The decision comes from retirementActionsCardParts, though the facts editor also hides
 * itself when it has nothing to ask. A migrated gift total gets a row that only explains, while a
 * withdrawal or conversion gets one that can be completed and saved.
 */
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { usePlan } from '../../form/planContext.ts';
import { Card } from '../../kit/Card.tsx';
import { Subsection } from '../Subsection.tsx';
import { retirementActionsCardParts } from '../strategy/actionLists.ts';
import { RetirementActionEligibilityFactsEditor } from './FactsEditor.tsx';
import { ManualReviewRow } from './ManualReviewRow.tsx';
import { QcdManualReviewRow } from './QcdReviewRow.tsx';
import { RetirementActionQcdAuthoringSection } from './QcdSection.tsx';

/**
 * The card for retirement actions: the IRA facts that they need, charitable gifts, and actions from
 * an older plan that lack details.
 */
export function RetirementActionsEditor() {
  const { plan } = usePlan();
  const startYear = projectionStartYear(plan, new Date());
  // Either flag is enough for the gift section, so gifts already scheduled can still be seen and
  // removed when there are no facts to ask for.
  const { actions, hasFacts, hasGifts, mounts } = retirementActionsCardParts(plan, startYear);
  if (!mounts) return null;
  // The facts must stay before the gifts, because the gift form sends the user to the facts
  // "above".
  return (
    <Card
      title="Retirement actions"
      hint="What your IRAs need on record before Corvanta can model an action against them, the charitable gifts you have scheduled from them, and any actions carried in from an older plan format."
    >
      <RetirementActionEligibilityFactsEditor />
      {(hasFacts || hasGifts) && <RetirementActionQcdAuthoringSection />}
      {actions.length > 0 && (
        <Subsection
          title="Actions carried in from an older plan"
          hint="Migrated aggregate actions stay non-actionable until their execution source is reviewed."
        >
          {actions.map((action) =>
            action.kind === 'legacyAggregateQcd' ? (
              <QcdManualReviewRow key={action.actionId} plan={plan} {...action} />
            ) : (
              <ManualReviewRow key={action.actionId} plan={plan} target={action} />
            ),
          )}
        </Subsection>
      )}
    </Card>
  );
}
