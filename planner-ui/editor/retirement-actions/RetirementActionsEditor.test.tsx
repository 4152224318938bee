/*
 * Checks which headings the card shows for a plan without accounts, one with migrated actions
 * alone and one with IRAs. Each case overrides parts of the plan from givingPlan and lists the
 * expected level 3 headings in page order.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { RetirementActionsEditor } from './RetirementActionsEditor.tsx';
import { givingPlan } from './testing/givingPlan.ts';

/**
 * The kind doubles as the id, so a plan can hold only one such action of each kind. The amount of
 * 500 cents appears as $5.00 in the titles.
 */
const migrated = (kind: string, members: object) => ({
  actionId: kind,
  kind,
  year: 2026,
  requestedAmount: 500,
  provenance: { source: 'migration' },
  ...members,
});
const withdrawal = migrated('legacyAggregateWithdrawal', { legacyCategory: 'extra' });
const gift = migrated('legacyAggregateQcd', { legacyField: 'qcdAnnual' });

test.each([
  ['nothing', { accounts: [] }, []],
  [
    'migrated actions alone',
    { accounts: [], strategies: { retirementActions: [withdrawal, gift] } },
    [
      'Actions carried in from an older plan',
      'Withdrawal · 2026 · $5.00',
      'Qualified charitable distribution · 2026 · $5.00',
    ],
  ],
  [
    'IRAs',
    {},
    [
      'IRA facts on record',
      'Rollover IRA (ID ira)',
      'Shop IRA (ID sep)',
      'Qualified charitable distributions (QCDs)',
    ],
  ],
])('shows of a plan with %s what there is to record', async (_, sections, titles) => {
  await openPlan(givingPlan(sections), <RetirementActionsEditor />);
  // The headings are read once without waiting, so the card must be rendered when openPlan
  // resolves.
  const headings = page.getByRole('heading', { level: 3 });
  expect(headings.elements().map(({ textContent }) => textContent)).toEqual(titles);
});
