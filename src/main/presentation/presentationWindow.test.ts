/*
 * Drives the client's window through a fake desktop: the tests ask as the adviser's or the
 * client's page and announce the events that a real platform would raise. They check what was sent
 * to the client, whether its window is visible, and how often it was reloaded. Each test registers
 * the window anew, but the registry of windows is shared, so it is emptied after each one.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { AppWindow } from '#platform/windows.ts';
import type { RequestRow } from '#window-bridge/channelTable.ts';
import {
  CLIENT_PRESENTATION_CHANNELS,
  presentationChannels,
} from '#window-bridge/presentationApi.ts';
import { samplePayload } from '#window-bridge/testing/samplePayload.ts';
import { FakeDesktop } from '../testing/fakeDesktop.ts';
import { FakeWindow } from '../testing/fakeWindow.ts';
import type { PresentationController } from '../windows/primaryWindow.ts';
import { getPresentationWindow, setPrimaryWindow } from '../windows/registry.ts';
import { registerPresentationWindow } from './presentationWindow.ts';

let desktop: FakeDesktop;
let primary: FakeWindow;
let controller: PresentationController;
/**
 * The showings that a locked application has put off. A test runs one itself to play the
 * unlocking.
 */
const heldBack: (() => void)[] = [];
let isLocked = false;

beforeEach(() => {
  desktop = new FakeDesktop('/nowhere');
  primary = new FakeWindow({ bounds: { width: 1, height: 1 }, bridgeScript: '' });
  setPrimaryWindow(primary);
  isLocked = false;
  heldBack.length = 0;
  controller = registerPresentationWindow(desktop.platform, {
    appUrl: 'planner://app/',
    inactivityLock: {
      bootArguments: () => ['--locked'],
      // Mirrors the two outcomes of the gate: the showing is kept for later, or it happens at
      // once.
      gateShow: (_window: AppWindow, show) => (isLocked ? heldBack.push(show) : show()),
    },
  });
});
afterEach(() => {
  // Goes before the primary window is taken out of the registry, so that the closing still finds
  // the window it reports to.
  controller.primaryWindowClosing();
  setPrimaryWindow(null);
});

const control = (name: keyof typeof presentationChannels, value?: unknown) =>
  desktop.ask(primary, presentationChannels[name], value);
/**
 * Looks the window up each time, because closing and opening replace it. A test that checks a
 * window after its end must keep it in a variable beforehand.
 */
const client = () => getPresentationWindow() as FakeWindow;
const ready = () => desktop.ask(client(), CLIENT_PRESENTATION_CHANNELS.ready);
const lastState = () => client().sent.at(-1)?.payload;
/**
 * A full navigation of the main frame. One within the same document, or in a subframe, would not
 * hide the window.
 */
const navigate = () =>
  client().onNavigationStart.announce({ mainFrame: true, sameDocument: false });

/**
 * Opens the window on a display, with the events of the platform: the page navigates, asks for its
 * state, and has loaded.
 */
function openOn(displayId: string): void {
  control('open', displayId);
  // The navigation has to come first: it blanks and hides the window and marks it to be shown at
  // the next `ready`.
  navigate();
  ready();
  client().onLoadFinished.announce();
  client().onReadyToShow.announce();
}

test('a client sees what the adviser shows, and nothing before or after', () => {
  // Published before the window exists, so the navigation in `openOn` discards it again.
  control('publish', samplePayload);
  openOn('2');
  expect(client()).toMatchObject({
    isVisible: true,
    isFullScreen: true,
    bounds: { x: 1600 },
    loaded: ['planner://app/presentation'],
    options: { pageArguments: ['--locked'] },
  });
  // What was published before the page began to load is discarded.
  expect(control('setBlank', false)).toMatchObject({ open: true, blank: true, displayId: '2' });
  expect(lastState()).toMatchObject({ kind: 'blank' });

  const before = client().sent.length;
  control('publish', samplePayload);
  // A payload published while the view is blank is only stored. It goes out when the blank is
  // lifted.
  expect(client().sent).toHaveLength(before);
  control('setBlank', false);
  expect(lastState()).toMatchObject({ kind: 'content', fontScale: 100, payload: samplePayload });
  control('setFontScale', 150);
  expect(lastState()).toMatchObject({ kind: 'content', fontScale: 150 });
  control('setBlank', true);
  // Blanking has discarded the payload, so lifting the blank has nothing to show.
  control('setBlank', false);
  expect(lastState()).toMatchObject({ kind: 'blank' });

  const sequences = client().sent.map(({ payload }) => (payload as { sequence: number }).sequence);
  // The states must be numbered without a gap: if the first is 1, the rest are 2, 3, 4 and so on.
  expect(sequences).toEqual(sequences.map((_, index) => (sequences[0] ?? 0) + index));
  const window = client();
  control('close');
  expect(window.isDestroyed).toBe(true);
  expect(control('getStatus')).toMatchObject({ open: false, blank: true });
});

test('every change that nobody asked for hides the window until it is blank', () => {
  openOn('2');
  const showContent = () => {
    control('publish', samplePayload);
    control('setBlank', false);
    expect(lastState()).toMatchObject({ kind: 'content' });
  };
  // The number is the count of reloads since the window was made, not those of the one change. A
  // navigation adds none, because the page is loading anew already; the three other changes add
  // one each, up to 3.
  const changes: [string, () => void, number][] = [
    ['a navigation', navigate, 0],
    [
      'a display with other measures',
      () => desktop.displays.onMetricsChanged.announce(desktop.displays.primary),
      1,
    ],
    ['another display', () => control('open', '1'), 2],
    [
      'a lost page',
      () =>
        desktop.application.onPageGone.announce({
          window: client(),
          reason: 'crashed',
          exitCode: 5,
        }),
      3,
    ],
  ];
  for (const [what, change, reloads] of changes) {
    showContent();
    // Emptied so that only a message caused by this change can meet the check below.
    primary.sent.length = 0;
    change();
    expect(lastState(), what).toMatchObject({ kind: 'blank' });
    expect([client().isVisible, client().reloads], what).toEqual([false, reloads]);
    expect(primary.sent, what).toContainEqual(presentationChannels.onStatusChanged);
    // The page asks for its state after loading, and only then may the hidden window come back.
    ready();
    expect(client().isVisible, what).toBe(true);
  }
  expect(client().bounds.x).toBe(0);

  // The page is lost again before it has loaded.
  const lost = { window: client(), reason: 'crashed', exitCode: 5 } as const;
  // No load has finished since the reload in the loop, so this loss must not cause a fourth one.
  // The window stays hidden instead.
  desktop.application.onPageGone.announce(lost);
  expect(client().reloads).toBe(3);
  expect(client().isVisible).toBe(false);
});

test('a display that is gone gives way to the primary one', () => {
  openOn('2');
  // The display leaves the list before the event is announced, because the handler looks for the
  // chosen display in that list.
  const [second] = desktop.displays.all.splice(1, 1);
  if (second) desktop.displays.onRemoved.announce(second);
  ready();
  expect(control('getStatus')).toMatchObject({ open: true, displayId: '1' });
  expect(() => control('open', '2')).toThrow('presentation: display unavailable');
});

test('the planner stays in front of a display that may lie over it', async () => {
  openOn('1');
  // Polls because the focus returns to the planner only after the promise of the client's window
  // being shown has resolved.
  await expect.poll(() => primary.focusCount).toBeGreaterThan(0);
  expect(client().focusCount).toBe(0);
});

test('a display that goes while nothing is open is no longer the chosen one', () => {
  openOn('2');
  control('close');
  const [second] = desktop.displays.all.splice(1, 1);
  if (second) desktop.displays.onRemoved.announce(second);
  // The choice falls back to the primary display even without a window, so the status does not
  // name a display that is gone.
  expect(control('getStatus')).toMatchObject({ open: false, displayId: '1' });
});

test('a new window may lose its page once, whatever befell the one before', () => {
  const losePage = () =>
    desktop.application.onPageGone.announce({ window: client(), reason: 'crashed', exitCode: 5 });
  openOn('2');
  losePage();
  // The second loss comes before the page has loaded, so the count stays at 1.
  losePage();
  expect(client().reloads).toBe(1);
  control('close');
  control('open', '2');
  losePage();
  // The new window counts from 0 and is reloaded once, although its predecessor had used up its
  // reload.
  expect(client().reloads).toBe(1);
});

test('a lock keeps the window hidden until its page shows it', () => {
  isLocked = true;
  openOn('2');
  expect(client().isVisible).toBe(false);
  // Both the page's `ready` and the platform's event asked for a showing, and both were put off.
  // Running the last one is enough.
  heldBack.at(-1)?.();
  expect(client().isVisible).toBe(true);
});

test('the display goes dark when the adviser’s page is lost', () => {
  openOn('2');
  const window = client();
  // It is the adviser's window that loses its page here, yet the client's window is the one to go.
  desktop.application.onPageGone.announce({ window: primary, reason: 'oom', exitCode: 1 });
  expect(window.isDestroyed).toBe(true);
});

test('only the adviser steers, with values that mean something', () => {
  openOn('2');
  const { open, publish, setBlank, setFontScale } = presentationChannels;
  // Each row holds the asking window, the method, the value and the expected message. The first
  // two rows have the wrong sender; the others come from the adviser but carry a value of the
  // wrong type, shape or size.
  const refusals: [AppWindow, RequestRow, unknown, string][] = [
    [client(), open, 1, 'presentation: untrusted presenter'],
    [primary, CLIENT_PRESENTATION_CHANNELS.ready, undefined, 'presentation: untrusted client'],
    [primary, open, 2, 'presentation: invalid display'],
    [primary, publish, { householdName: 'Alex' }, 'presentation: invalid payload'],
    [primary, setBlank, 'no', 'presentation: invalid privacy state'],
    [primary, setFontScale, 110, 'presentation: invalid font scale'],
  ];
  for (const [window, method, value, message] of refusals) {
    expect(() => desktop.ask(window, method, value)).toThrow(message);
  }
});
