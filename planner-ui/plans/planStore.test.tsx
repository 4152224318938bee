import { beforeEach, expect, test } from 'vitest';
import { createEmptyPlan, type Plan } from '#engine/model/plan.ts';
import { exampleOf } from '../examples/testing/exampleOf.ts';
import { deletePlan, listExampleSummaries, putPlanRecord } from './deviceDatabase.ts';
import { devicePlanStore } from './devicePlanStore.ts';
import { convertExampleToUserPlan } from './exampleConversion.ts';
import { listPlansVia } from './listPlansVia.ts';
import { asOfIssues } from './planChecks.ts';
import {
  duplicatePlanVia,
  loadPlan,
  loadPlanVia,
  type PlanStore,
  savePlan,
  savePlanVia,
} from './planStore.ts';
import { emptyDeviceDatabase } from './testing/emptyDeviceDatabase.ts';

const couple = () => exampleOf('example-couple');
const example = (): Plan => ({
  ...couple(),
  id: 'example:example-couple',
  origin: 'example',
  exampleSourceId: 'example-couple',
});

beforeEach(emptyDeviceDatabase);

test('lists the user’s plans, the newest first, whatever their records lack', async () => {
  const ann = createEmptyPlan({ name: 'Ann' });
  const store = (record: object) => putPlanRecord(record as Plan);
  await store({ ...ann, id: 'old', updatedAtIso: '2025-01-01T00:00:00.000Z' });
  await store({ id: 'bare' });
  await savePlan(ann, new Date('2026-01-01'));
  await store(example());
  expect((await listPlansVia(devicePlanStore)).map(({ id, name }) => [id, name])).toEqual([
    [ann.id, 'Ann'],
    ['old', 'Ann'],
    ['bare', '(unnamed)'],
  ]);
  expect(await listExampleSummaries()).toHaveLength(1);
});

test('keeps copies of examples on the device, whatever store holds the plans', async () => {
  const refuse = () => Promise.reject(new Error('Not here'));
  const library: PlanStore = {
    listPlans: refuse,
    loadPlan: refuse,
    savePlan: refuse,
    deletePlan: refuse,
    loadDraft: refuse,
    saveDraft: refuse,
  };
  expect(await savePlanVia(library, example())).toMatchObject({ ok: true });
  expect(await loadPlanVia(library, example().id)).toMatchObject({ ok: true });
  await expect(savePlanVia(library, couple())).rejects.toThrow('Not here');
});

test('stores no plan that is not valid', async () => {
  const plan = { ...couple(), id: 'x', accounts: [{}] } as unknown as Plan;
  expect(await savePlan(plan)).toMatchObject({ ok: false });
  expect(await loadPlan('x')).toEqual({ ok: false, reason: 'not_object' });
  expect(await duplicatePlanVia(devicePlanStore, 'x')).toEqual({
    ok: false,
    issues: ['Could not load source plan (not_object).'],
  });
});

test('duplicates a plan as one of the user’s own', async () => {
  const copy = await duplicatePlanVia(devicePlanStore, 'ignored', { source: example() });
  if (!copy.ok) throw new Error(copy.issues.join());
  expect(copy.plan).toMatchObject({
    name: `Copy of ${couple().name}`,
    origin: 'user',
    exampleSourceId: 'example-couple',
  });
  expect(await loadPlan(copy.plan.id)).toMatchObject({ ok: true, plan: copy.plan });
});

test('puts a plan of the user’s in the place of an example, or leaves all as it was', async () => {
  await savePlan(example());
  const broken = { ...example(), name: 7 } as unknown as Plan;
  expect(await convertExampleToUserPlan(broken)).toMatchObject({ ok: false });
  expect(await listExampleSummaries()).toHaveLength(1);

  const { exampleSourceId: _, ...unnamed } = example();
  const conversion = await convertExampleToUserPlan(unnamed);
  expect(conversion).toMatchObject({ plan: { exampleSourceId: 'example-couple', origin: 'user' } });
  expect(await listExampleSummaries()).toEqual([]);
  const [own] = await listPlansVia(devicePlanStore);
  await deletePlan(own?.id ?? '');
  expect(await listPlansVia(devicePlanStore)).toEqual([]);
});

test('says what to do about a lump sum that would have been taken before the plan starts', () => {
  const plan = couple();
  const pension = {
    ...plan.accounts.find(({ type }) => type === 'pension'),
    type: 'pension',
    lumpSumOffer: { amount: 100, electionYear: 2026 },
    lumpSumElection: { rolloverAccountId: 'gone' },
  } as Plan['accounts'][number];
  expect(asOfIssues({ ...plan, accounts: [pension] }, 2026)).toEqual([]);
  expect(asOfIssues({ ...plan, accounts: [pension] }, 2027)).toEqual([
    "accounts.0.lumpSumOffer.electionYear: The lump-sum election is dated 2026, before this plan starts in 2027. If you took the lump sum, remove the pension and add the rollover to the receiving account's balance. If you did not, clear the election (the pension then pays) or move it to 2027 or later.",
  ]);
});
