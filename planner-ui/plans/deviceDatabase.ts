import { isPlainRecord, stringField } from '#engine/foundation/jsonValues.ts';
import { migratePlanToCurrent, type PlanMigration } from '#engine/migration/migratePlan.ts';
import type { Plan, PlanParse } from '#engine/model/plan.ts';
import type { KeptPlan, PlanSummary } from '#window-bridge/planCopiesApi.ts';
import { checkPlanForSave, isExamplePlanId, type SaveOptions } from './planChecks.ts';

// The plans that the window itself keeps: copies of library examples always, and those of the user
// where no client library holds them. A record is a whole plan as it was stored, of any version.

export const PLAN_DB_NAME = 'corvanta.v2';
const DB_VERSION = 2;
const PLANS_STORE = 'plans';
/** A list that read whole plans would wait for megabytes. */
const SUMMARIES_STORE = 'summaries';
/** What was made of a plan and is not valid, beside the last plan that was. */
const DRAFTS_STORE = 'drafts';
const STORES = [PLANS_STORE, SUMMARIES_STORE, DRAFTS_STORE] as const;

export type { PlanSummary };

let connection: Promise<IDBDatabase> | null = null;

/** The window's one connection. One that failed to open is tried again by the next who asks. */
export function db(): Promise<IDBDatabase> {
  if (connection === null) {
    const opening = openDatabase();
    connection = opening;
    opening.catch(() => {
      if (connection === opening) connection = null;
    });
  }
  return connection;
}

async function openDatabase(): Promise<IDBDatabase> {
  const request = indexedDB.open(PLAN_DB_NAME, DB_VERSION);
  request.onupgradeneeded = () => {
    const { result: database, transaction } = request;
    for (const name of STORES) {
      if (!database.objectStoreNames.contains(name)) {
        database.createObjectStore(name, { keyPath: 'id' });
      }
    }
    if (transaction) summarizeAll(storesOf(transaction));
  };
  const database = await answerOf(request);
  // Else the browser may clear all plans away when the disk runs full.
  navigator.storage.persist();
  const forget = () => {
    connection = null;
  };
  database.onclose = forget;
  // Whoever deletes or upgrades the database would wait for this window for ever.
  database.onversionchange = () => {
    database.close();
    forget();
  };
  return database;
}

/** For plans from before there were summaries. */
function summarizeAll({ plans, summaries }: Stores): void {
  const reading = plans.getAll();
  reading.onsuccess = () => {
    for (const plan of reading.result) summaries.put(summaryOf(plan));
  };
}

function answerOf<Answer>(request: IDBRequest<Answer>): Promise<Answer> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

type Stores = Readonly<Record<(typeof STORES)[number], IDBObjectStore>>;

function storesOf(transaction: IDBTransaction): Stores {
  return {
    plans: transaction.objectStore(PLANS_STORE),
    summaries: transaction.objectStore(SUMMARIES_STORE),
    drafts: transaction.objectStore(DRAFTS_STORE),
  };
}

async function read<Answer>(request: (stores: Stores) => IDBRequest<Answer>): Promise<Answer> {
  return answerOf(request(storesOf((await db()).transaction(STORES))));
}

/** Done when all of it is on the disk, or nothing. */
async function change(edit: (stores: Stores) => void): Promise<void> {
  const transaction = (await db()).transaction(STORES, 'readwrite', { durability: 'strict' });
  const isStored = new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error);
  });
  edit(storesOf(transaction));
  // Left to itself, it would wait for a turn that the page of a closing window does not get.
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

/** A plan that is stored again has no older draft any more. */
export function putPlanRecord(plan: Plan): Promise<void> {
  return change((stores) => putInto(stores, { summary: summaryOf(plan), plan, draft: null }));
}

/** The list goes by the draft: its name is the one that its writer knows. */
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

export function deletePlan(id: string): Promise<void> {
  return change((stores) => deleteFrom(stores, id));
}

function deleteFrom(stores: Stores, id: string): void {
  for (const name of STORES) stores[name].delete(id);
}

/** Puts one plan in the place of another, so that never both are there, or none. */
export function replacePlanRecord(id: string, plan: Plan): Promise<void> {
  return change((stores) => {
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

export async function loadPlan(id: string): Promise<PlanMigration> {
  return migratePlanToCurrent(await getPlanRecord(id));
}

export async function savePlan(plan: Plan, now?: Date, options?: SaveOptions): Promise<PlanParse> {
  const check = checkPlanForSave(plan, now, options);
  if (check.ok) await putPlanRecord(check.plan);
  return check;
}
