/*
 * Tests how the plan store combines the window's database with the copies behind `desktop`. Both
 * start empty in each test, and a test then empties, blocks or closes one of them to see what the
 * other still provides. Saving needs only one of the two places, and reading prefers the newer
 * version.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { db, putPlanRecord } from './deviceDatabase.ts';
import { devicePlanStore } from './devicePlanStore.ts';
import { bringBack, compareWithCopies } from './lostPlans.ts';
import { emptyDeviceDatabase } from './testing/emptyDeviceDatabase.ts';
import { MemoryPlanCopies } from './testing/memoryPlanCopies.ts';

const ann = { ...createEmptyPlan({ name: 'Ann' }), updatedAtIso: '2026-01-01T00:00:00.000Z' };
/**
 * Has the same id as `ann`. The times are compared as text, which works because both have the same
 * ISO format.
 */
const later = { ...ann, name: 'Anna', updatedAtIso: '2026-01-02T00:00:00.000Z' };
let copies: MemoryPlanCopies;

beforeEach(async () => {
  await emptyDeviceDatabase();
  copies = new MemoryPlanCopies();
  vi.stubGlobal('desktop', { planCopies: copies });
});
afterEach(() => vi.unstubAllGlobals());

const compared = async () => compareWithCopies(await devicePlanStore.listPlans());
const namesOf = (plans: readonly { readonly name: string }[]) => plans.map(({ name }) => name);

test('brings back what the window’s storage has lost, with its draft', async () => {
  await devicePlanStore.savePlan(ann);
  await devicePlanStore.saveDraft(later);
  expect((await compared()).lost).toEqual([]);
  await emptyDeviceDatabase();
  const { lost } = await compared();
  expect(namesOf(lost)).toEqual(['Anna']);
  await bringBack(lost);
  // Without copies, what is read next can only come from the window's storage.
  copies.kept.clear();
  expect(namesOf(await devicePlanStore.listPlans())).toEqual(['Anna']);
  // The list says "Anna" because a draft also replaces the summary, while the valid plan stays
  // "Ann".
  expect(await devicePlanStore.loadPlan(ann.id)).toEqual(ann);
  expect(await devicePlanStore.loadDraft(ann.id)).toEqual(later);
});

test('copies the plans of a device that had no copies, and loses nobody’s that was deleted', async () => {
  // Writes to the database alone, so no copy exists yet.
  await putPlanRecord(ann);
  await compared();
  // Polls because the copy may arrive after the comparison has resolved.
  await expect.poll(() => copies.kept.get(ann.id)?.plan).toEqual(ann);
  await devicePlanStore.deletePlan(ann.id);
  expect(await compared()).toEqual({ newer: [], lost: [] });
});

test('a plan is stored while one of the two places takes it, and the newer version is read', async () => {
  await devicePlanStore.savePlan(ann);
  // Taken before the spy replaces it, or the mock would call itself without end.
  const { transaction } = IDBDatabase.prototype;
  const fullDisk = vi.spyOn(IDBDatabase.prototype, 'transaction').mockImplementation(function (
    this: IDBDatabase,
    ...[stores, mode]: Parameters<IDBDatabase['transaction']>
  ) {
    if (mode === 'readwrite') throw new DOMException('No room', 'QuotaExceededError');
    return transaction.call(this, stores, mode);
  });
  await devicePlanStore.savePlan(later);
  expect(await devicePlanStore.loadPlan(ann.id)).toEqual(later);
  expect(namesOf((await compared()).newer)).toEqual(['Anna']);
  // Now both places refuse, so `Promise.any` has nothing left to resolve with.
  copies.keepPlan = () => Promise.reject(new Error('No room'));
  await expect(devicePlanStore.savePlan(later)).rejects.toThrow();
  fullDisk.mockRestore();
});

test('lists and reads the copies while the window’s storage cannot be opened', async () => {
  await devicePlanStore.savePlan(ann);
  // Transactions on a closed connection throw, which makes the store turn to the copies.
  (await db()).close();
  expect(namesOf(await devicePlanStore.listPlans())).toEqual(['Ann']);
  expect(await devicePlanStore.loadPlan(ann.id)).toEqual(ann);
  copies.kept.clear();
  // With no copies either, the first error is thrown again, since an empty list would look like a
  // device without plans.
  await expect(devicePlanStore.listPlans()).rejects.toThrow();
});
