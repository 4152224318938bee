import type { CpaMemoRecord } from '#archive-parser/records/taxRecords/cpaMemoBody.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { parseStoredPlan } from '../../library/storedPlan.ts';
import { type Unread, unread } from '../../library/unread.ts';
import { type NamesById, namesById, namesInPlan } from '../actionWords.ts';
import { cpaMemoErrorText } from './memoTexts.ts';
import { readSealedMemo, type SealedMemo } from './sealedMemo.ts';

export interface ReadCpaMemo {
  readonly ok: true;
  readonly memo: CpaMemoRecord;
  readonly sealed: SealedMemo;
  readonly names: NamesById;
  /** Null if the client cannot be found. */
  readonly clientName: string | null;
  /**
   * Whether the checklist of a restored memo is in the library and readable. Null for a memo that
   * was drafted in this library.
   */
  readonly hasChecklist: boolean | null;
}

export async function readCpaMemo(
  library: LibraryApi,
  memoId: string,
): Promise<ReadCpaMemo | Unread> {
  const loaded = await library.loadCpaMemo(memoId);
  if (!loaded.ok) return unread(cpaMemoErrorText(loaded.reason));
  const memo = loaded.value;
  const sealed = readSealedMemo(memo);
  if (!sealed) return unread(cpaMemoErrorText('corrupted'));
  const [names, clients, hasChecklist] = await Promise.all([
    namesOf(library, memo, sealed),
    library.listClients().catch(() => []),
    memo.provenance === 'imported_unverified'
      ? library.loadTaxChecklist(memo.checklistId).then(({ ok }) => ok)
      : null,
  ]);
  const clientName = clients.find(({ id }) => id === memo.clientId)?.name ?? null;
  return { ok: true, memo, sealed, names, clientName, hasChecklist };
}

/**
 * The names in a memo by id. If the memo was sealed without these ids, the names come from the
 * plan, as long as that can be read.
 */
async function namesOf(
  library: LibraryApi,
  { clientId, planId }: CpaMemoRecord,
  { facts }: SealedMemo,
): Promise<NamesById> {
  const sealed = namesById(facts);
  if (sealed.people.size > 0) return sealed;
  // If the client's plan was deleted, another client's plan may have the same id by now.
  const found = await library.getPlanSummary(planId);
  if (!found.ok || found.value.clientId !== clientId) return sealed;
  const plan = await library.loadPlan(planId);
  if (!plan.ok) return sealed;
  try {
    return namesInPlan(parseStoredPlan(plan.value, 'The plan'));
  } catch {
    return sealed;
  }
}
