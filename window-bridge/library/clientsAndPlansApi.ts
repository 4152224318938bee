import { z } from 'zod';
import type { LibraryClient } from '#archive-parser/records/plans/clientRules.ts';
import type { KeptRate } from '#archive-parser/records/plans/keptRate.ts';
import type { LibraryIntegrityReport } from '#archive-parser/records/plans/libraryIntegrity.ts';
import type {
  PlanHistoryEntry,
  PlanSummary,
  PlanVersionSummary,
} from '#archive-parser/records/plans/planRules.ts';
import { hasControlCharacters } from '#archive-parser/records/recordKinds.ts';
import { MAX_HISTORY_IMPORT_ENTRIES } from '#archive-parser/records/recordLimits.ts';
import type { BalanceHistory } from '#engine/imports/balanceHistory.ts';
import { libraryRead, libraryWrite, optionalText, recordInput } from './libraryMethod.ts';

export type { KeptRate };

const id = z.string();

const tags = z
  .array(z.unknown())
  .transform((list) => list.filter((tag) => typeof tag === 'string'))
  .optional()
  .catch(undefined);
const newClient = z.object({ name: z.string(), notes: optionalText, tags });
const clientPatch = z.object({ name: optionalText, notes: optionalText, tags });
const restoredClient = newClient.extend({
  id: z.string().min(1),
  archived: z.boolean().optional().catch(false),
});

const planSave = z.object({
  /** The plan's text. It is stored under the id that it names, and under `id` only without one. */
  json: z.string(),
  id: id.optional(),
  /** Where a new plan belongs. One that exists stays with its client. */
  clientId: id.optional(),
  /** Saved again with every change, it adds an earlier version only once an hour. */
  isWhileEditing: z.boolean().optional(),
});

const savedVersion = z.object({
  json: z.string(),
  savedAtIso: z
    .string()
    .min(1)
    .max(40)
    .refine((text) => !hasControlCharacters(text)),
});

/** The households of the library, their plans, and the earlier versions of these. */
export const clientAndPlanChannels = {
  /** Archived ones too. */
  listClients: libraryRead('desktop:library:list-clients').gives<readonly LibraryClient[]>(),
  createClient: libraryWrite('desktop:library:create-client', newClient).answers<LibraryClient>(),
  /** What the patch leaves out stays. */
  updateClient: libraryWrite(
    'desktop:library:update-client',
    id,
    clientPatch.catch({}),
  ).answers<LibraryClient>(),
  archiveClient: libraryWrite('desktop:library:archive-client', id).answers<LibraryClient>(),
  unarchiveClient: libraryWrite('desktop:library:unarchive-client', id).answers<LibraryClient>(),
  /** Brings a client of a backup back, under the id that it had. */
  restoreClient: libraryWrite(
    'desktop:library:restore-client',
    restoredClient,
  ).answers<LibraryClient>(),
  /** Removes all archived clients, with everything that is kept of them. */
  clearArchivedClients: libraryWrite('desktop:library:clear-archived-clients').answers<{
    readonly deleted: number;
  }>(),

  /** Of one client, or of all. */
  listPlans: libraryRead('desktop:library:list-plans', optionalText).gives<
    readonly PlanSummary[]
  >(),
  getPlanSummary: libraryRead('desktop:library:get-plan-summary', id).answers<PlanSummary>(),
  /** The plan's text as it was saved, of any version. */
  loadPlan: libraryRead('desktop:library:load-plan', id).answers<string>(),
  scanIntegrity: libraryRead('desktop:library:scan-integrity').gives<LibraryIntegrityReport>(),
  savePlan: libraryWrite('desktop:library:save-plan', planSave).answers<PlanSummary>(),
  deletePlan: libraryWrite('desktop:library:delete-plan', id).answers<null>(),

  /** The plan's text as it was last edited, where that is no valid plan; null where nothing is newer. */
  loadPlanDraft: libraryRead('desktop:library:load-plan-draft', id).answers<string | null>(),
  /** Keeps such a text until the plan is saved or deleted. */
  savePlanDraft: libraryWrite('desktop:library:save-plan-draft', id, z.string()).answers<null>(),

  /** The success rate that was kept last; null where there is none. */
  loadPlanRate: libraryRead('desktop:library:load-plan-rate', id).gives<KeptRate | null>(),
  /** Changes no record, so it is no write: no backup follows. */
  keepPlanRate: libraryRead(
    'desktop:library:keep-plan-rate',
    id,
    recordInput<KeptRate>(),
  ).answers<null>(),

  /** The balances that brokers' files have replaced; null where there are none. */
  loadBalanceHistory: libraryRead(
    'desktop:library:load-balance-history',
    id,
  ).gives<BalanceHistory | null>(),
  /** In place of the one before. No write either. */
  keepBalanceHistory: libraryRead(
    'desktop:library:keep-balance-history',
    id,
    recordInput<BalanceHistory>(),
  ).answers<null>(),

  /** The newest first. */
  listPlanVersions: libraryRead('desktop:library:list-plan-versions', id.min(1)).gives<
    readonly PlanVersionSummary[]
  >([]),
  /** The version that it replaces becomes an earlier one. */
  restorePlanVersion: libraryWrite(
    'desktop:library:restore-plan-version',
    id,
    id,
  ).answers<PlanSummary>(),
  /** The oldest first. */
  exportPlanHistory: libraryRead('desktop:library:export-plan-history', id.min(1)).gives<
    readonly PlanHistoryEntry[]
  >([]),
  /** Answers how many versions were not there yet. */
  importPlanHistory: libraryWrite(
    'desktop:library:import-plan-history',
    id.min(1),
    z.array(savedVersion).max(MAX_HISTORY_IMPORT_ENTRIES),
  ).answers<number>(),
};
