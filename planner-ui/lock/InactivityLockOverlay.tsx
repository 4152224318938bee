import { type KeyboardEvent, useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import type { WindowLockApi } from '#window-bridge/inactivityLockApi.ts';
import { Button } from '../kit/Button.tsx';
import { setAppRootIsolated } from './appRootIsolation.ts';
import styles from './InactivityLockOverlay.module.css';

/** Covers the window while it is locked, with nothing to do on it but to unlock. */
export function InactivityLockOverlay({ lock }: { readonly lock: WindowLockApi }) {
  // An object, so that a second lock in a row is a change too, and is acknowledged.
  const [state, setState] = useState({ locked: lock.initialLocked });
  useEffect(() => {
    const take = (locked: boolean) => setState({ locked });
    const stop = lock.onLockChanged(take);
    lock.getLocked().then(take);
    return stop;
  }, [lock]);

  const dialog = useRef<HTMLDialogElement>(null);
  useLayoutEffect(() => {
    if (state.locked) {
      if (!dialog.current?.open) dialog.current?.showModal();
      setAppRootIsolated(true);
      lock.ackLockApplied();
    } else {
      setAppRootIsolated(false);
      // Gives the focus back to where it was.
      dialog.current?.close();
    }
  }, [state, lock]);
  useLayoutEffect(() => () => setAppRootIsolated(false), []);

  const titleId = useId();
  return (
    <dialog
      ref={dialog}
      className={styles['overlay']}
      aria-labelledby={titleId}
      onKeyDown={keepInPlace}
      onMouseDown={(event) => event.preventDefault()}
    >
      <h1 id={titleId}>Corvanta Kestrix is locked</h1>
      <Button kind="main" onClick={() => lock.unlock()}>
        Unlock
      </Button>
    </dialog>
  );
}

/** These keys would close the dialog, or take the focus off its only button. */
function keepInPlace(event: KeyboardEvent): void {
  if (event.key === 'Escape' || event.key === 'Tab') event.preventDefault();
}
