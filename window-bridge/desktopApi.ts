import type { AiConnectionsApi } from './aiConnectionsApi.ts';
import type { InactivityLockApi } from './inactivityLockApi.ts';
import type { PresentationApi } from './presentationApi.ts';

/**
 * The `desktop` object of the primary window: all that its pages may ask of the desktop process.
 * Each method that starts with `on` answers with the function that ends the subscription.
 */
export interface DesktopApi {
  /** Lets the person choose a plan file. Its path may be saved to from then on. */
  openPlanFile(): Promise<OpenPlanFileAnswer>;
  openRecentPlanFile(path: string): Promise<OpenPlanFileAnswer>;
  /** Newest first. */
  listRecentPlanFiles(): Promise<readonly RecentPlanFile[]>;
  /** Also forgets which paths may be saved to without asking. */
  clearRecentPlanFiles(): Promise<void>;
  /** Asks where to save, unless `path` names a file that was opened or saved before. */
  savePlanFile(content: string, options?: SavePlanFileOptions): Promise<SavePlanFileAnswer>;
  exportDataFile(content: string, options: ExportDataFileOptions): Promise<ExportDataFileAnswer>;
  /** Prints the page that the window shows now. */
  printReportPdf(options?: PrintReportOptions): Promise<PrintReportAnswer>;
  /** Lets the person choose a file of a client. A document always comes as its bytes. */
  openIntakeSource(intent: 'document' | 'text'): Promise<IntakeSourceAnswer>;
  /** The Treasury's security price file of one business day, given as YYYY-MM-DD. */
  fetchTreasuryPrices(priceDateIso: string): Promise<TreasuryPricesAnswer>;

  /** The plan file with which the program was started; taken once, then null. */
  getPendingOpenPlanFile(): Promise<OpenedFile | null>;
  /** Called for each plan file that a later start hands over. */
  onOpenPlanFileRequest(listener: (file: OpenedFile) => void): () => void;

  /** Clears the clipboard after a delay, if it still holds this text then. */
  armSensitiveClipboardClear(text: string, delayMs?: number): Promise<void>;
  disarmSensitiveClipboardClear(): Promise<void>;

  onPowerState(listener: (state: PowerState) => void): () => void;

  readonly inactivityLock: InactivityLockApi;
  readonly presentation: PresentationApi;
  readonly updates: UpdatesApi;
  readonly mcp: AiConnectionsApi;
}

interface Refusal<Reason extends string> {
  readonly ok: false;
  readonly reason: Reason;
}

/** A file that the desktop process has read for the window: its base name and its whole text. */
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

export interface WrittenFile {
  readonly ok: true;
  readonly path: string;
  readonly name: string;
}

export interface SavePlanFileOptions {
  readonly path?: string;
  readonly suggestedName?: string;
}

export type SavePlanFileAnswer =
  WrittenFile | Refusal<'too_large' | 'invalid_json' | 'not_allowed' | 'canceled' | 'write_error'>;

export interface ExportDataFileOptions {
  readonly suggestedName: string;
  readonly filterName?: string;
  /** Without their dots. */
  readonly extensions: readonly string[];
}

export type ExportDataFileAnswer =
  WrittenFile | Refusal<'too_large' | 'not_allowed' | 'canceled' | 'write_error'>;

export interface PrintReportOptions {
  readonly suggestedName?: string;
  /** Stands at the foot of every page. */
  readonly title?: string;
  readonly pageSize?: 'A4' | 'Letter';
}

export type PrintReportAnswer = WrittenFile | Refusal<'canceled' | 'write_error'>;

interface FileIdentity {
  readonly name: string;
  /** Of the file's bytes, as 64 lowercase hexadecimal digits. */
  readonly sha256: string;
  /** How many there are. */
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

export interface UpdatesApi {
  /** The approved update that a restart would install, or null. */
  getPending(): Promise<PendingUpdate | null>;
  restartToUpdate(): Promise<void>;
  onUpdateReady(listener: (update: PendingUpdate) => void): () => void;
}

export interface PendingUpdate {
  readonly version: string;
}
