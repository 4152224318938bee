import { z } from 'zod';
import { adviserChannels } from './adviserApi.ts';
import { aiConnectionChannels } from './aiConnectionsApi.ts';
import { type ApiOf, event, request } from './channelTable.ts';
import { type InactivityLockApi, inactivityLockChannels } from './inactivityLockApi.ts';
import { integrationChannels } from './integrationsApi.ts';
import { annualReviewChannels } from './library/annualReviewsApi.ts';
import { intakeChannels, migrationChannels, migrationReportChannels } from './library/intakeApi.ts';
import { libraryChannels } from './library/libraryApi.ts';
import { reviewQueueChannels, reviewQueueReportChannels } from './library/reviewQueueApi.ts';
import { scanChannels } from './library/scansApi.ts';
import { planCopyChannels } from './planCopiesApi.ts';
import { presentationChannels } from './presentationApi.ts';
import { updateChannels } from './updatesApi.ts';
import type { WrittenFile } from './writtenFile.ts';

/** The name of the object through which the planner's pages ask the desktop process. */
export const DESKTOP_API_KEY = 'desktop';

/** An optional text. Any other value counts as left out. */
const text = z.string().optional().catch(undefined);

export type SavePlanFileOptions = z.output<typeof savePlanFileOptions>;
const savePlanFileOptions = z.object({
  /** A value of a wrong type becomes an empty path, to which saving is refused. */
  path: z.string().optional().catch(''),
  suggestedName: text,
});

export type ExportDataFileOptions = z.output<typeof exportDataFileOptions>;
const exportDataFileOptions = z.object({
  suggestedName: z.string(),
  filterName: text,
  /** Without their dots. */
  extensions: z.array(z.string().catch('')),
});

export type PrintReportOptions = z.output<typeof printReportOptions>;
const printReportOptions = z.object({
  suggestedName: text,
  /** Printed at the foot of each page. */
  title: text,
  pageSize: z.enum(['A4', 'Letter']).optional().catch(undefined),
});

/**
 * The table of the `desktop` object: the methods with which pages of the primary window ask the
 * desktop process. Each family of methods has a table in a file of its own.
 */
export const DESKTOP_CHANNELS = {
  /** Lets the user choose a plan file. Its path can then be saved to without asking. */
  openPlanFile: request('desktop:plan-file:open').answers<OpenPlanFileAnswer>(),
  openRecentPlanFile: request(
    'desktop:plan-file:open-recent',
    z.string(),
  ).answers<OpenPlanFileAnswer>({ ok: false, reason: 'not_allowed' }),
  /** Newest first. */
  listRecentPlanFiles: request('desktop:recent-plan-files:list').answers<
    readonly RecentPlanFile[]
  >(),
  /** Clears the list, and withdraws the permission to save to paths without asking. */
  clearRecentPlanFiles: request('desktop:recent-plan-files:clear').answers<void>(),
  /**
   * Asks where to save the content if `path` is missing. `path` must be that of a plan file that
   * the user has opened or saved before.
   */
  savePlanFile: request(
    'desktop:plan-file:save',
    z.string(),
    savePlanFileOptions.optional().catch(undefined),
  ).answers<SavePlanFileAnswer>({ ok: false, reason: 'too_large' }),
  /** Asks where to save the content. */
  exportDataFile: request(
    'desktop:data-file:export',
    z.string(),
    exportDataFileOptions.catch({ suggestedName: '', extensions: [] }),
  ).answers<ExportDataFileAnswer>({ ok: false, reason: 'too_large' }),
  /** Saves the page that the window shows now as a PDF file, where the user chooses. */
  printReportPdf: request(
    'desktop:report:print-pdf',
    printReportOptions.optional().catch(undefined),
  ).answers<PrintReportAnswer>(),
  /**
   * Lets the user choose a client's file. With `document`, the answer contains its bytes. With
   * `text`, it contains the file's text, or its bytes if it is no text file.
   */
  openIntakeSource: request(
    'desktop:intake-source:open',
    z.enum(['document', 'text']).catch('text'),
  ).answers<IntakeSourceAnswer>(),
  /** The Treasury's security price file of one business day, given as YYYY-MM-DD. */
  fetchTreasuryPrices: request(
    'desktop:treasury-prices:fetch',
    z.iso.date(),
  ).answers<TreasuryPricesAnswer>(),

  /**
   * Returns the plan file with which the program was last started, but only once. Null if there is
   * none.
   */
  getPendingOpenPlanFile: request(
    'desktop:plan-file:get-pending-open',
  ).answers<OpenedFile | null>(),
  /**
   * Called when somebody starts the program again with a plan file, which the running program then
   * takes over.
   */
  onOpenPlanFileRequest: event<OpenedFile>('desktop:plan-file:open-request'),

  /** Clears the clipboard after so many milliseconds, if it still holds this text then. */
  armSensitiveClipboardClear: request(
    'desktop:sensitive-clipboard:arm',
    z.string('desktop.armSensitiveClipboardClear: invalid text'),
    z.number().min(0).optional().catch(undefined),
  ).answers<void>(),
  disarmSensitiveClipboardClear: request('desktop:sensitive-clipboard:disarm').answers<void>(),

  onPowerState: event<PowerState>('desktop:power:state'),

  adviser: adviserChannels,
  annualReviews: annualReviewChannels,
  inactivityLock: inactivityLockChannels,
  intake: intakeChannels,
  integrations: integrationChannels,
  library: libraryChannels,
  migrations: { ...migrationChannels, ...migrationReportChannels },
  planCopies: planCopyChannels,
  presentation: presentationChannels,
  reviewQueue: { ...reviewQueueChannels, ...reviewQueueReportChannels },
  scans: scanChannels,
  updates: updateChannels,
  mcp: aiConnectionChannels,
};

export interface DesktopApi extends ApiOf<typeof DESKTOP_CHANNELS> {
  readonly inactivityLock: InactivityLockApi;
}

interface Refusal<Reason extends string> {
  readonly ok: false;
  readonly reason: Reason;
}

/**
 * A file that the desktop process has read for a page. `name` is the file's name without its
 * folder.
 */
export interface OpenedFile {
  readonly name: string;
  readonly content: string;
}

export type OpenPlanFileAnswer =
  | { readonly ok: true; readonly file: OpenedFile & { readonly path: string } }
  | Refusal<
      | 'canceled'
      | 'not_allowed'
      | 'not_found'
      | 'read_error'
      | 'too_large'
      | 'complete_backup_use_settings'
    >;

export interface RecentPlanFile {
  readonly path: string;
  readonly name: string;
  readonly openedAtIso: string;
}

export type SavePlanFileAnswer =
  WrittenFile | Refusal<'too_large' | 'invalid_json' | 'not_allowed' | 'canceled' | 'write_error'>;

export type ExportDataFileAnswer =
  WrittenFile | Refusal<'too_large' | 'not_allowed' | 'canceled' | 'write_error'>;

export type PrintReportAnswer = WrittenFile | Refusal<'canceled' | 'write_error'>;

interface FileIdentity {
  readonly name: string;
  /** The hash of the file's bytes, as 64 lowercase hexadecimal digits. */
  readonly sha256: string;
  /** The size of the file. */
  readonly bytes: number;
}

export type IntakeSource =
  | (FileIdentity & { readonly kind: 'text'; readonly content: string })
  | (FileIdentity & {
      readonly kind: 'binary';
      readonly format: 'pdf' | 'unknown';
      readonly data: Uint8Array;
    });

export type IntakeSourceAnswer =
  | { readonly ok: true; readonly source: IntakeSource }
  | Refusal<'canceled' | 'not_found' | 'read_error' | 'too_large'>;

export type TreasuryPricesAnswer =
  | { readonly ok: true; readonly csv: string }
  | Refusal<'unreachable'>
  | (Refusal<'refused'> & { readonly status: number });

export type PowerState = 'suspend' | 'resume';
