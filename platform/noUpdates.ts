import { createAnnouncer } from './announcer.ts';
import type { Updater } from './updater.ts';

/**
 * The updater of a program that runs from its sources: there is no release that could replace it.
 */
export class NoUpdates implements Updater {
  readonly onAvailable = createAnnouncer<{ version: string }>();
  readonly onDownloaded = createAnnouncer<{ version: string; filePath: string }>();
  readonly onError = createAnnouncer<Error>();

  configure(): void {}

  async check(): Promise<void> {}

  quitAndInstall(): never {
    throw new Error('A program that runs from its sources has no update to install');
  }
}
