import type { DesktopApi, OpenedFile } from '#window-bridge/desktopApi.ts';

/**
 * Hands on the plan file that the program was last opened with, and each later one, until the
 * returned function is called.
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
    // Takes the file that is still pending, so that a reload of the window does not offer it again.
    source.getPendingOpenPlanFile();
  });
  return () => {
    isAwaitingFirst = false;
    unsubscribe();
  };
}
