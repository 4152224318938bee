/*
 * Groups the actions of a build by year and draws one entry for each, with its amount, readiness,
 * reasons and limitations. The first year stands open and the later ones go into a fold. Whether
 * an entry offers a button or shows a checklist status is looked up through `itemOf` on each
 * render, so an adoption shows as soon as the parent passes on new records.
 */
import { useState } from 'react';
import type { TaxChecklistItem } from '#archive-parser/records/taxRecords/taxChecklistItems.ts';
import type { EvaluationAction } from '#engine/compare/taxStrategy/actionShape.ts';
import { formatUsdCents } from '#planner-ui/editor/retirement-actions/exactCents.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Fold } from '#planner-ui/kit/Fold.tsx';
import { TakesFocus } from '#planner-ui/kit/TakesFocus.tsx';
import { ActionReasons } from './ActionReasons.tsx';
import { actionWords, type NamesById, whoseAndWay } from './actionWords.ts';
import { TAX_CHECKLIST_STATUS_LABEL } from './checklistTexts.ts';
import styles from './OpportunityList.module.css';

/**
 * Apart from `actions`, these props are handed unchanged to every entry.
 */
interface OpportunityListProps {
  /** In the order of their years. */
  readonly actions: readonly EvaluationAction[];
  readonly names: NamesById;
  /**
   * Gives undefined for an action that is not on a checklist, which is what makes the button
   * appear.
   */
  readonly itemOf: (actionId: string) => TaxChecklistItem | undefined;
  readonly isBusy: boolean;
  /**
   * Whether the plans now start in another year than in the build. Then none of its actions can be
   * adopted.
   */
  readonly isStale: boolean;
  readonly onAdopt: (actionId: string) => void;
}

/** Lists the proposal's actions by year. Years after the first one are folded. */
export function OpportunityList({ actions, ...shared }: OpportunityListProps) {
  // `Map.groupBy` keeps years in the order in which they first occur, so the input has to be
  // sorted by year already. Actions of 2026, 2026 and 2028 give `first` as 2026 with two actions
  // and `later` as one entry for 2028.
  const [first, ...later] = Map.groupBy(actions, ({ year }) => year);
  // Without actions there is no first year, and the caller shows its own text for that case.
  if (!first) return null;
  const [firstLater] = later;
  // Equals `firstLater` if there is just one later year, and is undefined if there is none, in
  // which case the fold is left out.
  const lastLater = later.at(-1);
  const yearSection = ([year, ofYear]: typeof first) => (
    <section key={year} className={styles['year']} aria-label={String(year)}>
      <h2>{year}</h2>
      <ul>
        {ofYear.map((action) => (
          <Opportunity key={action.actionId} action={action} {...shared} />
        ))}
      </ul>
    </section>
  );
  // The count in the title covers the folded actions. With five actions, two of them in 2026 and
  // the others in 2027 to 2029, it reads "2027 to 2029: 3 more".
  return (
    <>
      {yearSection(first)}
      {firstLater && lastLater && (
        <Fold
          title={`${yearsText(firstLater[0], lastLater[0])}: ${actions.length - first[1].length} more`}
        >
          {later.map(yearSection)}
        </Fold>
      )}
    </>
  );
}

const yearsText = (from: number, to: number): string =>
  from === to ? `${from}` : `${from} to ${to}`;

interface OpportunityProps extends Omit<OpportunityListProps, 'actions'> {
  readonly action: EvaluationAction;
}

function Opportunity({ action, names, itemOf, isBusy, isStale, onAdopt }: OpportunityProps) {
  const { actionId, kind, year, requestedAmountCents, readiness, outcome } = action;
  const { reasons, limitations } = action;
  const words = actionWords(action, names);
  const item = itemOf(actionId);
  // Remembers that the button of this entry was used. The button disappears once the action is on
  // the checklist, and keyboard focus would be lost with it, so the status text takes the focus
  // instead. Entries that were not pressed leave the focus alone.
  const [wasPressed, setPressed] = useState(false);
  return (
    <li>
      <p>
        <strong>{words.what}</strong> {whoseAndWay(words)}
      </p>
      <div className={styles['terms']}>
        <span>
          {kind} · {year} · <strong>{formatUsdCents(requestedAmountCents)}</strong> · {readiness} ·{' '}
          {outcome}
        </span>
        {readiness !== 'actionable' ? (
          <span>Non-actionable — no checklist affordance.</span>
        ) : item ? (
          <TakesFocus isWanted={wasPressed}>
            On checklist — {TAX_CHECKLIST_STATUS_LABEL[item.status]}
          </TakesFocus>
        ) : (
          <Button
            small
            isWorking={isBusy}
            disabled={isStale}
            onClick={() => {
              // Set before adopting, so that the status text already knows it is wanted when it
              // replaces the button.
              setPressed(true);
              onAdopt(actionId);
            }}
          >
            Add to checklist
          </Button>
        )}
      </div>
      <ActionReasons reasons={reasons} />
      {limitations.length > 0 && (
        <ul>
          {limitations.map(({ ruleId, note }) => (
            <li key={`${ruleId} ${note}`}>
              Disclosed limitation {ruleId}
              {note !== '' && `: ${note}`}
            </li>
          ))}
        </ul>
      )}
    </li>
  );
}
