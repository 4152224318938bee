/*
 * Follows findings from a stored plan to their later evaluation: a plan is screened into cards, a
 * stored card is worked out anew as a work item, and the result is checked before it is accepted.
 * The clock is fixed in 2031, while example plans and the work item start in 2026. That gap shows
 * which source each reported year comes from.
 */
import { expect, test } from 'vitest';
import type { Plan } from '../model/planSchema.ts';
import { householdPlan } from '../projection/simulate/testing/projected.ts';
import { ENGINE_VERSION } from '../version.ts';
import { evaluateWorkItem } from './evaluateWorkItem.ts';
import { isReviewEvaluationResultDto, type ReviewEvaluationWorkItem } from './reviewResult.ts';
import { screenPlanDocument } from './screenPlan.ts';

/**
 * Months count from 0, so this is June 1.
 */
const NOW = new Date(2031, 5, 1);
const madeBy = (projectionStartYear: number) => ({
  engineVersion: ENGINE_VERSION,
  projectionStartYear,
});

const saver = householdPlan({
  accounts: [{ id: 'cash', type: 'cash', balance: 900_000, annualContribution: 0 }],
  expenses: { baseAnnual: 10_000 },
});
const example: Plan = { ...saver, origin: 'example' };
/**
 * 1e308 is still a finite number, so the plan survives being written as JSON. Growth of 900% makes
 * it ten times as large, which is beyond the limit of about 1.8e308.
 */
const cash = { id: 'cash', type: 'cash', balance: 1e308, annualContribution: 0 };
/** The balance grows beyond the largest number, so that the projection fails. */
const broken = householdPlan({ accounts: [{ ...cash, annualReturnPct: 900 }] });

test('a stored plan gives its cards, with the rules that made each', () => {
  const screening = screenPlanDocument(JSON.stringify(saver), NOW);
  expect(screening).toMatchObject({ ok: true, ...madeBy(2031) });
  // The check above has already failed the test in this case; the return only narrows the type.
  if (!screening.ok) return;
  expect(screening.cards.map(({ id }) => id)).toContain('spending-headroom');
  expect(screening.cardDetectorVersions).toEqual(screening.cards.map(() => 1));
  expect(structuredClone(screening)).toEqual(screening);
  // JSON would turn NaN or Infinity into null, so this also catches a card with such a figure.
  expect(JSON.parse(JSON.stringify(screening))).toEqual(screening);
  expect(screenPlanDocument(JSON.stringify(example), NOW)).toMatchObject(madeBy(2026));
});

test.each([
  ['is no JSON', '{', 'plan_invalid'],
  ['is of a later version', JSON.stringify({ ...example, schemaVersion: 99 }), 'plan_invalid'],
])('a plan that %s is told, with the year of the clock', (_, document, error) => {
  // The second document is an example plan, which would start in 2026 if it could be read. The
  // expected 2031 shows that the clock is used instead.
  expect(screenPlanDocument(document, NOW)).toEqual({ ok: false, error, ...madeBy(2031) });
});

test('a plan that cannot be projected is told, with the year that it starts in', () => {
  const document = JSON.stringify({ ...broken, origin: 'example' });
  const failure = { ok: false, error: 'screen_failed', ...madeBy(2026) };
  expect(screenPlanDocument(document, NOW)).toEqual(failure);
});

/**
 * The same plan starts in 2031 when it is screened on this date. The result below still says 2026,
 * so the year of the work item holds, not that of the clock.
 */
const work: ReviewEvaluationWorkItem = {
  itemId: 'item',
  cardSha256: 'sha256:card',
  detectorId: 'spending-headroom',
  detectorVersion: 1,
  planDocument: JSON.stringify(saver),
  planDocumentSha256: 'sha256:plan',
  ...madeBy(2026),
};

test('a finding is worked out anew on the plan of today', () => {
  const evaluation = evaluateWorkItem(work, NOW);
  expect(evaluation).toEqual({
    ok: true,
    value: {
      itemId: 'item',
      detectorId: 'spending-headroom',
      detectorVersion: 1,
      planDocumentSha256: 'sha256:plan',
      ...madeBy(2026),
      evaluatedAtIso: NOW.toISOString(),
      impactKind: 'qualitative-only',
      impact: {},
      narrative: {
        qualitative: expect.stringContaining('sustains about'),
        scenarioLabel: expect.stringMatching(/^Spend /),
      },
    },
  });
});

// The first case also has an unreadable plan, yet the version is the reason given: a mismatch
// takes precedence over the state of the plan.
test.each<[string, Partial<ReviewEvaluationWorkItem>, string]>([
  ['another engine made it', { engineVersion: '0.0.1', planDocument: '{' }, 'version_mismatch'],
  ['its rules have changed', { detectorVersion: 2 }, 'version_mismatch'],
  ['the plan is of a later version', { planDocument: '{"schemaVersion":99}' }, 'invalid_source'],
  ['the plan is no JSON', { planDocument: '{' }, 'evaluation_failed'],
  ['it no longer holds', { planDocument: JSON.stringify(broken) }, 'evaluation_failed'],
])('a finding is refused where %s', (_, changes, reason) => {
  expect(evaluateWorkItem({ ...work, ...changes }, NOW)).toEqual({ ok: false, reason });
});

test('a result is taken whole or not at all', () => {
  const evaluation = evaluateWorkItem(work, NOW);
  if (!evaluation.ok) throw new Error(evaluation.reason);
  const { value } = evaluation;
  // The changes replace whole members, so a new narrative drops the old one instead of merging
  // with it.
  const isTaken = (changes: object) => isReviewEvaluationResultDto({ ...value, ...changes });
  const telling = (length: number) => ({ narrative: { scenarioLabel: 'x'.repeat(length) } });
  expect([{}, telling(160), { impact: { lifetimeTaxDelta: -12.5 } }].map(isTaken)).toEqual([
    true,
    true,
    true,
  ]);
  // Each entry breaks one rule. The long item id passes the schema, which sets no limit for it,
  // but its 8,192 characters use up the whole allowance for the JSON before the other members are
  // counted.
  const refused = [
    telling(161),
    { narrative: { qualitative: 'a\u0007b' } },
    { impact: { lifetimeTaxDelta: 1e300 } },
    { impact: { successRateDeltaPct: 1 } },
    { evaluatedAtIso: 'today' },
    { itemId: 'x'.repeat(8_192) },
    { extra: 1 },
  ];
  expect(refused.filter(isTaken)).toEqual([]);
});
