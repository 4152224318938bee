import { useMemo } from 'react';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { useDialogs } from '../../dialogs/plannerDialogs.tsx';
import { useParsedIssues, usePlan } from '../../form/planContext.ts';
import { Button } from '../../kit/Button.tsx';
import { Card } from '../../kit/Card.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { Record } from '../../kit/Record.tsx';
import { RecordList } from '../../kit/RecordList.tsx';
import { useSoundPlan } from '../../workspace/PlanProvider.tsx';
import { useAfterPaint } from '../../workspace/useAfterPaint.ts';
import { AddButtons } from '../EditorSection.tsx';
import { formatPositiveUsdCents, formatUsdCents } from '../retirement-actions/exactCents.ts';
import { actionHindrances } from './actionHindrances.ts';
import { retirementActionReviewLabel } from './actionLists.ts';
import {
  actionsRemovedWith,
  type RecordedAction,
  recordedActionFacts,
  recordedActions,
} from './recordedActions.ts';
import { requiredTaxWithdrawals } from './requiredTaxWithdrawals.ts';

/** The id of the card's element, for links on the same page. */
export const NAMED_ACTIONS_ID = 'recorded-actions';

/**
 * Lists the recorded actions except scheduled gifts, so that the user can remove them even if their
 * account or person no longer exists.
 */
export function NamedActionsCard() {
  const { plan, update } = usePlan();
  const issues = useParsedIssues()?.all ?? [];
  const { confirm, dialogs } = useDialogs();
  const placed = recordedActions(plan);
  const projected = useAfterPaint(useSoundPlan());
  const { taxWithdrawals, hindrances } = useMemo(() => {
    const startYear = projectionStartYear(projected, new Date());
    return {
      taxWithdrawals: requiredTaxWithdrawals(projected, startYear),
      hindrances: actionHindrances(projected, startYear),
    };
  }, [projected]);
  if (placed.length === 0) return dialogs;

  const remove = async (actions: readonly RecordedAction[]) => {
    const isSure = await confirm({
      title: actions.length === 1 ? 'Remove this action?' : `Remove ${actions.length} actions?`,
      body: namesOf(actions),
      confirmLabel: 'Remove',
      danger: true,
    });
    if (!isSure) return;
    const removedIds = new Set(actions.map(({ actionId }) => actionId));
    update(({ strategies }) => {
      strategies.retirementActions = strategies.retirementActions.filter(
        ({ actionId }) => !removedIds.has(actionId),
      );
    });
  };
  return (
    <div id={NAMED_ACTIONS_ID} tabIndex={-1}>
      <Card title="Recorded withdrawals and conversions">
        <RecordList path="strategies.retirementActions">
          {placed.map(({ action, path }) => {
            const wrong = issues.filter((issue) => `${issue.path}.`.startsWith(`${path}.`));
            const taxWithdrawal = taxWithdrawals.get(action.actionId);
            const hindrance = hindrances.get(action.actionId);
            return (
              <Record
                key={action.actionId}
                title={titleOf(action)}
                startsOpen={wrong.length > 0 || hindrance !== undefined}
                onRemove={() => remove(actionsRemovedWith(action, placed))}
              >
                <p>{recordedActionFacts(action, plan)}</p>
                {taxWithdrawal !== undefined && (
                  <Notice kind="warn">
                    Neither this conversion nor the withdrawal for its tax takes place.{' '}
                    {taxWithdrawal === 0
                      ? 'The conversion adds nothing to the year’s taxes, so there is nothing to withdraw for. Remove both, and enter the conversion with “Set amounts” above.'
                      : `The withdrawal must be exactly what the conversion adds to the year’s taxes: ${formatUsdCents(taxWithdrawal)}.`}
                  </Notice>
                )}
                {taxWithdrawal === undefined && hindrance && (
                  <Notice kind="warn">
                    This does not take place as recorded. {hindrance.join(' ')}
                  </Notice>
                )}
                {wrong.map(({ path: at, advice }) => (
                  <Notice key={`${at} ${advice}`} kind="bad">
                    {advice}
                  </Notice>
                ))}
              </Record>
            );
          })}
        </RecordList>
        {placed.length > 1 && (
          <AddButtons>
            <Button small onClick={() => remove(placed.map(({ action }) => action))}>
              Remove all
            </Button>
          </AddButtons>
        )}
        {dialogs}
      </Card>
    </div>
  );
}

/** Names at most three actions, because dozens of names would not fit into the dialog. */
function namesOf(actions: readonly RecordedAction[]): string {
  const names = actions.map(titleOf);
  const named = names.length > 3 ? [...names.slice(0, 2), `and ${names.length - 2} more`] : names;
  return `${named.join('; ')}.`;
}

function titleOf(action: RecordedAction): string {
  const amount = formatPositiveUsdCents(action.requestedAmount);
  return `${retirementActionReviewLabel(action)} · ${action.year} · ${amount}`;
}
