import { expect, test, vi } from 'vitest';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { readDroppedFile, readPlanFile } from './openedPlanFile.ts';

const plan = (name: string, schemaVersion: unknown = 7) => ({
  ...createEmptyPlan({ name }),
  schemaVersion,
});
const backup = (plans: unknown, more: object = {}) => ({
  kind: 'corvanta.v2.backup',
  backupVersion: 1,
  plans,
  ...more,
});

test.each([
  ['a plan', plan('Zoë'), ['Zoë']],
  ['a plan file', { plan: plan('Zoë'), startYear: 2026 }, ['Zoë']],
  ['a backup', backup([plan('Zoë'), plan('Alex', 3)]), ['Zoë', 'Alex']],
  ['an older backup', backup([plan('Zoë')], { kind: 'brontal.v2.backup' }), ['Zoë']],
  ['the oldest backup', backup([plan('Zoë')], { kind: 'selvane.v2.backup' }), ['Zoë']],
  ['a backup with a spoiled plan', backup([null, plan('Alex')]), ['Alex']],
  ['a backup with spoiled plans only', backup([null, plan('')]), null],
  ['an empty backup', backup([]), null],
  ['a backup without plans', backup(undefined), null],
  ['a backup of a later kind', backup([plan('Zoë')], { backupVersion: 2 }), null],
  ['a plan without a version', plan('Zoë', null), null],
  ['a list', [plan('Zoë')], null],
  ['nothing', null, null],
])('%s', (_, content, names) => {
  const found = readPlanFile(JSON.stringify(content));
  expect(found.ok ? found.plans.map((opened) => opened.plan.name) : null).toEqual(names);
});

test('names the plans of a backup that are left out', () => {
  const spoiled = { ...plan('Alex'), household: null };
  const found = readPlanFile(JSON.stringify(backup([plan('Zoë'), spoiled, plan(''), null])));
  expect(found.refusedPlans.map(({ name, faults }) => [name, faults.length])).toEqual([
    ['Alex', 1],
    ['Plan 3', 1],
    ['Plan 4', 0],
  ]);
});

test('reads texts of 10,000,000 characters and no longer ones', () => {
  const text = JSON.stringify(plan('Zoë')).padEnd(10_000_000);
  expect(readPlanFile(text).ok).toBe(true);
  expect(readPlanFile(`${text} `).ok).toBe(false);
});

test('refuses what is no JSON, and what cannot be read at all', async () => {
  expect(readPlanFile('{"plan":').ok).toBe(false);
  const folder = Object.assign(new File([], 'Plans'), { text: () => Promise.reject(new Error()) });
  expect((await readDroppedFile(folder)).ok).toBe(false);
});

test('tells that a file is too large without reading it', async () => {
  const film = new File([new Uint8Array(30_000_001)], 'film.json');
  const text = vi.spyOn(film, 'text');
  expect(await readDroppedFile(film)).toMatchObject({ sentence: expect.stringMatching(/larger/) });
  expect(text).not.toHaveBeenCalled();
});
