import { expect, test } from 'vitest';
import type { ManualEditorDraft } from './manualIntent.ts';
import { reviewedSchedule } from './reviewedSchedule.ts';
import {
  CONVERSION,
  CONVERSION_DRAFT,
  reviewPlan,
  targetOf,
  WITHDRAWAL,
  WITHDRAWAL_DRAFT,
} from './testing/reviewPlan.ts';

test('what was reviewed takes the place of its total, and nothing else changes', () => {
  const plan = reviewPlan();
  const unchanged = structuredClone(plan);
  const { retirementActions: before } = plan.strategies;
  const schedule = reviewedSchedule(plan, targetOf(plan, 'withdraw'), WITHDRAWAL_DRAFT, 2026);
  expect(schedule).toMatchObject({
    ok: true,
    actions: [{ kind: 'ordinaryWithdrawal', personId: 'ann', requestedAmount: 500 }, before[1]],
  });
  expect(plan).toEqual(unchanged);
  const converted = reviewedSchedule(plan, targetOf(plan, 'convert'), CONVERSION_DRAFT, 2026);
  expect(converted).toMatchObject({ ok: true, actions: [before[0], { kind: 'rothConversion' }] });
});

test('a conversion can be reviewed for the first year of the projection', () => {
  const plan = reviewPlan();
  const schedule = reviewedSchedule(plan, targetOf(plan, 'convert'), CONVERSION_DRAFT, 2028);
  expect(schedule).toMatchObject({
    ok: true,
    actions: [{}, { kind: 'rothConversion', year: 2028 }],
  });
});

const dollars = (amount: number) => ({ requestedAmount: amount * 100 });

/** Takes all of Ann's cash on the first day of 2028. */
const EMPTYING = {
  ...WITHDRAWAL,
  ...dollars(200_000),
  actionId: 'empty',
  kind: 'ordinaryWithdrawal',
  personId: 'ann',
  executionDate: '2028-01-01',
  executionSequence: 1,
  allocations: [{ allocationId: 'part', sourceAccountId: 'cash', ...dollars(200_000) }],
  purpose: { kind: 'other' },
};

interface Case {
  readonly actions: readonly object[];
  readonly changes?: Partial<ManualEditorDraft>;
  readonly sections?: Record<string, object>;
  readonly startYear?: number;
  readonly issue: string | RegExp;
}

test.each<[string, Case]>([
  [
    'from an account that an earlier action empties',
    {
      actions: [WITHDRAWAL, EMPTYING],
      issue: /would execute no funds after earlier same-year actions\./,
    },
  ],
  [
    'from an account that will be spent by then',
    {
      actions: [WITHDRAWAL],
      sections: { expenses: { baseAnnual: 2_000_000 } },
      issue: /would execute no funds from its projected action-year source state/,
    },
  ],
  [
    'in a year whose other actions share a place',
    {
      actions: [WITHDRAWAL, EMPTYING, { ...EMPTYING, actionId: 'again' }],
      issue: /conflicts with another same-year execution slot\./,
    },
  ],
  [
    'before the projection starts',
    {
      actions: [WITHDRAWAL],
      startYear: 2029,
      issue: /withdrawal is scheduled before the current projection starts in 2029,/,
    },
  ],
])('a withdrawal is not stored %s', (_, { actions, sections, startYear = 2026, issue }) => {
  const plan = reviewPlan(actions, sections);
  const schedule = reviewedSchedule(plan, targetOf(plan, 'withdraw'), WITHDRAWAL_DRAFT, startYear);
  expect(schedule).toEqual({ ok: false, issues: [expect.stringMatching(issue)] });
});

test('a conversion that could move only in part is not stored', () => {
  const plan = reviewPlan([{ ...CONVERSION, ...dollars(300_000) }]);
  expect(reviewedSchedule(plan, targetOf(plan, 'convert'), CONVERSION_DRAFT, 2026)).toEqual({
    ok: false,
    issues: [
      'The reviewed conversion would move no funds in 2028. The source account holds less than was asked for, and a conversion never moves in part.',
    ],
  });
});
