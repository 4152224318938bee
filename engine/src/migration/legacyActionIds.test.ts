/*
 * Checks how aggregate actions that were stored without an id get one. The ids are worked out over
 * all schedules at once and then handed out schedule by schedule, so a plan and its scenario agree
 * on equal actions. The hashes are written out as literals because another hash would give the
 * same stored content other ids.
 */
import { expect, test } from 'vitest';
import { isPlainRecord, type JsonRecord } from '../foundation/jsonValues.ts';
import {
  createLegacyActionIdContext,
  legacyActionCandidate,
  migrateLegacyActionSchedule,
  stableLegacyHash,
} from './legacyActionIds.ts';

const withdrawal = (year: number): JsonRecord => ({
  kind: 'legacyAggregateWithdrawal',
  year,
  requestedAmount: 10_000,
  provenance: { source: 'migration' },
  legacyCategory: 'spending',
});
const seedOf = (action: JsonRecord) => legacyActionCandidate(action)?.seed;
const idsOf = (schedule: unknown) =>
  Array.isArray(schedule) ? schedule.filter(isPlainRecord).map(({ actionId }) => actionId) : null;

test('the hash stays what it was: ids were made from it', () => {
  expect(stableLegacyHash('abc')).toBe('7aigaz104zd3j');
  expect(stableLegacyHash('')).toBe('ztntfp17wdrqx');
});

test('the same action has the same id in every schedule, and none that is taken', () => {
  const seed = seedOf(withdrawal(2030));
  const plan = [withdrawal(2030), withdrawal(2030), withdrawal(2031)];
  // The scenario already holds the seed with suffix 2, so the plan's second withdrawal of 2030
  // skips that number and gets suffix 3. The null has to be passed over without an error.
  const scenario = [withdrawal(2031), withdrawal(2030), { actionId: `${seed}-2` }, null];
  const ids = createLegacyActionIdContext([plan, scenario, 'no schedule']);
  expect(idsOf(migrateLegacyActionSchedule(plan, ids))).toEqual([
    seed,
    `${seed}-3`,
    seedOf(withdrawal(2031)),
  ]);
  expect(idsOf(migrateLegacyActionSchedule(scenario, ids))).toEqual([
    seedOf(withdrawal(2031)),
    seed,
    `${seed}-2`,
  ]);
});

test('stored requests lose what they do not declare; what needs nothing is handed back itself', () => {
  const sound = { actionId: 'a', ...withdrawal(2030) };
  // A null `actionId` still counts as present, so this action is no candidate for a new id.
  const schedule = [sound, { ...sound, actionId: null }, { kind: 'unknown' }, 7];
  expect(migrateLegacyActionSchedule(schedule)).toBe(schedule);
  const stray = { ...sound, provenance: { source: 'migration', note: 'x' }, colour: 'red' };
  expect(migrateLegacyActionSchedule([sound, stray])).toEqual([sound, sound]);
});
