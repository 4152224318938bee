import type { DesktopApi, OpenedFile } from '#window-bridge/desktopApi.ts';

/**
 * Hands on each plan file that the program is opened with, until the returned function is called.
 */
export function subscribeToOpenFiles(
  source: Pick<DesktopApi, 'getPendingOpenPlanFile' | 'onOpenPlanFileRequest'>,
  onFile: (file: OpenedFile) => void,
): () => void {
  // A late answer about the first file must not replace one that was opened since.
  let isAwaitingFirst = true;
  source.getPendingOpenPlanFile().then((file) => {
    if (file && isAwaitingFirst) onFile(file);
  });
  const unsubscribe = source.onOpenPlanFileRequest((file) => {
    isAwaitingFirst = false;
    onFile(file);
    // Taken, so that a reload of the window does not offer the same file again.
    source.getPendingOpenPlanFile();
  });
  return () => {
    isAwaitingFirst = false;
    unsubscribe();
  };
}
