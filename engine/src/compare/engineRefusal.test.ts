import { expect, test } from 'vitest';
import { engineRefusalOf, WorkerRefusalError } from './engineRefusal.ts';
import { NonFiniteComparisonError } from './figures.ts';

const named = (name: string, members: object = {}) =>
  Object.assign(new Error('why'), { name, ...members });

test.each([
  [new NonFiniteComparisonError('proposal'), { kind: 'non-finite-figure', role: 'proposal' }],
  [named('NonFiniteComparisonError', { role: 'delta' }), null],
  [
    named('PlanHeadlineRefusal', { reason: 'birth-date-missing', side: null }),
    { kind: 'plan-headline', reason: 'birth-date-missing', side: null },
  ],
  [named('PlanHeadlineRefusal', { reason: 'birth-date-missing' }), null],
  [
    named('MonteCarloComparisonRefusal', { reason: 'path-counts-differ' }),
    { kind: 'monte-carlo-runs', reason: 'path-counts-differ' },
  ],
  [named('InsightPreviewUnavailable'), { kind: 'insight-preview-unavailable', message: 'why' }],
  [new Error('other'), null],
  ['a text', null],
])('%s is %j', (error, refusal) => {
  expect(engineRefusalOf(error)).toEqual(refusal);
  if (refusal) {
    const passedOn = new WorkerRefusalError('why', engineRefusalOf(error) as never);
    expect(engineRefusalOf(passedOn)).toEqual(refusal);
  }
});
