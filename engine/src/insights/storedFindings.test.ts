import { expect, test } from 'vitest';
import type { Plan } from '../model/planSchema.ts';
import { householdPlan } from '../projection/simulate/testing/projected.ts';
import { ENGINE_VERSION } from '../version.ts';
import { evaluateWorkItem } from './evaluateWorkItem.ts';
import { isReviewEvaluationResultDto, type ReviewEvaluationWorkItem } from './reviewResult.ts';
import { screenPlanDocument } from './screenPlan.ts';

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
/** More than a projection can reckon with. */
const broken = { ...saver, expenses: { ...saver.expenses, baseAnnual: 1e308 } };

test('a stored plan gives its cards, with the rules that made each', () => {
  const screening = screenPlanDocument(JSON.stringify(saver), NOW);
  expect(screening).toMatchObject({ ok: true, ...madeBy(2031) });
  if (!screening.ok) return;
  expect(screening.cards.map(({ id }) => id)).toContain('spending-headroom');
  expect(screening.cardDetectorVersions).toEqual(screening.cards.map(() => 1));
  expect(structuredClone(screening)).toEqual(screening);
  expect(JSON.parse(JSON.stringify(screening))).toEqual(screening);
  expect(screenPlanDocument(JSON.stringify(example), NOW)).toMatchObject(madeBy(2026));
});

test.each([
  ['is no JSON', '{', 'plan_invalid'],
  ['is of a later version', JSON.stringify({ ...example, schemaVersion: 99 }), 'plan_invalid'],
])('a plan that %s is told, with the year of the clock', (_, document, error) => {
  expect(screenPlanDocument(document, NOW)).toEqual({ ok: false, error, ...madeBy(2031) });
});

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
