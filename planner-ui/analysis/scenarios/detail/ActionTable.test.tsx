import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { ScenarioActionRow } from '#engine/compare/actionRows.ts';
import { createActionReason } from '#engine/model/actionReasons.ts';
import { asActionId, asPersonId } from '#engine/model/fieldKinds.ts';
import { render } from '../../../kit/renderForTest.tsx';
import { ScenarioActionComparisonTable } from './ActionTable.tsx';

test('an action that only the scenario has, and that another one blocks, tells why', async () => {
  const reason = createActionReason('action-sequence-conflict');
  const actionId = asActionId('gift');
  const proposal: ScenarioActionRow = {
    actionId,
    kind: 'qcd',
    year: 2030,
    personId: asPersonId('ann'),
    destinationAccountId: null,
    charityDesignationId: 'shelter',
    requestedAmountCents: 1_234_567,
    executedAmountCents: 0,
    unexecutedAmountCents: 1_234_567,
    readiness: 'nonActionable',
    outcome: 'refused',
    reasons: [reason],
    sourceAllocations: [],
  };
  const conflict = {
    kind: 'executionSequenceConflict',
    actionId,
    year: 2030,
    scheduledDate: null,
    executionSequence: 2,
    collidingActionIds: ['gift', 'move'],
    reason,
  } as const;
  render(
    <ScenarioActionComparisonTable
      rows={[
        {
          actionId,
          baseline: null,
          proposal,
          baselineScheduleDiagnostics: [],
          proposalScheduleDiagnostics: [conflict],
        },
      ]}
    />,
  );
  await userEvent.click(page.getByText('Retirement action execution (1 actions)'));
  const [before, after] = page.getByRole('row').elements().slice(1);
  expect(before?.textContent).toContain('Not present in baseline');
  expect(after?.textContent).toContain('Requested $12,345.67Executed $0.00');
  expect(after?.textContent).toContain('Destination account ID —Charity designation ID shelter');
  const message = reason.message.replace(/\.$/, '');
  expect(after?.textContent).toContain(
    `${reason.code}: ${message}. Scheduled date —, sequence 2; colliding action IDs gift, move.`,
  );
});
