import { useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import type { WindowLockApi } from '#window-bridge/inactivityLockApi.ts';
import { Button } from '../kit/Button.tsx';
import { PRODUCT } from '../shell/titles.ts';
import { setAppRootIsolated } from './appRootIsolation.ts';
import styles from './InactivityLockOverlay.module.css';

/** Covers the window while it is locked. The only control is the button that unlocks it. */
export function InactivityLockOverlay({ lock }: { readonly lock: WindowLockApi }) {
  // An object, so that each message counts as a change. Otherwise a second lock in a row would not
  // be acknowledged.
  const [state, setState] = useState({ locked: lock.initialLocked });
  useEffect(() => {
    const take = (locked: boolean) => setState({ locked });
    const stop = lock.onLockChanged(take);
    lock.getLocked().then(take);
    return stop;
  }, [lock]);

  useLayoutEffect(() => (state.locked ? coverTitle() : undefined), [state.locked]);

  const dialog = useRef<HTMLDialogElement>(null);
  useLayoutEffect(() => {
    if (state.locked) {
      if (!dialog.current?.open) dialog.current?.showModal();
      setAppRootIsolated(true);
      lock.ackLockApplied();
    } else {
      setAppRootIsolated(false);
      // Closes last, because closing returns the focus to the page, which cannot take it while
      // inert.
      dialog.current?.close();
    }
  }, [state, lock]);
  useLayoutEffect(() => () => setAppRootIsolated(false), []);
  useEffect(() => {
    const keepKeys = (event: KeyboardEvent) => {
      if (!dialog.current?.open) return;
      // Otherwise the page would still react to its keyboard shortcuts.
      event.stopPropagation();
      if (event.key !== 'Escape' && event.key !== 'Tab') return;
      // Otherwise Escape would close this dialog or one behind it, and Tab would move the focus.
      event.preventDefault();
      dialog.current.querySelector('button')?.focus();
    };
    // If the page opens a modal dialog now, the lock can no longer be operated, although the dialog
    // is hidden. Opening the lock again moves it to the top.
    const comeToTop = ({ target, newState }: ToggleEvent) => {
      if (newState !== 'open' || target === dialog.current || !dialog.current?.open) return;
      dialog.current.close();
      dialog.current.showModal();
    };
    window.addEventListener('keydown', keepKeys, true);
    document.addEventListener('toggle', comeToTop, true);
    return () => {
      window.removeEventListener('keydown', keepKeys, true);
      document.removeEventListener('toggle', comeToTop, true);
    };
  }, []);

  const titleId = useId();
  return (
    <dialog
      ref={dialog}
      className={styles['overlay']}
      aria-labelledby={titleId}
      onMouseDown={(event) => event.preventDefault()}
    >
      <h1 id={titleId}>Corvanta Kestrix is locked</h1>
      <Button kind="main" onClick={() => lock.unlock()}>
        Unlock
      </Button>
    </dialog>
  );
}

/**
 * Hides the window's title, because it can name a plan and stays visible in the taskbar. Returns a
 * function that shows the latest title again.
 */
function coverTitle(): () => void {
  let covered = document.title;
  const cover = () => {
    if (document.title === PRODUCT) return;
    covered = document.title;
    document.title = PRODUCT;
  };
  cover();
  // A page that is still loading sets its title later.
  const changes = new MutationObserver(cover);
  changes.observe(document.head, { childList: true, subtree: true });
  return () => {
    changes.disconnect();
    document.title = covered;
  };
}
