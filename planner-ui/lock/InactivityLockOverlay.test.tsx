import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { WindowLockApi } from '#window-bridge/inactivityLockApi.ts';
import { render } from '../kit/renderForTest.tsx';
import { INACTIVITY_LOCK_APP_ROOT_ID } from './appRootIsolation.ts';
import { InactivityLockOverlay } from './InactivityLockOverlay.tsx';

/** A desktop process whose lock a test can change. */
function fakeLock(initialLocked: boolean) {
  let tell: (locked: boolean) => void = () => {};
  let isLocked = initialLocked;
  const set = (locked: boolean) => {
    isLocked = locked;
    tell(locked);
  };
  const ackLockApplied = vi.fn();
  const lock: WindowLockApi = {
    initialLocked,
    getLocked: async () => isLocked,
    unlock: async () => set(false),
    ackLockApplied,
    onLockChanged: (listener) => {
      tell = listener;
      return () => {};
    },
  };
  return { lock, set, ackLockApplied };
}

const show = (lock: WindowLockApi) =>
  render(
    <>
      <div id={INACTIVITY_LOCK_APP_ROOT_ID}>
        <input aria-label="Balance" />
        <dialog>A question of the page</dialog>
      </div>
      <InactivityLockOverlay lock={lock} />
    </>,
  );
const cover = page.getByRole('dialog', { name: 'Corvanta Kestrix is locked' });
const unlockButton = page.getByRole('button', { name: 'Unlock' });
const balance = page.getByRole('textbox', { name: 'Balance' });

test('nothing behind the lock can be seen or reached, until it is unlocked', async () => {
  const { lock, set, ackLockApplied } = fakeLock(false);
  show(lock);
  await balance.fill('812');
  expect(cover.query()).toBeNull();
  document.title = 'Callahan';

  set(true);
  await expect.element(cover).toBeVisible();
  expect(document.title).toBe('Corvanta Kestrix');
  document.title = 'Accounts · Callahan';
  await expect.poll(() => document.title).toBe('Corvanta Kestrix');
  expect(ackLockApplied).toHaveBeenCalled();
  await expect.element(unlockButton).toHaveFocus();
  expect(balance.query()).toBeNull();
  const { width, height } = cover.element().getBoundingClientRect();
  expect([width, height]).toEqual([innerWidth, innerHeight]);

  // A dialog that the page opens now lies above the lock for a moment.
  const question = document.querySelector<HTMLDialogElement>(
    `#${INACTIVITY_LOCK_APP_ROOT_ID} dialog`,
  );
  question?.showModal();
  expect(question?.checkVisibility({ visibilityProperty: true })).toBe(false);
  question?.close();

  await userEvent.keyboard('{Escape}{Escape}{Tab}{Shift>}{Tab}{/Shift}');
  await userEvent.click(cover, { position: { x: 5, y: 5 } });
  await expect.element(unlockButton).toHaveFocus();

  // Keys must not reach the page even if nothing has the focus.
  (document.activeElement as HTMLElement).blur();
  await userEvent.keyboard('{Escape}{Escape}');
  await expect.element(cover).toBeVisible();
  await userEvent.keyboard('{Tab}');
  await expect.element(unlockButton).toHaveFocus();

  await userEvent.keyboard('{Enter}');
  await expect.element(balance).toHaveFocus();
  expect(document.title).toBe('Accounts · Callahan');
  expect(cover.query()).toBeNull();
});

test('a dialog that the page opens while it is locked does not keep it locked', async () => {
  const { lock } = fakeLock(true);
  show(lock);
  await expect.element(unlockButton).toHaveFocus();
  const question = document.querySelector<HTMLDialogElement>(
    `#${INACTIVITY_LOCK_APP_ROOT_ID} dialog`,
  );
  question?.showModal();
  await expect.element(unlockButton).toHaveFocus();
  await userEvent.click(unlockButton, { timeout: 10_000 });
  await expect.poll(() => cover.query()).toBeNull();
  expect(question?.checkVisibility({ visibilityProperty: true })).toBe(true);
  question?.close();
});

test('no key reaches the page, nor a dialog that was open before the lock', async () => {
  const { lock, set } = fakeLock(false);
  show(lock);
  await expect.element(balance).toBeVisible();
  const question = document.querySelector<HTMLDialogElement>(
    `#${INACTIVITY_LOCK_APP_ROOT_ID} dialog`,
  );
  question?.showModal();
  const shortcut = vi.fn();
  document.addEventListener('keydown', shortcut);
  set(true);
  await expect.element(unlockButton).toHaveFocus();
  await userEvent.keyboard('{Escape}{Escape}');
  (document.activeElement as HTMLElement).blur();
  await userEvent.keyboard('{Escape}{Escape}');
  expect(question?.open).toBe(true);
  expect(shortcut).not.toHaveBeenCalled();
  document.removeEventListener('keydown', shortcut);
  question?.close();
  set(false);
});

test('a window that opens locked says so at once, and again at every lock', async () => {
  const { lock, set, ackLockApplied } = fakeLock(true);
  show(lock);
  await expect.element(cover).toBeVisible();
  await expect.poll(() => ackLockApplied.mock.calls.length).toBeGreaterThan(0);
  ackLockApplied.mockClear();
  set(false);
  set(true);
  await expect.poll(() => ackLockApplied.mock.calls.length).toBe(1);
  render(null);
});
