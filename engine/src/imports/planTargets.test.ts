import { expect, test } from 'vitest';
import { samplePlan } from '../model/testing/samplePlan.ts';
import {
  applyAtPath,
  isProtectedPath,
  parseTarget,
  readAtPath,
  removeRecordAtPath,
} from './planTargets.ts';

test.each([
  ['accounts[3]', { kind: 'record', array: 'accounts', index: 3 }],
  [
    'accounts[12].costBasis',
    { kind: 'arrayScalar', array: 'accounts', index: 12, key: 'costBasis' },
  ],
  ['household.people[1].dob', { kind: 'peopleScalar', index: 1, key: 'dob' }],
  ['household.state', { kind: 'objScalar', obj: 'household', key: 'state' }],
])('%s names one place', (target, parsed) => {
  expect(parseTarget(target)).toEqual(parsed);
});

test.each([
  '',
  'accounts',
  'accounts[-1]',
  'accounts[0].owner.name',
  'accounts [0]',
  'household.people',
  'household.people[0]',
  'household.people[0].id',
  'accounts[0].id',
  '__proto__.toString',
  'household.constructor',
  'prototype[0]',
])('%j is no target', (target) => {
  expect(parseTarget(target)).toBeNull();
  expect(readAtPath(samplePlan(), target)).toBeUndefined();
  expect(applyAtPath(samplePlan(), target, 1)).toBeNull();
});

test('a value is read and written where it stands, and nowhere else', () => {
  const plan = samplePlan();
  const changed = applyAtPath(plan, 'household.people[1].retirementAge', 70);
  expect(readAtPath(changed, 'household.people[1].retirementAge')).toBe(70);
  expect(JSON.stringify(changed).replace('"retirementAge":70', '"retirementAge":66')).toBe(
    JSON.stringify(plan),
  );
  expect(plan).toEqual(samplePlan());
  expect(applyAtPath(plan, 'household.people[2].retirementAge', 70)).toBeNull();
  expect(applyAtPath(plan, `accounts[${plan.accounts.length}]`, {})).toBeNull();
});

test('only whole records are removed', () => {
  const plan = samplePlan();
  expect(removeRecordAtPath(plan, 'accounts[0]')).toEqual({
    ...plan,
    accounts: plan.accounts.slice(1),
  });
  expect(removeRecordAtPath(plan, 'accounts[0].balance')).toBeNull();
  expect(removeRecordAtPath(plan, 'accounts[99]')).toBeNull();
});

test.each([
  ['accounts[1]', 'accounts[1].costBasis', true],
  ['accounts[1].costBasis', 'accounts[1]', true],
  ['accounts[1]', 'accounts[1]', true],
  ['accounts', 'accounts[1]', true],
  ['accounts[1]', 'accounts[10]', false],
  ['accounts[1].balance', 'accounts[1].costBasis', false],
])('writing to %s while %s is protected: %s', (path, target, isProtected) => {
  expect(isProtectedPath(path, [target])).toBe(isProtected);
});
