/*
 * Runs the window that a client sees, on the display that the adviser chooses. Requests from the
 * adviser's page change a shared view, and the resulting state is sent to the client's page.
 * Whatever could leave outdated content on the display first blanks the view and hides the window;
 * the window returns once its page has loaded and asked for its state. The view and the chosen
 * display outlive a single window, whereas the permission to reload a lost page starts afresh with
 * each one.
 */
import { fileURLToPath } from 'node:url';
import type { DesktopPlatform } from '#platform/desktopPlatform.ts';
import type { MessageSender } from '#platform/messages.ts';
import type { Display } from '#platform/system.ts';
import type { AppWindow } from '#platform/windows.ts';
import type { Handlers } from '#window-bridge/channelTable.ts';
import {
  CLIENT_PRESENTATION_CHANNELS,
  type PresentationDisplay,
  type PresentationStatus,
  presentationChannels,
} from '#window-bridge/presentationApi.ts';
import { handleTrusted, isPresentationSender, isPrimarySender } from '../ipc/trusted.ts';
import type { FirstShowingGate, PresentationController } from '../windows/primaryWindow.ts';
import {
  clearPresentationWindow,
  getPresentationWindow,
  getPrimaryWindow,
  setPresentationWindow,
} from '../windows/registry.ts';
import { tellPage } from '../windows/tellPage.ts';
import { createClientView } from './clientView.ts';

/**
 * Resolved from the place of this module, three folders below the root, and not from the working
 * directory.
 */
const BRIDGE_SCRIPT = fileURLToPath(
  new URL('../../../dist/bridges/presentationBridge.js', import.meta.url),
);

interface PresentationSurroundings {
  readonly appUrl: string;
  readonly inactivityLock: FirstShowingGate;
}

/**
 * The window on the client's display. It is blank until the adviser shows something, and again when
 * its page is lost or loads anew, or when a display changes or is removed.
 */
export function registerPresentationWindow(
  { application, windows, messages, displays }: DesktopPlatform,
  { appUrl, inactivityLock }: PresentationSurroundings,
): PresentationController {
  // The same page as in the planner's window. What it shows depends on the window's bridge script.
  const address = new URL('presentation', appUrl).href;
  // One view serves all windows in turn, so the font scale is kept when a window is closed and
  // another opened. The payload is not, since closing blanks the view.
  const view = createClientView();
  // Null until a display is first chosen.
  let displayId: string | null = null;
  // True while a hidden window waits for its page to ask for its state. Closing resets it, so that
  // a late request does not bring the window back.
  let isShownWhenReady = false;
  /**
   * True from the reload of a lost page until it has loaded. If the page is lost again before that,
   * it is not reloaded, because this could go on forever.
   */
  let wasReloadedAfterLoss = false;

  // Says only that the status has changed, without the status itself.
  const tellPresenter = () => tellPage(getPrimaryWindow(), presentationChannels.onStatusChanged);
  // Takes a new state, and with it a sequence number, only if there is a window to receive it.
  // This keeps the numbers free of gaps.
  const sendState = () => {
    const window = getPresentationWindow();
    if (window) tellPage(window, CLIENT_PRESENTATION_CHANNELS.onState, view.nextState());
  };

  // Also records the display it falls back to. If display 2 is gone and 1 is the primary one, 1
  // becomes the choice and stays so even when 2 returns.
  const takeDisplay = (): Display => {
    const display = displays.all.find(({ id }) => id === displayId) ?? displays.primary;
    displayId = display.id;
    return display;
  };
  const moveToDisplay = (window: AppWindow) => {
    window.setBounds(takeDisplay().bounds);
    window.setFullScreen(true);
  };
  const show = (window: AppWindow) =>
    inactivityLock.gateShow(window, () => {
      // Done inside the gate, because the showing may be put off and the displays may have changed
      // by then.
      moveToDisplay(window);
      // The client's window may be on the adviser's own display and cover the only buttons that
      // close it.
      window.show().then(() => getPrimaryWindow()?.focus());
      tellPresenter();
    });
  const hideUntilReady = (window: AppWindow) => {
    // The view is blanked before the state is sent, so that the page receives a blank one before
    // its window is hidden.
    view.setBlank(true);
    sendState();
    window.hide();
    isShownWhenReady = true;
    tellPresenter();
  };
  const reloadOnDisplay = (window: AppWindow) => {
    hideUntilReady(window);
    // Moves the window while it is hidden, so the client does not see the old page on the new
    // display.
    moveToDisplay(window);
    window.reload();
  };

  const createWindow = () => {
    const window = windows.create({
      bounds: takeDisplay().bounds,
      bridgeScript: BRIDGE_SCRIPT,
      pageArguments: inactivityLock.bootArguments(),
    });
    // The window is registered before it loads, because `ready` is answered only for the
    // registered window and `sendState` looks it up there.
    setPresentationWindow(window);
    wasReloadedAfterLoss = false;
    window.onNavigationAsked((asked) => {
      // Keeps the window on its one page; asking for the same address again is allowed.
      if (asked.address !== address) asked.cancel();
    });
    window.onNavigationStart(({ mainFrame, sameDocument }) => {
      // A new document has lost the state sent to the old one. This also covers the first load: it
      // marks a new window to be shown at `ready`, and discards a payload published earlier.
      if (mainFrame && !sameDocument) hideUntilReady(window);
    });
    window.onLoadFinished(() => {
      wasReloadedAfterLoss = false;
    });
    window.onReadyToShow(() => show(window));
    // The window can also end without `close` below, and the status would then go on reporting
    // content that nobody sees.
    window.onClosed(() => {
      if (!clearPresentationWindow(window)) return;
      view.setBlank(true);
      tellPresenter();
    });
    window.load(address);
  };
  const reloadAfterLoss = (window: AppWindow) => {
    hideUntilReady(window);
    // The first loss reloads the page. A second one before it has loaded leaves the window hidden
    // and blank.
    if (!wasReloadedAfterLoss) window.reload();
    wasReloadedAfterLoss = true;
  };

  // Blanks and hides the window before ending it, so nothing stays visible if the ending takes
  // time. The caller chooses whether it is closed or destroyed.
  const close = (end: (window: AppWindow) => void) => {
    isShownWhenReady = false;
    view.setBlank(true);
    const window = getPresentationWindow();
    if (window) {
      sendState();
      window.hide();
      end(window);
    }
    tellPresenter();
  };

  application.onPageGone(({ window }) => {
    // Without the adviser's page, nobody could control the client's display.
    if (window === getPrimaryWindow()) close((presentation) => presentation.destroy());
    if (window === getPresentationWindow()) reloadAfterLoss(window);
  });

  // Does not ask which display changed: an open window is blanked, placed again and reloaded in
  // any case. Without a window, only the choice is brought up to date, and a choice not yet made
  // stays open.
  const displaysChanged = () => {
    if (displayId !== null) takeDisplay();
    const window = getPresentationWindow();
    if (window) reloadOnDisplay(window);
    else tellPresenter();
  };
  displays.onRemoved(displaysChanged);
  displays.onMetricsChanged(displaysChanged);
  // A new display does not disturb what the client sees; the adviser is only told of it.
  displays.onAdded(tellPresenter);

  const open = (id: string) => {
    // Checked before anything is changed, so a refused display leaves the earlier choice and the
    // window as they were.
    if (!displays.all.some((display) => display.id === id)) {
      throw new Error('presentation: display unavailable');
    }
    // Must be compared before the assignment below, or a change of display would go unnoticed and
    // the window would not move.
    const isOtherDisplay = id !== displayId;
    displayId = id;
    const window = getPresentationWindow();
    if (!window) {
      createWindow();
    } else if (isOtherDisplay) {
      reloadOnDisplay(window);
    } else {
      // On the same display the content is kept: the page gets the current state again, without a
      // reload.
      sendState();
      show(window);
    }
  };
  const status = (): PresentationStatus => ({
    open: getPresentationWindow() !== null,
    blank: view.blank,
    displayId,
    fontScale: view.fontScale,
  });
  const listDisplays = () =>
    displays.all.map(
      ({ id, name, bounds }): PresentationDisplay => ({
        id,
        label: name,
        width: bounds.width,
        height: bounds.height,
        primary: id === displays.primary.id,
      }),
    );

  // Wraps an action so that its answer is the status after it, which spares the page a second
  // request. The sender is dropped here, because it is checked separately below.
  const steering =
    <Values extends readonly unknown[]>(act: (...values: Values) => void) =>
    (_sender: MessageSender, ...values: Values): PresentationStatus => {
      act(...values);
      return status();
    };
  const presenterHandlers: Handlers<typeof presentationChannels, MessageSender> = {
    listDisplays,
    getStatus: status,
    open: steering(open),
    close: steering(() => close((window) => window.close())),
    publish: steering((payload) => {
      view.publish(payload);
      // While the view is blank, the payload waits in it and goes out once the blank is lifted.
      if (!view.blank) sendState();
    }),
    setBlank: steering((blank) => {
      // Lifting the blank without a payload leaves the view blank. The state is sent either way.
      view.setBlank(blank);
      sendState();
    }),
    setFontScale: steering((fontScale) => {
      view.setFontScale(fontScale);
      sendState();
    }),
  };
  // The two sets of channels have separate checks, because both windows load the same page, but
  // the client's must not steer.
  handleTrusted(messages, presentationChannels, presenterHandlers, {
    checkSender(sender) {
      if (!isPrimarySender(sender)) throw new Error('presentation: untrusted presenter');
    },
  });
  handleTrusted(messages, CLIENT_PRESENTATION_CHANNELS, {
    ready(sender) {
      if (!isPresentationSender(sender)) throw new Error('presentation: untrusted client');
      // The state goes out before the window is shown. The mark is cleared before showing, so a
      // further `ready` only sends the state again.
      sendState();
      if (!isShownWhenReady) return;
      isShownWhenReady = false;
      show(sender.window);
    },
  });

  return { primaryWindowClosing: () => close((window) => window.destroy()) };
}
