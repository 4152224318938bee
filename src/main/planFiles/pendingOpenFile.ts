import type { OpenedFile } from '#window-bridge/desktopApi.ts';

/** Keeps the last opened file until the window takes it. */
export interface PendingOpenFile {
  set(file: OpenedFile): void;
  take(): OpenedFile | null;
}

export function createPendingOpenFile(): PendingOpenFile {
  let held: OpenedFile | null = null;
  return {
    set(file) {
      held = file;
    },
    take() {
      const file = held;
      held = null;
      return file;
    },
  };
}
