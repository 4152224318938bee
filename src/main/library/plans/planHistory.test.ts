import { expect, test } from 'vitest';
import { PLAN_HISTORY_RETENTION } from '#archive-parser/records/recordLimits.ts';
import { samplePlan } from '#engine/model/testing/samplePlan.ts';
import { testLibrary } from '../testing/testLibrary.ts';

const refusal = (reason: string) => ({ ok: false, reason });
const plan = (name: string, id = 'plan') => JSON.stringify({ ...samplePlan(), id, name });

function savedPlan(...names: string[]) {
  const library = testLibrary();
  library.restoreClient({ id: 'miller', name: 'Miller' });
  for (const name of names) library.savePlan({ json: plan(name), clientId: 'miller' });
  const versions = () => library.listPlanVersions('plan').map(({ name }) => name);
  const versionOf = (name: string) =>
    library.listPlanVersions('plan').find((version) => version.name === name)?.id ?? '';
  return { library, versions, versionOf };
}

test('an earlier text comes back, and the one that it replaces can come back as well', () => {
  const { library, versions, versionOf } = savedPlan('A', 'B', 'C');
  expect(versions()).toEqual(['B', 'A']);
  expect(library.restorePlanVersion('plan', versionOf('A'))).toMatchObject({
    ok: true,
    value: { id: 'plan', clientId: 'miller', name: 'A' },
  });
  expect(library.loadPlan('plan')).toEqual({ ok: true, value: plan('A') });
  expect(versions()).toEqual(['C', 'B', 'A']);
});

test.each<[string, (of: ReturnType<typeof savedPlan>) => unknown]>([
  [
    'an earlier text',
    ({ library, versionOf }) => library.restorePlanVersion('plan', versionOf('A')),
  ],
  ['a backup', ({ library }) => library.savePlan({ json: plan('A') })],
])('%s takes the place of a text with issues, which can come back with them', (_what, restore) => {
  const saved = savedPlan('A', 'B');
  const { library, versions, versionOf } = saved;
  const unfinished = JSON.stringify({ ...JSON.parse(plan('Unfinished')), household: null });
  library.savePlanDraft('plan', unfinished);
  restore(saved);
  expect(library.loadPlan('plan')).toEqual({ ok: true, value: plan('A') });
  expect(library.loadPlanDraft('plan')).toEqual({ ok: true, value: null });
  expect(versions()).toEqual(['Unfinished', 'B', 'A']);

  expect(library.restorePlanVersion('plan', versionOf('Unfinished'))).toMatchObject({
    value: { name: 'Unfinished' },
  });
  expect(library.loadPlanDraft('plan')).toEqual({ ok: true, value: unfinished });
  expect(library.loadPlan('plan')).toEqual({ ok: true, value: plan('A') });
  expect(versions()).toHaveLength(4);
});

test('a text that this program cannot open does not take the place of one that it can', () => {
  const { library, versionOf } = savedPlan('A');
  const json = JSON.stringify({ ...JSON.parse(plan('Of the future')), schemaVersion: 99 });
  library.importPlanHistory('plan', [{ json, savedAtIso: '2025-01' }]);
  expect(library.restorePlanVersion('plan', versionOf('Of the future'))).toEqual(
    refusal('corrupted'),
  );
  expect(library.loadPlan('plan')).toEqual({ ok: true, value: plan('A') });
});

test('only versions of the plan itself come back, and only whole ones', () => {
  const { library, versionOf } = savedPlan('A', 'B', 'C');
  library.savePlan({ json: plan('Other', 'other'), clientId: 'miller' });
  expect(library.restorePlanVersion('other', versionOf('A'))).toEqual(refusal('not_found'));
  expect(library.restorePlanVersion('gone', versionOf('A'))).toEqual(refusal('not_found'));
  const [damaged, renamed] = [versionOf('A'), versionOf('B')];
  const damage = (column: string, id: string) =>
    library.stmt(`UPDATE plan_history SET ${column} = x'00' WHERE id = ?`).run(id);
  damage('doc', damaged);
  damage('meta', renamed);
  expect(library.restorePlanVersion('plan', damaged)).toEqual(refusal('corrupted'));
  expect(library.listPlanVersions('plan')).toMatchObject([
    { id: renamed, name: 'Unreadable version', corrupted: true },
    { id: damaged, name: 'A' },
  ]);
  // The name is read from the plan's text, which is undamaged.
  expect(library.restorePlanVersion('plan', renamed)).toMatchObject({ value: { name: 'B' } });
});

test('the oldest versions make room', () => {
  const names = Array.from({ length: PLAN_HISTORY_RETENTION + 3 }, (_, index) => `${index}`);
  const { versions } = savedPlan(...names);
  expect(versions()).toEqual(names.slice(2, -1).reverse());
});

/**
 * A library whose clock the test sets. `save` sets the date and saves the plan once under each
 * name.
 */
function savedUnderClock() {
  let today = '2026-01-01';
  const library = testLibrary({ now: () => new Date(`${today}T12:00:00Z`) });
  library.restoreClient({ id: 'miller', name: 'Miller' });
  const versions = () => library.listPlanVersions('plan').map(({ name }) => name);
  const save = (date: string, ...names: string[]) => {
    today = date;
    for (const name of names) library.savePlan({ json: plan(name), clientId: 'miller' });
  };
  return { library, versions, save };
}

const numbered = (count: number, from = 0) =>
  Array.from({ length: count }, (_, index) => `${from + index}`);

test.each([
  ['was ahead', '2031-01-01', '2026-01-01'],
  ['is set back', '2026-01-01', '2020-01-01'],
])('what was saved last stays, also when the clock %s', (_what, before, after) => {
  const { versions, save } = savedUnderClock();
  save(before, ...numbered(PLAN_HISTORY_RETENTION + 2));
  for (let next = PLAN_HISTORY_RETENTION + 2; next < 2 * PLAN_HISTORY_RETENTION; next += 1) {
    save(after, `${next}`);
    expect(new Set(versions())).toEqual(
      new Set(numbered(PLAN_HISTORY_RETENTION, next - PLAN_HISTORY_RETENTION)),
    );
  }
});

test('an older text than all versions stays when it has just become one', () => {
  const { versions, save } = savedUnderClock();
  save('2026-01-01', ...numbered(PLAN_HISTORY_RETENTION + 1));
  save('2020-01-01', 'Under a wrong clock');
  save('2026-01-02', 'Afterwards');
  expect(versions()).toContain('Under a wrong clock');
});

test('versions of a backup only take places that are free, the newest first', () => {
  const { library, versions, save } = savedUnderClock();
  const own = numbered(PLAN_HISTORY_RETENTION - 2);
  save('2026-01-01', ...own, 'Now');
  const entries = ['2099-01', '2098-01', '2097-01'].map((savedAtIso) => ({
    savedAtIso,
    json: plan(savedAtIso),
  }));
  expect(library.importPlanHistory('plan', entries)).toEqual({ ok: true, value: 2 });
  expect(versions()).toEqual(['2099-01', '2098-01', ...own.toReversed()]);
  expect(library.importPlanHistory('plan', entries)).toEqual({ ok: true, value: 0 });
  // The imported versions do not push out versions that are saved later.
  const next = numbered(PLAN_HISTORY_RETENTION + 1, 100);
  save('2026-01-02', ...next);
  expect(versions()).toEqual(next.slice(0, -1).toReversed());
});

test('versions of a backup are added once, in their order, and only those of the plan', () => {
  const { library, versions } = savedPlan('A', 'B');
  const at = (savedAtIso: string, json: string) => ({ savedAtIso, json });
  const entries = [
    ...library.exportPlanHistory('plan'),
    at('2025-02', plan('Y')),
    at('2025-02', plan('Z')),
    at('2025-02', plan('Z')),
    at('2025-01', plan('X', '')),
    at('2025-03', plan('Of another plan', 'other')),
    at('2025-03', 'no JSON'),
  ];
  expect(library.importPlanHistory('plan', entries)).toEqual({ ok: true, value: 3 });
  expect(versions()).toEqual(['A', 'Z', 'Y', 'X']);
  expect(library.importPlanHistory('plan', entries)).toEqual({ ok: true, value: 0 });
  expect(library.importPlanHistory('gone', entries)).toEqual(refusal('not_found'));
});
