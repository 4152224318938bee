import type { ReactNode } from 'react';
import { useDialogs } from '#planner-ui/dialogs/plannerDialogs.tsx';
import { useModalPrompt } from '#planner-ui/dialogs/useModalPrompt.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { type ConflictQuestion, ImportConflictDialog } from './ImportConflictDialog.tsx';
import type { ImportingScreen } from './importPlanFile.ts';
import type { ConflictResolution } from './planImport.ts';
import type { LibraryLists } from './useLibraryLists.ts';

interface PlanImport {
  readonly chooseFile: (from: Pick<DesktopApi, 'openPlanFile'>) => Promise<void>;
  readonly takeDropped: (file: File) => Promise<void>;
  readonly dialog: ReactNode;
}

/**
 * Imports the plans of a file into the open household, and asks about each plan that the library
 * already has. The backup of a whole library is restored instead.
 */
export function usePlanImport(lists: LibraryLists, tell: ImportingScreen['tell']): PlanImport {
  const conflict = useModalPrompt<ConflictQuestion, ConflictResolution>();
  const { confirm, dialogs } = useDialogs();
  const screen: ImportingScreen = { lists, tell, ask: conflict.ask, confirm };
  return {
    chooseFile: async (from) =>
      (await import('./importPlanFile.ts')).importChosenFile(from, screen),
    takeDropped: async (file) =>
      (await import('./importPlanFile.ts')).importDroppedFile(file, screen),
    dialog: (
      <>
        {conflict.spec && (
          <ImportConflictDialog
            // A new key creates the dialog anew, so that the focus begins at "Keep both" again.
            key={`${conflict.spec.place} ${conflict.spec.failure}`}
            question={conflict.spec}
            onResolve={conflict.resolve}
            onCancel={conflict.cancel}
          />
        )}
        {dialogs}
      </>
    ),
  };
}
