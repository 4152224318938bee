import { expect, test } from 'vitest';
import { isIntakeCandidateShape } from './candidateShapes.ts';

const REFRESH = {
  sourceIndex: 0,
  sourcePath: 'incomes[0].annualGross',
  field: 'annualGross',
  proposedValue: 95_000,
  targetOptions: [{ path: 'incomes[1].annualGross', currentValue: 90_000 }],
};
const CANDIDATE = {
  id: 'cand-0',
  target: 'accounts[0]',
  label: 'Savings',
  detail: 'Read.',
  locator: { kind: 'none', note: 'Savings' },
  confidence: 'exact',
  normalizedValue: null,
  decision: { state: 'pending' },
};

test.each([
  {},
  { normalizedValue: undefined },
  { decision: { state: 'overridden', overrideValue: '', note: 'As agreed' } },
  { firmDefault: { value: '67' } },
  { refresh: REFRESH },
  { refresh: { ...REFRESH, selectedTargetPath: 'incomes[1].annualGross' } },
])('a stored candidate with %j is taken', (different) => {
  expect(isIntakeCandidateShape({ ...CANDIDATE, ...different })).toBe(true);
});

test.each([
  { id: 1 },
  { locator: {} },
  { decision: { state: 'overridden' } },
  { decision: { state: 'decided' } },
  { decision: { state: 'accepted', decidedAtIso: 5 } },
  { firmDefault: {} },
  { refresh: { ...REFRESH, sourceIndex: 0.5 } },
  { refresh: { ...REFRESH, proposedValue: null } },
  { refresh: { ...REFRESH, targetOptions: [{ path: 'incomes[1].annualGross' }] } },
])('one with %j is not', (different) => {
  expect(isIntakeCandidateShape({ ...CANDIDATE, ...different })).toBe(false);
});
