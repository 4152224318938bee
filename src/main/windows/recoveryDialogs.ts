/*
 * Asks the person what to do about a page that was lost or hangs, and turns the number of the
 * pressed button into the word that the recovery acts on. The window is looked up anew for each
 * question, since it may have been replaced or closed since the last one. If there is none, the
 * answer is the one that changes nothing: `dismiss` or `wait`.
 */
import type { Dialogs } from '#platform/system.ts';
import { getPrimaryWindow } from './registry.ts';
import type { RendererRecoveryEffects } from './rendererRecovery.ts';

const TITLE = 'Corvanta Kestrix';

/** The two questions about a page that was lost or hangs. Without a window, nothing is asked. */
export function createRecoveryDialogs(
  dialogs: Dialogs,
): Pick<RendererRecoveryEffects, 'showCrashDialog' | 'showHangDialog'> {
  return {
    async showCrashDialog(message) {
      const window = getPrimaryWindow();
      if (!window) return 'dismiss';
      const { response } = await dialogs.showMessage(window, {
        kind: 'error',
        title: TITLE,
        message,
        detail:
          'It has already been reloaded automatically and stopped again. Your saved library is safe; anything that was in progress in the window (an unfinished calculation or unsaved edits) is discarded by a reload. Not now leaves the window as it is.',
        buttons: ['Reload', 'Not now', 'Quit'],
        defaultButton: 0,
        cancelButton: 1,
      });
      // The words must stand in the order of `buttons`: 0 is Reload, 1 is Not now, 2 is Quit. A
      // number outside the list counts as `dismiss`.
      return (['reload', 'dismiss', 'quit'] as const)[response] ?? 'dismiss';
    },
    async showHangDialog() {
      const window = getPrimaryWindow();
      if (!window) return 'wait';
      const { response } = await dialogs.showMessage(window, {
        kind: 'warning',
        title: TITLE,
        message: 'The Corvanta Kestrix window is not responding.',
        detail:
          'A long calculation can cause this; waiting usually resolves it. Reloading restarts the window: your saved library is safe, but anything still in progress in the window (an unfinished calculation or unsaved edits) is discarded.',
        buttons: ['Wait', 'Reload'],
        defaultButton: 0,
        cancelButton: 0,
      });
      // Button 0 is both the default and the cancel button, so leaving the dialog without a choice
      // means waiting. Work in progress is discarded only if Reload itself is pressed.
      return response === 1 ? 'reload' : 'wait';
    },
  };
}
