/*
 * Checks the rules for household map actions from raw input to stored body and back from an
 * archive. Most tests start from one sample body at revision 1 and either change it or damage one
 * part of it. Refusals show up as null, false or a result string, so the tests compare return
 * values and expect no exceptions.
 */
import { describe, expect, it, test } from 'vitest';
import { MAX_HOUSEHOLD_MAP_HISTORY, MAX_HOUSEHOLD_MAP_LABEL_CHARS } from '../recordLimits.ts';
import {
  applyHouseholdMapActionUpdate,
  cleanCreateHouseholdMapAction,
  cleanUpdateHouseholdMapAction,
  createHouseholdMapActionBody,
  type HouseholdMapActionBody,
  householdMapActionBodyFromRecord,
  householdMapActionFromBody,
  isHouseholdMapActionBody,
} from './householdMapActionRules.ts';

/**
 * The spaces around the title are deliberate: the first test expects them to be gone.
 */
const input = { clientId: 'miller', nodeKey: 'person:1', title: ' Ask for the deed ' };

/**
 * Passes `status: 'done'` on purpose. The cleaning step drops it, which lets the first test prove
 * that creation sets the status itself.
 */
function sampleAction(): HouseholdMapActionBody {
  const action = cleanCreateHouseholdMapAction({ ...input, status: 'done' });
  if (!action) throw new Error('the sample is refused');
  return createHouseholdMapActionBody(
    'action',
    action,
    'ann@firm.test',
    '2026-01-01T00:00:00.000Z',
  );
}

test('a new action is open, whatever its input says', () => {
  expect(householdMapActionFromBody(sampleAction())).toEqual({
    id: 'action',
    clientId: 'miller',
    origin: 'household-map',
    nodeKey: 'person:1',
    title: 'Ask for the deed',
    detail: '',
    sourceLabel: '',
    asOfIso: null,
    status: 'open',
    actor: 'ann@firm.test',
    revision: 1,
    history: [expect.objectContaining({ atIso: '2026-01-01T00:00:00.000Z', status: 'open' })],
    createdAtIso: '2026-01-01T00:00:00.000Z',
    updatedAtIso: '2026-01-01T00:00:00.000Z',
  });
});

describe('an input', () => {
  // 2024 is a leap year and 2023 is not, so only the first 29 February exists. The two long titles
  // sit exactly at the limit and one character above it.
  it.each([
    [{ asOfIso: '2024-02-29', detail: 'two\nlines' }, true],
    [{ title: 'x'.repeat(MAX_HOUSEHOLD_MAP_LABEL_CHARS) }, true],
    [{ asOfIso: '2023-02-29' }, false],
    [{ asOfIso: '1899-12-31' }, false],
    [{ title: '  ' }, false],
    [{ title: 'x'.repeat(MAX_HOUSEHOLD_MAP_LABEL_CHARS + 1) }, false],
    [{ detail: null }, false],
    [{ detail: 'a\0b' }, false],
    [{ nodeKey: '' }, false],
    [{ clientId: 7 }, false],
  ])('with %o is taken: %s', (change, isTaken) => {
    expect(cleanCreateHouseholdMapAction({ ...input, ...change }) !== null).toBe(isTaken);
  });

  // An empty `detail` counts as a change because it clears the text. A revision alone changes
  // nothing and is refused.
  it.each([
    [{ expectedRevision: 1, detail: '' }, true],
    [{ expectedRevision: 1, status: 'done' }, true],
    [{ expectedRevision: 1 }, false],
    [{ expectedRevision: 0, status: 'done' }, false],
    [{ expectedRevision: 1, status: 'lost' }, false],
  ])('of a change, %o, is taken: %s', (change, isTaken) => {
    expect(cleanUpdateHouseholdMapAction(change) !== null).toBe(isTaken);
  });
});

test('an action takes changes of its newest revision, until its history is full', () => {
  let action = sampleAction();
  // Reads the variable `action` when called, not when defined, so each call works on the newest
  // body.
  const change = (expectedRevision: number) =>
    applyHouseholdMapActionUpdate(action, { expectedRevision, status: 'done' }, null, '2026-02-01');
  // Each pass adds one entry to the one from creation, so the loop ends with exactly
  // `MAX_HOUSEHOLD_MAP_HISTORY` entries.
  for (let revision = 1; revision < MAX_HOUSEHOLD_MAP_HISTORY; revision += 1) {
    expect(change(revision + 1)).toBe('revision_conflict');
    action = change(revision) as HouseholdMapActionBody;
  }
  expect(action).toMatchObject({ status: 'done', actor: null, title: 'Ask for the deed' });
  expect(isHouseholdMapActionBody(action)).toBe(true);
  // The revision matches here, so the refusal can only come from the full history.
  expect(change(MAX_HOUSEHOLD_MAP_HISTORY)).toBe('invalid_input');
});

// Most rows break the agreement between a member and the history. For example, `revision: 2`
// contradicts a history of one entry.
test.each([
  { formatVersion: 2 },
  { origin: 'elsewhere' },
  { revision: 2 },
  { status: 'done' },
  { title: 'Another title' },
  { updatedAtIso: '2026-01-02T00:00:00.000Z' },
  { history: [] },
  { history: [{}] },
  { id: '' },
])('a stored action is refused with %o', (damage) => {
  expect(isHouseholdMapActionBody({ ...sampleAction(), ...damage })).toBe(false);
});

test('an action of an archive comes back without what this version does not know', () => {
  const body = sampleAction();
  // The foreign origin is replaced and the unknown `colour` is dropped, so the result equals the
  // original body.
  const record = { ...householdMapActionFromBody(body), origin: 'elsewhere', colour: 'red' };
  expect(householdMapActionBodyFromRecord(record)).toEqual(body);
  expect(householdMapActionBodyFromRecord({ ...record, history: null })).toBeNull();
});
