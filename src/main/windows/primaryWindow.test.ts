/*
 * Drives the primary window on a fake desktop: the tests announce window events and look at the
 * window, the mocks and the registry. Each test has its own folder for the stored window state, so
 * a position lasts from one window to the next within a test, but not into another test. The
 * registered primary window is not reset between tests; each new window replaces it.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { PLANNER_URL } from '../planner-serving/appProtocol.ts';
import { FakeDesktop } from '../testing/fakeDesktop.ts';
import type { FakeWindow } from '../testing/fakeWindow.ts';
import { createPrimaryWindow, type PrimaryWindowSurroundings } from './primaryWindow.ts';
import { getPrimaryWindow } from './registry.ts';

let folder: string;
let desktop: FakeDesktop;
const recovery = {
  windowCreated: vi.fn(),
  windowClosing: vi.fn(),
  quitting: vi.fn(),
  rendererGone: vi.fn(),
  unresponsive: vi.fn(),
};
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'primary-window-'));
  desktop = new FakeDesktop(folder);
  // The recovery mocks are shared by all tests. Without this, a test that expects no call would
  // see those of earlier tests.
  vi.clearAllMocks();
});
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * A given part replaces the default one whole, so a test that passes its own `inactivityLock` must
 * supply both methods. The default gate shows the window at once.
 */
const open = (surroundings: Partial<PrimaryWindowSurroundings> = {}) =>
  createPrimaryWindow(desktop.platform, {
    appUrl: PLANNER_URL,
    recovery,
    inactivityLock: { bootArguments: () => [], gateShow: (_window, show) => show() },
    presentation: { primaryWindowClosing: () => {} },
    ...surroundings,
  }) as FakeWindow;

test('comes back where it stood, while that place can be seen', () => {
  const first = open();
  expect(first.options.bounds).toEqual({ width: 1360, height: 900 });
  // Shows the window. Its position is saved on closing only if it is visible then.
  first.onReadyToShow.announce();
  first.setBounds({ x: 1700, y: 50, width: 1000, height: 700 });
  first.maximize();
  first.close();

  const second = open();
  // These are the bounds from before maximizing. Whether the window was maximized is stored
  // separately.
  expect(second.options.bounds).toEqual({ x: 1700, y: 50, width: 1000, height: 700 });
  expect(second.isMaximized).toBe(true);
  // This window was never shown, so its position must not replace the stored one.
  second.setBounds({ x: 0, y: 0, width: 1360, height: 900 });
  second.close();

  // Takes away the display on which the stored place lay. The next window gets the default size
  // and no position.
  desktop.displays.all.pop();
  expect(open().options.bounds).toEqual({ width: 1360, height: 900 });
});

test('closes although its place cannot be written', () => {
  const window = open();
  window.show();
  rmSync(folder, { recursive: true });
  // With a file where the folder was, the window state cannot be written. The file also gives
  // `afterEach` something to delete, since `rmSync` without `force` throws on a missing path.
  writeFileSync(folder, '');
  window.close();
  expect(getPrimaryWindow()).toBeNull();
});

test('shows only when the inactivity lock lets it', () => {
  const reveals: (() => void)[] = [];
  const window = open({
    inactivityLock: {
      bootArguments: () => ['--zq-inactivity-locked=1'],
      // Keeps the function that shows the window instead of calling it, as a lock does while the
      // program is locked.
      gateShow: (_window, show) => reveals.push(show),
    },
  });
  expect(window.options.pageArguments).toEqual(['--zq-inactivity-locked=1']);
  window.onReadyToShow.announce();
  expect(window.isVisible).toBe(false);
  reveals[0]?.();
  expect(window.isVisible).toBe(true);
});

test('the presentation ends with the page that drives it', () => {
  const primaryWindowClosing = vi.fn();
  const window = open({ presentation: { primaryWindowClosing } });
  // Creating the window already ends a presentation that an earlier window may have left open.
  expect(primaryWindowClosing).toHaveBeenCalledTimes(1);
  // Neither a move within the same document nor the loading of a subframe ends the presentation,
  // because the page that controls it lives on.
  window.onNavigationStart.announce({ mainFrame: true, sameDocument: true });
  window.onNavigationStart.announce({ mainFrame: false, sameDocument: false });
  expect(primaryWindowClosing).toHaveBeenCalledTimes(1);
  window.onNavigationStart.announce({ mainFrame: true, sameDocument: false });
  expect(primaryWindowClosing).toHaveBeenCalledTimes(2);
  window.close();
  expect(primaryWindowClosing).toHaveBeenCalledTimes(3);
});

test('stays with the planner, and sends outside pages to the system browser', () => {
  const window = open();
  expect(window.loaded).toEqual([PLANNER_URL]);
  // A navigation goes ahead unless the handler cancels it.
  const isAllowed = (address: string) => {
    const cancel = vi.fn();
    window.onNavigationAsked.announce({ address, cancel });
    return cancel.mock.calls.length === 0;
  };
  // Scheme and host must both be those of the planner; the path is free. An address that cannot be
  // parsed is refused as well.
  expect(isAllowed('planner://app/plan/1')).toBe(true);
  expect(isAllowed('planner://elsewhere/')).toBe(false);
  expect(isAllowed('https://app/')).toBe(false);
  expect(isAllowed('nonsense')).toBe(false);

  const asked = ['https://www.ssa.gov/', 'http://ssa.gov/', 'file:///etc/passwd', 'planner://app/'];
  for (const address of asked) window.onNewWindowAsked.announce(address);
  // Of the four addresses only the `https` one reaches the browser. The others are dropped without
  // an error.
  expect(desktop.openedAddresses).toEqual(['https://www.ssa.gov/']);
});

test('a window that was replaced tells of no hang, and leaves the new one in its place', () => {
  const old = open();
  const current = open();
  old.onUnresponsive.announce();
  expect(recovery.unresponsive).not.toHaveBeenCalled();
  // The old window's closed handler clears the registry only if that window is still registered,
  // so the newer one stays.
  old.close();
  expect(getPrimaryWindow()).toBe(current);
  current.onUnresponsive.announce();
  expect(recovery.unresponsive).toHaveBeenCalledOnce();
});
