import { expect, test } from 'vitest';
import { sampleIntake, sampleRenewal } from '../testing/sampleIntake.ts';
import {
  cleanIntakeCreateRequest,
  cleanIntakeDecision,
  type IntakeCreateRequest,
} from './intakeInputs.ts';

const request = sampleIntake('miller');
const renewal = sampleRenewal('miller', 'plan');
const [candidate] = request.candidates as [IntakeCreateRequest['candidates'][number]];
const ofFile = { sourceType: 'broker-csv', sourceSha256: 'a0'.repeat(32), sourceBytes: 12 };

const withCandidate = (changes: object) => ({
  ...request,
  candidates: [{ ...candidate, ...changes }],
});

/** A locator with this many levels of other locators below it. */
const nested = (levels: number): object =>
  levels === 0 ? { kind: 'derived', from: [] } : { kind: 'derived', from: [nested(levels - 1)] };

const deep = (levels: number): unknown => (levels === 0 ? null : [deep(levels - 1)]);

test.each<[string, object]>([
  ['typed figures', request],
  ['a file', { ...request, ...ofFile }],
  ['a saved plan to renew', renewal],
  ['a derived value of nothing', withCandidate({ locator: nested(0) })],
  ['a locator of 16 levels', withCandidate({ locator: nested(16) })],
  ['a value that is null', withCandidate({ normalizedValue: null })],
  ['a value of 32 levels', withCandidate({ normalizedValue: deep(32) })],
])('an intake is made of %s', (_, value) => {
  expect(cleanIntakeCreateRequest(value)).toEqual(value);
});

test.each<[string, unknown]>([
  ['no request', null],
  ['typed figures that come from a file', { ...request, sourceBytes: 1 }],
  ['a file without its digest', { ...request, ...ofFile, sourceSha256: '' }],
  ['a digest in capitals', { ...request, ...ofFile, sourceSha256: 'A0'.repeat(32) }],
  ['row 0', withCandidate({ locator: { kind: 'csvRow', row: 0 } })],
  ['half a row', withCandidate({ locator: { kind: 'csvRow', row: 1.5 } })],
  ['a locator of 17 levels', withCandidate({ locator: nested(17) })],
  ['a candidate without a value', withCandidate({ normalizedValue: undefined })],
  ['a value of 33 levels', withCandidate({ normalizedValue: deep(33) })],
  ['the id of a record', withCandidate({ target: 'accounts[0].id' })],
  ['an override without its text', withCandidate({ decision: { state: 'overridden' } })],
  ['one id for two candidates', { ...request, candidates: [candidate, candidate] }],
  ['more notes than fit', { ...request, notes: [{ label: '', detail: 'x'.repeat(2_000_000) }] }],
  ['candidates for a saved plan', { ...renewal, candidates: [candidate] }],
  ['a template for a saved plan', { ...renewal, templateId: 't' }],
  [
    'a line with a verdict',
    {
      ...renewal,
      refresh: {
        targetPlanId: 'plan',
        review: [{ ...renewal.refresh?.review[0], decision: { state: 'accepted' } }],
      },
    },
  ],
])('no intake is made of %s', (_, value) => {
  expect(cleanIntakeCreateRequest(value)).toBeNull();
});

test('what nobody asked for does not reach the library', () => {
  const spoilt = withCandidate({
    refresh: { sourceIndex: 0 },
    firmDefault: { value: 'KY', by: 'x' },
    locator: { kind: 'none', note: 'n', row: 3 },
  });
  const clean = cleanIntakeCreateRequest({ ...spoilt, status: 'closed' });
  expect(clean).not.toHaveProperty('status');
  expect(clean?.candidates[0]).toEqual({
    ...candidate,
    firmDefault: { value: 'KY' },
    locator: { kind: 'none', note: 'n' },
  });
  expect(cleanIntakeDecision({ state: 'accepted', by: 'x' })).toEqual({ state: 'accepted' });
  expect(cleanIntakeDecision({ state: 'accepted', overrideValue: '1' })).toBeNull();
});
