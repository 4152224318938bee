import type { Listen } from './announcer.ts';

/**
 * Finds releases in the feed, downloads them and runs their installer. It does not check whether a
 * release may be installed.
 */
export interface Updater {
  configure(settings: UpdaterSettings): void;
  check(): Promise<void>;
  quitAndInstall(): void;
  readonly onAvailable: Listen<{ readonly version: string }>;
  readonly onDownloaded: Listen<{ readonly version: string; readonly filePath: string }>;
  readonly onError: Listen<Error>;
}

export interface UpdaterSettings {
  readonly downloadAutomatically: boolean;
  readonly installOnQuit: boolean;
}
