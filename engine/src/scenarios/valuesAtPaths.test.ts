/*
 * Pins how values in a plan are read, written and deleted by path. Reading goes through a path
 * string, while `setAt` and `removeAt` take decoded segments and change the root they are given,
 * so each case builds a fresh one.
 */
import { expect, it } from 'vitest';
import type { JsonRecord } from '../foundation/jsonValues.ts';
import { samplePlan } from '../model/testing/samplePlan.ts';
import { readScenarioValueState, removeAt, setAt, valueStateAt } from './valuesAtPaths.ts';

// A member that holds null is present, unlike a missing one. A list or a string has no members to
// step into, so `/accounts/0` and `/household/state/length` are absent. The last two paths are
// refused before the plan is looked at.
it.each([
  ['/household/state', { present: true, value: 'KY' }],
  ['/assumptions/ssHaircut', { present: true, value: null }],
  ['/incomeFloor/ladders', { present: false }],
  ['/accounts/0', { present: false }],
  ['/household/state/length', { present: false }],
  ['/name', null],
  ['household', null],
])('reads what a plan holds at %s', (path, state) => {
  expect(readScenarioValueState(samplePlan(), path)).toEqual(state);
});

it('hands out and puts in copies only', () => {
  const root: JsonRecord = { a: { list: [1] } };
  const state = valueStateAt(root, ['a', 'list']);
  const list = state.present ? (state.value as number[]) : [];
  // The later push changes neither the list that was read nor the one that was written, because
  // `valueStateAt` and `setAt` each clone.
  expect(setAt(root, ['a', 'copy'], list)).toBeNull();
  list.push(2);
  expect(root).toEqual({ a: { list: [1], copy: [1] } });
});

// In the third case the holder is the number 1, which has nothing to delete, so the root stays as
// it is and no error comes back.
it.each<[string[], unknown, string | null]>([
  [['a', 'b'], { a: { c: [{}] } }, null],
  [['a', 'x', 'b'], { a: { b: 1, c: [{}] } }, null],
  [['a', 'b', 'c'], { a: { b: 1, c: [{}] } }, null],
  [['a', 'c', '0'], { a: { b: 1, c: [{}] } }, 'path "/a/c/0" traverses an array'],
  [['a', 'c', '0', 'x'], { a: { b: 1, c: [{}] } }, 'path "/a/c/0/x" traverses an array'],
])('removes at %j what is there, and nothing else', (segments, after, refusal) => {
  const root: JsonRecord = { a: { b: 1, c: [{}] } };
  expect(removeAt(root, segments)).toBe(refusal);
  expect(root).toEqual(after);
});
