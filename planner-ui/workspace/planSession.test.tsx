import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createEmptyPlan, type Plan } from '#engine/model/plan.ts';
import { exampleStorageId } from '../examples/demoRecords.ts';
import { keepRate, keptRate } from '../headline/keptRate.ts';
import { MemoryPlanStore } from '../plans/testing/memoryPlanStore.ts';
import { AUTOSAVE_MS, PLAN_LOAD_STORAGE_UNAVAILABLE, PlanSession } from './planSession.ts';

/** A store whose saving ends only when `savingEnds` resolves. */
class TestStore extends MemoryPlanStore {
  savingEnds: Promise<void> = Promise.resolve();
  override savePlan = vi.fn(async (plan: Plan) => {
    this.plans.set(plan.id, plan);
    this.drafts.delete(plan.id);
    await this.savingEnds;
  });
}

const ann = createEmptyPlan({ name: 'Ann' });
let store: TestStore;
let session: PlanSession;

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  vi.setSystemTime(new Date(2026, 5, 1));
  store = new TestStore();
  store.plans.set(ann.id, ann);
  session = new PlanSession();
  await session.open(ann.id, store);
});

afterEach(() => vi.useRealTimers());

const rename = (name: string) =>
  session.update((plan) => {
    plan.name = name;
  });
const breakPlan = () =>
  session.update((plan) => {
    plan.household.filingStatus = 'marriedFilingJointly';
  });
const EMPTY = { balance: 0, annualContribution: 0 };
const storedName = () => store.savePlan.mock.lastCall?.[0].name;
const shown = () => [session.getState().saveState, session.getState().plan?.name];

test('stores the last of several edits, once', async () => {
  expect(shown()).toEqual(['saved', 'Ann']);
  rename('Anna');
  rename('Annabel');
  expect(shown()).toEqual(['dirty', 'Annabel']);
  await vi.advanceTimersByTimeAsync(AUTOSAVE_MS);
  expect(shown()).toEqual(['saved', 'Annabel']);
  expect(store.savePlan).toHaveBeenCalledOnce();
  expect(storedName()).toBe('Annabel');
});

test('brings along the success rate that was kept', async () => {
  const found = { rate: 0.8, pathCount: 1_000, startYear: 2026 };
  keepRate(session.getState().plan as Plan, found, store);
  const again = new PlanSession();
  await again.open(ann.id, store);
  expect(keptRate(again.getState().soundPlan as Plan, 2026)).toEqual(found);
});

test('does not wait for somebody who types on and on', async () => {
  for (let letter = 0; letter < 10; letter += 1) {
    rename('a'.repeat(letter + 1));
    await vi.advanceTimersByTimeAsync(100);
  }
  expect(store.savePlan).toHaveBeenCalled();
});

test('keeps an edit that is not valid in sight, and stores the plan before it', async () => {
  const writing = Promise.withResolvers<void>();
  store.savingEnds = writing.promise;
  rename('Anna');
  breakPlan();
  await vi.advanceTimersByTimeAsync(AUTOSAVE_MS);
  expect(storedName()).toBe('Anna');
  writing.resolve();
  await vi.advanceTimersByTimeAsync(0);
  // The plan on screen is not the one that is stored now.
  expect(session.getState()).toMatchObject({
    saveState: 'invalid',
    issues: [expect.stringMatching(/^household.filingStatus: /)],
    plan: { household: { filingStatus: 'marriedFilingJointly' } },
    soundPlan: { household: { filingStatus: 'single' } },
  });
});

test('keeps an edit that is not valid as a draft, and opens the plan with it and its issues', async () => {
  breakPlan();
  rename('Ann and Bob');
  session.close();
  const later = new PlanSession();
  await later.open(ann.id, store);
  expect(store.plans.get(ann.id)).toEqual(ann);
  expect(later.getState()).toMatchObject({
    saveState: 'invalid',
    issues: [expect.stringMatching(/^household.filingStatus: /)],
    plan: { name: 'Ann and Bob', household: { filingStatus: 'marriedFilingJointly' } },
    soundPlan: { name: 'Ann' },
  });
  // Opening the plan leaves the draft as it is, and fixing the issue deletes it.
  const draft = store.drafts.get(ann.id);
  await vi.advanceTimersByTimeAsync(AUTOSAVE_MS);
  expect(store.drafts.get(ann.id)).toBe(draft);
  later.update((plan) => {
    plan.household.filingStatus = 'single';
  });
  await vi.advanceTimersByTimeAsync(AUTOSAVE_MS);
  expect([storedName(), store.drafts.size]).toEqual(['Ann and Bob', 0]);
});

test('keeps what the store refuses for whoever opens the plan again', async () => {
  store.savePlan.mockRejectedValue(new Error('Disk full'));
  store.saveDraft = () => Promise.reject(new Error('Disk full'));
  rename('Anna');
  breakPlan();
  session.close();
  const later = new PlanSession();
  await later.open(ann.id, store);
  expect(later.getState()).toMatchObject({
    saveState: 'invalid',
    soundPlan: { name: 'Anna' },
    plan: { name: 'Anna', household: { filingStatus: 'marriedFilingJointly' } },
  });
  const closing = new Event('beforeunload', { cancelable: true });
  dispatchEvent(closing);
  expect(closing.defaultPrevented).toBe(true);
  // The disk has room again.
  store.savePlan.mockReset();
  store.saveDraft = async () => {};
  await vi.advanceTimersByTimeAsync(AUTOSAVE_MS);
  expect(storedName()).toBe('Anna');
  expect(dispatchEvent(new Event('beforeunload', { cancelable: true }))).toBe(true);
});

test('stores nothing that was planned for a year before the first', async () => {
  const own = { ownerPersonId: ann.household.people[0]?.id ?? '', annualReturnPct: null };
  session.update(({ accounts }) => {
    accounts.push(
      { ...own, id: 'ira', name: 'IRA', type: 'traditional', kind: 'ira', ...EMPTY },
      {
        ...own,
        id: 'pension',
        name: 'Pension',
        type: 'pension',
        startAge: 65,
        monthlyAmount: 1000,
        colaPct: 0,
        survivorPct: 0,
        lumpSumOffer: { amount: 100_000, electionYear: 2026 },
        lumpSumElection: { rolloverAccountId: 'ira' },
      },
    );
  });
  expect(session.getState()).toMatchObject({ saveState: 'dirty', issues: [] });
  vi.setSystemTime(new Date(2027, 0, 1));
  session.checkStartYear();
  expect(session.getState().saveState).toBe('invalid');
  await vi.advanceTimersByTimeAsync(AUTOSAVE_MS);
  expect(store.savePlan).not.toHaveBeenCalled();
});

test('tries again to store what could not be, before anybody leaves', async () => {
  store.savePlan.mockRejectedValue(new Error('Disk full'));
  rename('Anna');
  await vi.advanceTimersByTimeAsync(AUTOSAVE_MS);
  // Opening another plan tries to store the edit again, but does not wait until that succeeds.
  await session.open('gone', store);
  expect(store.savePlan).toHaveBeenCalledTimes(2);
  await session.open(ann.id, store);
  rename('Annabel');
  await vi.advanceTimersByTimeAsync(AUTOSAVE_MS);
  expect(shown()).toEqual(['error', 'Annabel']);
  store.savePlan.mockReset();
  session.close();
  expect(storedName()).toBe('Annabel');
});

test('says that a store failed, and tries again with the next edit', async () => {
  store.savePlan.mockRejectedValueOnce(new Error('Disk full'));
  rename('Anna');
  await vi.advanceTimersByTimeAsync(AUTOSAVE_MS);
  expect(shown()).toEqual(['error', 'Anna']);
  rename('Annabel');
  await vi.advanceTimersByTimeAsync(AUTOSAVE_MS);
  expect(shown()).toEqual(['saved', 'Annabel']);
});

test('stores what waits before another plan is read, also an edit made while it is', async () => {
  const bob = createEmptyPlan({ name: 'Bob' });
  store.plans.set(bob.id, bob);
  rename('Anna');
  const opening = session.open(bob.id, store);
  expect(storedName()).toBe('Anna');
  rename('Annabel');
  await opening;
  expect(storedName()).toBe('Annabel');
  await expect.poll(() => shown()).toEqual(['saved', 'Bob']);
});

test('takes no edits while it may not, and drops those that it is told to', async () => {
  rename('Anna');
  session.discardPendingSave();
  rename('Annabel');
  session.setReadOnly(true);
  rename('Else');
  await vi.advanceTimersByTimeAsync(AUTOSAVE_MS);
  expect(store.savePlan).not.toHaveBeenCalled();
  expect(session.getState().plan?.name).toBe('Annabel');
});

test('opens an example that this device does not hold yet, and says why a plan does not open', async () => {
  await session.open(exampleStorageId('coast-fire'), store);
  expect(session.getState().plan).toMatchObject({ origin: 'example' });
  await session.open('gone', store);
  expect(session.getState().loadError).toEqual({ planId: 'gone', reason: 'not_object' });
  store.loadPlan = () => Promise.reject(new Error('No disk'));
  await session.open(ann.id, store);
  expect(session.getState().loadError?.reason).toBe(PLAN_LOAD_STORAGE_UNAVAILABLE);
});

test('lists repairs until they are dismissed, and writes the plan only with an edit', async () => {
  const ira = { id: 'ira', name: 'IRA', type: 'traditional', kind: 'ira', annualReturnPct: null };
  const accounts = [{ ...ira, ownerPersonId: null, balance: 1, annualContribution: 0 }];
  store.plans.set('old', { ...ann, id: 'old', accounts });
  await session.open('old', store);
  expect(session.getState().repairs?.repairs).toHaveLength(1);
  session.dismissRepairs();
  expect(session.getState().repairs?.repairs).toEqual([]);
  await vi.advanceTimersByTimeAsync(AUTOSAVE_MS);
  expect(store.savePlan).not.toHaveBeenCalled();
});
