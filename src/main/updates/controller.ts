import type { Updater } from '#platform/updater.ts';
import type { PendingUpdate } from '#window-bridge/updatesApi.ts';
import { oneAtATime } from '../waiting/inProcessMutex.ts';
import type { HoldReason, InstallDecision, InstallReceipt } from './decision.ts';
import { type Occasion, UpdateGate, type UpdateGateOptions } from './gate.ts';
import { identitiesEqual, statFileIdentity } from './stagedFile.ts';

export interface UpdateControllerOptions extends Omit<UpdateGateOptions, 'onRecalled'> {
  readonly updater: Pick<Updater, 'check' | 'quitAndInstall'>;
  /** Tells the window of an approved update that the user can install. */
  readonly announce: (update: PendingUpdate) => void;
}

/**
 * Handles the updater's reports. Runs an installer only if the gate has approved it twice: after
 * the download, and just before it runs.
 */
export class UpdateController {
  readonly #options: UpdateControllerOptions;
  readonly #gate: UpdateGate;
  readonly #inTurn = oneAtATime();
  readonly #toldHolds = new Set<HoldReason>();
  #pending: PendingUpdate | null = null;
  /**
   * The file that the updater would install: its newest download, even if the gate has not checked
   * it yet.
   */
  #downloadedFile: string | null = null;
  /**
   * The handling of the updater's last report. Each download waits for it, because the release's
   * authorization has to be fetched first.
   */
  #lastReport: Promise<void> = Promise.resolve();

  constructor(options: UpdateControllerOptions) {
    this.#options = options;
    this.#gate = new UpdateGate({ ...options, onRecalled: () => this.#forgetDownload() });
  }

  /** The approved update that the user can install. */
  pendingStatus(): PendingUpdate | null {
    return this.#pending;
  }

  /** Resolves when the updater's last report on an update has been handled. */
  lastDownloadTask(): Promise<void> {
    return this.#lastReport;
  }

  onUpdateAvailable(version: string): void {
    this.#lastReport = this.#reported(() => this.#gate.captureAuthorization(version));
  }

  onUpdateDownloaded({ version, filePath }: { version: string; filePath: string }): void {
    this.#downloadedFile = filePath;
    const earlier = this.#lastReport;
    this.#lastReport = this.#reported(async () => {
      await earlier;
      await this.#inTurn(async () => {
        const decision = await this.#decide(filePath, { kind: 'download', version });
        if (decision.kind !== 'approve') return;
        this.#pending = { version: decision.receipt.version };
        this.#options.announce(this.#pending);
      });
    });
  }

  async #reported(work: () => Promise<void>): Promise<void> {
    try {
      await work();
    } catch {
      this.#options.log('auto-update-error');
    }
  }

  async reconcileThenCheck(): Promise<void> {
    await this.#inTurn(() => this.#gate.reconcile());
    await this.#options.updater.check();
  }

  /**
   * Checks the approved download again. If it is still approved, quits the program and runs the
   * installer.
   */
  async installVerifiedPendingUpdate(): Promise<void> {
    await this.#inTurn(async () => {
      const decision = await this.#decide(this.#downloadedFile, { kind: 'install' });
      if (decision.kind !== 'approve') return;
      if (await this.#isUnchanged(decision.receipt)) {
        // Delayed, so that the window's request is answered before the program quits.
        setImmediate(() => this.#options.updater.quitAndInstall());
      } else {
        this.#tellHold('staged-file-changed');
      }
    });
  }

  async #decide(filePath: string | null, occasion: Occasion): Promise<InstallDecision> {
    const decision = await this.#gate.evaluate(filePath, occasion);
    if (decision.kind === 'hold') {
      this.#tellHold(decision.reason);
      return decision;
    }
    this.#toldHolds.clear();
    if (decision.kind === 'purge') {
      this.#forgetDownload();
      await this.#gate.discard(decision.reason);
    }
    return decision;
  }

  async #isUnchanged({ fileIdentity }: InstallReceipt): Promise<boolean> {
    const identityNow = await statFileIdentity(this.#downloadedFile ?? '');
    return identitiesEqual(identityNow, fileIdentity);
  }

  #forgetDownload(): void {
    this.#pending = null;
    this.#downloadedFile = null;
  }

  #tellHold(reason: HoldReason): void {
    if (!this.#toldHolds.has(reason)) this.#options.log('update-held', { reason });
    this.#toldHolds.add(reason);
  }
}
