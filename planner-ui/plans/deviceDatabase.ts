import { isPlainRecord, stringField } from '#engine/foundation/jsonValues.ts';
import { migratePlanToCurrent, type PlanMigration } from '#engine/migration/migratePlan.ts';
import type { Plan, PlanParse } from '#engine/model/plan.ts';
import {
  type CopyOptions,
  checkPlanForSave,
  convertedFromExample,
  isExamplePlanId,
  type SaveOptions,
} from './planChecks.ts';

// The plans that the window itself keeps: copies of library examples always, and those of the user
// where no client library holds them. A record is a whole plan as it was stored, of any version.

export const PLAN_DB_NAME = 'corvanta.v2';
const DB_VERSION = 1;
const PLANS_STORE = 'plans';

export interface PlanSummary {
  readonly id: string;
  readonly name: string;
  readonly updatedAtIso: string;
  readonly origin: Plan['origin'];
}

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
    if (!request.result.objectStoreNames.contains(PLANS_STORE)) {
      request.result.createObjectStore(PLANS_STORE, { keyPath: 'id' });
    }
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

function answerOf<Answer>(request: IDBRequest<Answer>): Promise<Answer> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

async function readPlans<Answer>(
  read: (plans: IDBObjectStore) => IDBRequest<Answer>,
): Promise<Answer> {
  return answerOf(read((await db()).transaction(PLANS_STORE).objectStore(PLANS_STORE)));
}

/** Done when all of it is stored, or nothing. */
async function changePlans(change: (plans: IDBObjectStore) => void): Promise<void> {
  const transaction = (await db()).transaction(PLANS_STORE, 'readwrite');
  const isStored = new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error);
  });
  change(transaction.objectStore(PLANS_STORE));
  // Left to itself, it would wait for a turn that the page of a closing window does not get.
  transaction.commit();
  return isStored;
}

export function getPlanRecord(id: string): Promise<unknown> {
  return readPlans((plans) => plans.get(id));
}

export function putPlanRecord(plan: Plan): Promise<void> {
  return changePlans((plans) => plans.put(plan));
}

export function deletePlan(id: string): Promise<void> {
  return changePlans((plans) => plans.delete(id));
}

export async function listUserPlanSummaries(): Promise<readonly PlanSummary[]> {
  return (await allSummaries()).filter(({ origin }) => origin === 'user');
}

export async function listExampleSummaries(): Promise<readonly PlanSummary[]> {
  return (await allSummaries()).filter(({ origin }) => origin === 'example');
}

async function allSummaries(): Promise<readonly PlanSummary[]> {
  const records: readonly unknown[] = await readPlans((plans) => plans.getAll());
  return newestFirst(records.map(summaryOf).filter(({ id }) => id !== ''));
}

function summaryOf(record: unknown): PlanSummary {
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

/** Puts the user's plan in the place of the example's copy, so that never both are there, or none. */
export async function convertExampleToUserPlan(
  example: Plan,
  options?: CopyOptions,
): Promise<PlanParse> {
  const conversion = convertedFromExample(example, options);
  if (conversion.ok) {
    await changePlans((plans) => {
      plans.delete(example.id);
      plans.put(conversion.plan);
    });
  }
  return conversion;
}
