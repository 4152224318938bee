import { isPlainRecord, stringField } from '#engine/foundation/jsonValues.ts';
import type { Plan } from '#engine/model/plan.ts';
import type { KeptRate } from '#window-bridge/library/clientsAndPlansApi.ts';
import type { KeptPlan, PlanSummary } from '#window-bridge/planCopiesApi.ts';
import { forgetBalanceHistory } from '../import/balances/deviceBalanceHistory.ts';
import { isExamplePlanId } from './examplePlanId.ts';
import { answerOf, windowDatabase } from './windowDatabase.ts';

// The database of plans in the window's own storage. It contains the copies of examples that the
// user has opened, and also the user's own plans unless a client library stores them. A record in
// `plans` is a whole plan as it was saved, perhaps by another version of the program.

export const PLAN_DB_NAME = 'corvanta.v2';
const DB_VERSION = 3;
const PLANS_STORE = 'plans';
/** Summaries for the list of plans, which would otherwise have to read megabytes of whole plans. */
const SUMMARIES_STORE = 'summaries';
/**
 * The last edited version of each plan, if that version is not valid. `plans` still contains the
 * last valid one.
 */
const DRAFTS_STORE = 'drafts';
/** The success rate that was last calculated for each plan. */
const RATES_STORE = 'rates';
const STORES = [PLANS_STORE, SUMMARIES_STORE, DRAFTS_STORE, RATES_STORE] as const;

export type { PlanSummary };

export const db = windowDatabase(PLAN_DB_NAME, DB_VERSION, (database, transaction) => {
  const hadSummaries = database.objectStoreNames.contains(SUMMARIES_STORE);
  for (const name of STORES) {
    if (!database.objectStoreNames.contains(name)) {
      database.createObjectStore(name, { keyPath: 'id' });
    }
  }
  if (transaction && !hadSummaries) summarizeAll(storesOf(transaction));
});

/** Adds summaries to a database from before they existed. */
function summarizeAll({ plans, summaries }: Stores): void {
  const reading = plans.getAll();
  reading.onsuccess = () => {
    for (const plan of reading.result) summaries.put(summaryOf(plan));
  };
}

type Stores = Readonly<Record<(typeof STORES)[number], IDBObjectStore>>;

function storesOf(transaction: IDBTransaction): Stores {
  return {
    plans: transaction.objectStore(PLANS_STORE),
    summaries: transaction.objectStore(SUMMARIES_STORE),
    drafts: transaction.objectStore(DRAFTS_STORE),
    rates: transaction.objectStore(RATES_STORE),
  };
}

async function read<Answer>(request: (stores: Stores) => IDBRequest<Answer>): Promise<Answer> {
  return answerOf(request(storesOf((await db()).transaction(STORES))));
}

/**
 * Changes the stores in one transaction. Resolves when everything is on the disk, and rejects if
 * nothing was changed.
 */
async function change(edit: (stores: Stores) => void): Promise<void> {
  const transaction = (await db()).transaction(STORES, 'readwrite', { durability: 'strict' });
  const isStored = new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error);
  });
  edit(storesOf(transaction));
  // Without this call, the transaction would end only after the page has run again, which it does
  // not in a closing window.
  transaction.commit();
  return isStored;
}

export function getPlanRecord(id: string): Promise<unknown> {
  return read(({ plans }) => plans.get(id));
}

export async function getKeptPlan(id: string): Promise<KeptPlan | null> {
  const { plans, summaries, drafts } = storesOf((await db()).transaction(STORES));
  const requests = [summaries.get(id), plans.get(id), drafts.get(id)];
  const [summary, plan, draft = null] = await Promise.all(requests.map(answerOf));
  return summary ? { summary, plan, draft } : null;
}

/** Stores a valid version of a plan, and deletes its draft. */
export function putPlanRecord(plan: Plan): Promise<void> {
  return change((stores) => putInto(stores, { summary: summaryOf(plan), plan, draft: null }));
}

/**
 * Stores a draft beside its plan. The summary comes from the draft, because people look for the
 * name that they typed last.
 */
export function putDraftRecord(draft: Plan): Promise<void> {
  return change(({ drafts, summaries }) => {
    drafts.put(draft);
    summaries.put(summaryOf(draft));
  });
}

export function putKeptPlan(kept: KeptPlan): Promise<void> {
  return change((stores) => putInto(stores, kept));
}

function putInto({ plans, drafts, summaries }: Stores, { summary, plan, draft }: KeptPlan): void {
  plans.put(plan);
  summaries.put(summary);
  if (draft) drafts.put(draft);
  else drafts.delete(summary.id);
}

export function getRate(id: string): Promise<KeptRate | undefined> {
  return read(({ rates }) => rates.get(id));
}

/** Does not wait for the disk, because a lost rate can be computed again. */
export async function putRate(id: string, rate: KeptRate): Promise<void> {
  const { summaries, rates } = storesOf((await db()).transaction(STORES, 'readwrite'));
  const isStillThere = (await answerOf(summaries.getKey(id))) !== undefined;
  if (isStillThere) await answerOf(rates.put({ ...rate, id }));
}

export async function deletePlan(id: string): Promise<void> {
  await forgetBalanceHistory(id);
  await change((stores) => deleteFrom(stores, id));
}

function deleteFrom(stores: Stores, id: string): void {
  for (const name of STORES) stores[name].delete(id);
}

/**
 * Replaces a plan by another one in one transaction, so that there are never both or neither of
 * them.
 */
export async function replacePlanRecord(id: string, plan: Plan): Promise<void> {
  await forgetBalanceHistory(id);
  await change((stores) => {
    deleteFrom(stores, id);
    putInto(stores, { summary: summaryOf(plan), plan, draft: null });
  });
}

export async function listUserPlanSummaries(): Promise<readonly PlanSummary[]> {
  return (await allSummaries()).filter(({ origin }) => origin === 'user');
}

export async function listExampleSummaries(): Promise<readonly PlanSummary[]> {
  return (await allSummaries()).filter(({ origin }) => origin === 'example');
}

async function allSummaries(): Promise<readonly PlanSummary[]> {
  const summaries: readonly PlanSummary[] = await read(({ summaries }) => summaries.getAll());
  return newestFirst(summaries.filter(({ id }) => id !== ''));
}

export function summaryOf(record: unknown): PlanSummary {
  const plan = isPlainRecord(record) ? record : {};
  const id = stringField(plan, 'id');
  return {
    id,
    name: stringField(plan, 'name') || '(unnamed)',
    updatedAtIso: stringField(plan, 'updatedAtIso'),
    origin: plan['origin'] === 'example' || isExamplePlanId(id) ? 'example' : 'user',
  };
}

export function newestFirst(summaries: readonly PlanSummary[]): readonly PlanSummary[] {
  return summaries.toSorted((a, b) =>
    a.updatedAtIso === b.updatedAtIso ? 0 : a.updatedAtIso < b.updatedAtIso ? 1 : -1,
  );
}
