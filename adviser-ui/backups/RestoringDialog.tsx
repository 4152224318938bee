import { useEffect, useState } from 'react';
import { KestrixModal } from '#planner-ui/dialogs/adviserDialogs.tsx';
import { DialogActions } from '#planner-ui/dialogs/Modal.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { clientLibrary } from '../library/clientLibrary.ts';

/**
 * Covers the window while a complete backup is restored. The user can cancel until the restore
 * starts to replace the library.
 */
export function RestoringDialog() {
  const [stage, setStage] = useState<'checking' | 'canceling' | 'activating'>('checking');
  useEffect(() => clientLibrary().onRestoreActivating(() => setStage('activating')), []);
  const cancel = () => {
    setStage('canceling');
    clientLibrary().cancelCompleteRestore();
  };
  const isActivating = stage === 'activating';
  return (
    <KestrixModal label="Restoring" onClose={stage === 'checking' ? cancel : null}>
      <h2>Restoring</h2>
      <div role="status">
        {isActivating
          ? 'Putting the restored library in place. Do not switch off.'
          : 'Your library stays as it is until everything is checked.'}
      </div>
      {!isActivating && (
        <DialogActions>
          <Button working="Canceling…" isWorking={stage === 'canceling'} onClick={cancel}>
            Cancel
          </Button>
        </DialogActions>
      )}
    </KestrixModal>
  );
}
