import { useEffect, useState } from 'react';
import type { PendingUpdate, UpdatesApi } from '#window-bridge/updatesApi.ts';
import { Button } from '../kit/Button.tsx';
import { Notice } from '../kit/Notice.tsx';

export function UpdateBanner({ updates }: { readonly updates: UpdatesApi }) {
  const [update, setUpdate] = useState<PendingUpdate | null>(null);
  useEffect(() => {
    updates.getPending().then((pending) => {
      // An update that `onUpdateReady` has reported in the meantime is newer.
      if (pending) setUpdate((known) => known ?? pending);
    });
    return updates.onUpdateReady(setUpdate);
  }, [updates]);
  if (update === null) return null;
  return (
    <Notice
      kind="info"
      action={
        <Button small onClick={() => updates.restartToUpdate()}>
          Restart & update
        </Button>
      }
    >
      Corvanta Kestrix {update.version} is ready to install.
    </Notice>
  );
}
