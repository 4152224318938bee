import { expect, test } from 'vitest';
import { PLAN_HISTORY_RETENTION } from '#archive-parser/records/recordLimits.ts';
import { testLibrary } from '../testing/testLibrary.ts';

const refusal = (reason: string) => ({ ok: false, reason });
const plan = (name: string, id = 'plan') => JSON.stringify({ id, name, schemaVersion: 7 });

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
  library.savePlanDraft('plan', plan(''));
  library.restorePlanVersion('plan', versionOf('C'));
  expect(library.loadPlan('plan')).toEqual({ ok: true, value: plan('C') });
  expect(library.loadPlanDraft('plan')).toEqual({ ok: true, value: null });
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
  // The text knows its own name.
  expect(library.restorePlanVersion('plan', renamed)).toMatchObject({ value: { name: 'B' } });
});

test('the oldest versions make room', () => {
  const names = Array.from({ length: PLAN_HISTORY_RETENTION + 3 }, (_, index) => `${index}`);
  const { versions } = savedPlan(...names);
  expect(versions()).toEqual(names.slice(2, -1).reverse());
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
