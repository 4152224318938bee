/*
 * Checks how earlier actions are paired with fresh ones, which disposition each pair gets, and
 * which faults in finished rows the two proofs notice. Small builders make actions, views and
 * checklist items and cast them to the real types, so they hold little more than the comparison
 * reads. The early tests shorten rows to strings, while the last derives three rows and then
 * alters, reorders or drops them.
 */
import { expect, test } from 'vitest';
import type { EvaluationAction } from '#engine/compare/taxStrategy/actionShape.ts';
import type { TaxOpportunityView } from '#engine/compare/taxStrategy/opportunityViewSchema.ts';
import {
  deriveRolloverDispositions,
  followFromChecklist,
  parseDispositionsJson,
  verifyStandaloneDispositionsCompleteness,
} from './rolloverDispositions.ts';
import type { TaxChecklistItem } from './taxChecklistItems.ts';

const action = (actionId: string, change: object = {}) =>
  ({
    actionId,
    kind: 'rothConversion',
    year: 2026,
    personId: 'ann',
    readiness: 'actionable',
    outcome: 'executed',
    requestedAmountCents: 500,
    executedAmountCents: 500,
    unexecutedAmountCents: 0,
    sourceAllocations: [{ allocationId: 'a', sourceAccountId: 'ira', requestedAmountCents: 500 }],
    reasons: [],
    ...change,
  }) as unknown as EvaluationAction;

const view = (...actions: EvaluationAction[]) => ({ actions }) as unknown as TaxOpportunityView;
/**
 * The first history entry dates an item's membership: a review created before 2026-01-01 does not
 * count it.
 */
const items = (...actions: EvaluationAction[]) =>
  actions.map(({ actionId }) => ({
    actionId,
    status: 'approved',
    statusHistory: [{ status: 'proposed', atIso: '2026-01-01' }],
  })) as unknown as TaxChecklistItem[];

const told = (prior: EvaluationAction[], fresh: EvaluationAction[]) =>
  deriveRolloverDispositions(items(...prior), view(...prior), view(...fresh))?.map(
    ({ actionId, disposition }) => `${actionId} ${disposition}`,
  );

const refused = { readiness: 'nonActionable', reasons: [{ code: 'x' }] };
const elsewhere = { sourceAllocations: [{ allocationId: 'a', sourceAccountId: '401k' }] };
/**
 * Both allocations share the id `a`. The first match uses it up, so the second finds no partner
 * and even identical lists differ.
 */
const twice = { sourceAllocations: Array(2).fill(action('').sourceAllocations[0]) };

// The outcome alone does not affect the disposition; readiness is compared first, then amounts and
// sources.
test.each<[string, EvaluationAction, EvaluationAction, string]>([
  ['another outcome', action('a'), action('a', { outcome: 'partial' }), 'unchanged'],
  ['another amount', action('a'), action('a', { requestedAmountCents: 600 }), 'amountsChanged'],
  ['another source', action('a'), action('a', elsewhere), 'amountsChanged'],
  ['an ambiguous source', action('a', twice), action('a', twice), 'amountsChanged'],
  ['reasons against it', action('a'), action('a', refused), 'invalidated'],
  ['none any more', action('a', refused), action('a'), 'readinessChanged'],
])('an action with %s', (_what, prior, fresh, disposition) => {
  expect(told([prior], [fresh])).toEqual([`a ${disposition}`]);
});

// `y` claims its own id before any looser pairing. Then `x` takes `b`, `z` finds only `c`, which
// is for another person, and `gone` fails on the year.
test('actions are paired by id, then by kind, year and person', () => {
  const prior = [action('x'), action('y'), action('z'), action('gone', { year: 2027 })];
  expect(told(prior, [action('b'), action('c', { personId: 'ben' }), action('y')])).toEqual([
    'x unchanged',
    'y unchanged',
    'z missing',
    'gone missing',
    'c new',
  ]);
  // The checklist's own view lacks `x`, so there is nothing to compare.
  const unknown = view(action('other'));
  expect(deriveRolloverDispositions(items(action('x')), unknown, unknown)).toBeNull();
});

test('rows are proven by the checklist, and in part without it', () => {
  const prior = [action('x'), action('y')];
  const fresh = view(action('n', { kind: 'qcd' }), action('x'));
  const checklist = { items: items(...prior), view: view(...prior) };
  const rows = deriveRolloverDispositions(checklist.items, checklist.view, fresh) ?? [];
  const [x, y, n] = rows as [(typeof rows)[0], (typeof rows)[0], (typeof rows)[0]];
  const proofs = (changed: typeof rows, atIso = '2026-06-01') => [
    followFromChecklist(changed, checklist, fresh, atIso),
    verifyStandaloneDispositionsCompleteness(changed, fresh),
  ];
  expect(proofs(rows)).toEqual([true, true]);
  // Rows for the checklist's actions must precede the new ones.
  expect(proofs([x, n, y])).toEqual([false, false]);
  // `n` is of another kind than `y`, so it stays unclaimed and needs its own row.
  expect(proofs([x, y])).toEqual([false, false]);
  // Faults that only a comparison with the checklist reveals.
  expect(proofs([{ ...x, disposition: 'amountsChanged' }, y, n])).toEqual([false, true]);
  // Without the checklist, nothing shows that `y` was ever on it.
  expect(proofs([x, n])).toEqual([false, true]);
  expect(proofs(rows, '2025-12-31')).toEqual([false, true]);
  // `priorStatus` is not compared, because the checklist's items may have another status by now.
  expect(proofs([{ ...x, priorStatus: 'executed' }, y, n])).toEqual([true, true]);

  // A `new` row must have null in all its prior members.
  expect(parseDispositionsJson(JSON.stringify(rows))).toEqual(rows);
  const broken = [{ ...n, priorStatus: 'approved' }];
  expect(parseDispositionsJson(JSON.stringify(broken))).toBeNull();
});
