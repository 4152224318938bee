import { readFileSync } from 'node:fs';
import { type Announcer, createAnnouncer } from '../announcer.ts';
import type { MessageHub } from '../messageHub.ts';
import type { FromPage } from '../pageProtocol.ts';
import type {
  AppWindow,
  Bounds,
  ConsoleMessage,
  NavigationAsked,
  NavigationStart,
  PdfOptions,
  WindowOptions,
} from '../windows.ts';
import type { DevtoolsSession } from './devtoolsConnection.ts';
import { readPageMessage } from './pageMessage.ts';
import { fromBrowserAddress, toBrowserAddress } from './schemeAddress.ts';
import { WindowPlacement } from './windowPlacement.ts';

/** What a window uses of `BrowserWindows`. */
export interface WindowHost {
  /** Opens a page for the window. The page arrives through `ChromiumWindow.attach`. */
  open(window: ChromiumWindow, browserAddress: string): void;
  /** Asks the browser to close the page, which may still send its last messages. */
  close(targetId: string): void;
  readonly onLoadFailed: Announcer<AppWindow>;
  readonly onUsed: Announcer<void>;
}

/**
 * A page that does not respond for this long counts as hung. The time is long, because a projection
 * can keep a page busy.
 */
const PATIENCE_MS = 30_000;

export class ChromiumWindow implements AppWindow {
  readonly #host: WindowHost;
  readonly #messages: MessageHub;
  readonly #options: WindowOptions;
  readonly #placement: WindowPlacement;
  readonly #page = Promise.withResolvers<DevtoolsSession>();
  readonly #frameAddresses = new Map<string, string>();
  readonly #frameOfContext = new Map<number, string>();
  #targetId: string | null = null;
  /**
   * The id of the document that the window shows now. Null while there is none. No two documents
   * ever have the same id.
   */
  #documentId: string | null = null;
  #dialogCount = 0;
  #isOpened = false;
  #hasLoaded = false;
  #isSentByProgram = false;
  #isHung = false;
  /**
   * True while the browser shows a message box of the page, such as the question whether to leave
   * it. No script of the page runs then, so the page must not count as hung.
   */
  #isAsking = false;
  #isDestroyed = false;

  readonly onReadyToShow = createAnnouncer<void>();
  readonly onLoadFinished = createAnnouncer<void>();
  readonly onNavigationStart = createAnnouncer<NavigationStart>();
  readonly onNavigationAsked = createAnnouncer<NavigationAsked>();
  readonly onNewWindowAsked = createAnnouncer<string>();
  readonly onConsoleMessage = createAnnouncer<ConsoleMessage>();
  readonly onUnresponsive = createAnnouncer<void>();
  readonly onClose = createAnnouncer<void>();
  readonly onClosed = createAnnouncer<void>();
  /** Announced when the window gets the focus. Only the platform itself uses this event. */
  readonly onFocused = createAnnouncer<void>();

  constructor(host: WindowHost, messages: MessageHub, options: WindowOptions) {
    this.#host = host;
    this.#messages = messages;
    this.#options = options;
    this.#placement = new WindowPlacement(options);
  }

  load(address: string): void {
    const browserAddress = toBrowserAddress(address);
    this.#isSentByProgram = true;
    if (this.#isOpened) {
      this.#tell((page) => page.send('Page.navigate', { url: browserAddress }));
    } else {
      this.#isOpened = true;
      this.#host.open(this, browserAddress);
    }
  }

  reload(): void {
    this.#isSentByProgram = true;
    // A reload waits until the page's script ends. Only a hung script is stopped first: any other
    // may be saving data.
    const isHung = this.#isHung;
    this.#tell((page) =>
      Promise.all([
        isHung && page.send('Runtime.terminateExecution'),
        page.send('Page.reload', {}),
      ]),
    );
  }

  send(channel: string, payload?: unknown): void {
    this.#put(this.#messages.textForPage({ kind: 'event', channel, payload }));
  }

  get bounds(): Bounds {
    return this.#placement.bounds;
  }
  get isVisible(): boolean {
    return this.#placement.isShown && !this.#isDestroyed;
  }
  get isMinimized(): boolean {
    return this.#placement.state === 'minimized';
  }
  get isMaximized(): boolean {
    return this.#placement.state === 'maximized';
  }
  get isDestroyed(): boolean {
    return this.#isDestroyed;
  }

  show(): Promise<void> {
    const shown = this.#placement.show();
    this.focus();
    return shown;
  }
  hide(): void {
    this.#placement.hide();
  }
  focus(): void {
    this.#tell((page) => page.send('Page.bringToFront'));
  }
  restore(): void {
    this.#placement.setState('normal');
  }
  maximize(): void {
    this.#placement.setState('maximized');
  }
  setFullScreen(fullScreen: boolean): void {
    this.#placement.setState(fullScreen ? 'fullscreen' : 'normal');
  }
  setBounds(bounds: Bounds): void {
    this.#placement.setBounds(bounds);
  }

  close(): void {
    if (this.#targetId !== null) this.#host.close(this.#targetId);
    else if (!this.#isOpened) this.hasClosed();
    else this.#tell(async () => this.close());
  }

  destroy(): void {
    this.close();
    this.hasClosed();
  }

  async printToPdf(options: PdfOptions): Promise<Uint8Array> {
    const page = await this.#page.promise;
    const { data } = await page.send('Page.printToPDF', {
      paperWidth: options.pageSize === 'A4' ? 8.27 : 8.5,
      paperHeight: options.pageSize === 'A4' ? 11.69 : 11,
      marginTop: options.marginsInInches.top,
      marginBottom: options.marginsInInches.bottom,
      marginLeft: options.marginsInInches.left,
      marginRight: options.marginsInInches.right,
      printBackground: options.background,
      displayHeaderFooter: true,
      headerTemplate: options.headerHtml,
      footerTemplate: options.footerHtml,
    });
    return Uint8Array.fromBase64(data);
  }

  // The platform calls the following methods, not the program.

  /** Prepares the page that was opened for this window, before it runs any script. */
  async attach(browser: DevtoolsSession, page: DevtoolsSession, targetId: string): Promise<void> {
    this.#targetId = targetId;
    this.#follow(page);
    await Promise.all([
      page.send('Page.enable'),
      page.send('Runtime.enable'),
      page.send('Inspector.enable'),
      page.send('Runtime.addBinding', { name: 'platformPost' }),
      page.send('Page.addScriptToEvaluateOnNewDocument', { source: bridgeSource(this.#options) }),
      this.#placement.attach(browser, targetId),
    ]);
    this.#page.resolve(page);
    this.#watchOver(page);
  }

  /**
   * Whether the page may navigate to the address. Asks the program through `onNavigationAsked`,
   * unless `load` or `reload` caused the navigation.
   */
  allowsNavigation(browserAddress: string): boolean {
    if (this.#isSentByProgram) {
      this.#isSentByProgram = false;
      return true;
    }
    let isAllowed = true;
    const cancel = () => {
      isAllowed = false;
    };
    this.onNavigationAsked.announce({ address: fromBrowserAddress(browserAddress), cancel });
    return isAllowed;
  }

  /**
   * Blocks input to the current page, as behind a dialog. The returned function ends this, unless
   * another dialog is still open.
   */
  waitBehindDialog(): () => void {
    this.#dialogCount += 1;
    this.#put(this.#messages.textForPage({ kind: 'wait', isWaiting: true }));
    return () => {
      this.#dialogCount -= 1;
      const isWaiting = this.#dialogCount > 0;
      if (!isWaiting) this.#put(this.#messages.textForPage({ kind: 'wait', isWaiting }));
    };
  }

  /** Runs a script in the page and returns its value. */
  async evaluate(expression: string): Promise<unknown> {
    const page = await this.#page.promise;
    const { result, exceptionDetails } = await page.send('Runtime.evaluate', {
      expression,
      returnByValue: true,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.text);
    return result.value;
  }

  hasClosed(): void {
    if (this.#isDestroyed) return;
    this.onClose.announce();
    this.#isDestroyed = true;
    this.onClosed.announce();
  }

  #take(message: FromPage, frameAddress: string | null): void {
    if (message.kind === 'placed') {
      this.#placement.reported(message.bounds, message.on === 'pagehide');
      if (message.on === 'focus') this.onFocused.announce();
    } else if (message.kind === 'used') this.#host.onUsed.announce();
    else if (message.kind === 'close') this.close();
    else {
      // Sends the answer only to the document that asked. The next document numbers its requests
      // from the start again and would take the answer for one of its own.
      const askedBy = this.#documentId;
      this.#messages.take(message, { window: this, frameAddress }, (text) =>
        this.#put(text, askedBy),
      );
    }
  }

  /** Passes a text to the bridge script of a document, unless that document is gone. */
  #put(text: string, documentId = this.#documentId): void {
    if (documentId === null) return;
    const expression = `platformReceive(${JSON.stringify(text)})`;
    this.#tell((page) =>
      page.send('Runtime.evaluate', { expression, uniqueContextId: documentId }),
    );
  }

  #tell(what: (page: DevtoolsSession) => Promise<unknown>): void {
    // Failures are ignored: the page may close at any time, and then the command no longer matters.
    this.#page.promise.then(what).catch(() => {});
  }

  #follow(page: DevtoolsSession): void {
    page.on('Page.frameStartedNavigating', ({ frameId, navigationType }) => {
      const sameDocument = /sameDocument$/i.test(navigationType);
      this.onNavigationStart.announce({ mainFrame: frameId === this.#targetId, sameDocument });
    });
    page.on('Page.frameNavigated', ({ frame }) => {
      this.#frameAddresses.set(frame.id, frame.url);
      if (frame.unreachableUrl) this.#host.onLoadFailed.announce(this);
    });
    // `load` may lead to a place in the same document. That makes no request, so the permission
    // `#isSentByProgram` would remain, and the page could use it later to leave.
    page.on('Page.navigatedWithinDocument', () => {
      this.#isSentByProgram = false;
    });
    page.on('Page.frameDetached', ({ frameId }) => this.#frameAddresses.delete(frameId));
    page.on('Page.loadEventFired', () => {
      this.onLoadFinished.announce();
      if (this.#hasLoaded) return;
      this.#hasLoaded = true;
      this.onReadyToShow.announce();
    });
    page.on('Page.javascriptDialogOpening', () => {
      this.#isAsking = true;
    });
    page.on('Page.javascriptDialogClosed', () => {
      this.#isAsking = false;
    });
    page.on('Page.windowOpen', ({ url, userGesture }) => {
      // Announced only after a click or a key press. Otherwise a page could send away data in the
      // addresses that it opens by itself.
      if (userGesture) this.onNewWindowAsked.announce(fromBrowserAddress(url));
    });

    page.on('Runtime.executionContextCreated', ({ context: { id, uniqueId, auxData } }) => {
      this.#frameOfContext.set(id, auxData.frameId);
      if (auxData.isDefault && auxData.frameId === this.#targetId) this.#documentId = uniqueId;
    });
    page.on('Runtime.executionContextDestroyed', (context) => {
      this.#frameOfContext.delete(context.executionContextId);
      if (context.executionContextUniqueId === this.#documentId) this.#documentId = null;
    });
    page.on('Runtime.executionContextsCleared', () => {
      this.#frameOfContext.clear();
      this.#documentId = null;
    });
    page.on('Inspector.targetCrashed', () => {
      this.#documentId = null;
    });
    page.on('Runtime.bindingCalled', ({ payload, executionContextId }) => {
      const message = readPageMessage(payload);
      if (this.#isDestroyed || !message) return;
      const frameId = this.#frameOfContext.get(executionContextId);
      const address = frameId === undefined ? undefined : this.#frameAddresses.get(frameId);
      const frameAddress = address === undefined ? null : fromBrowserAddress(address);
      this.#take(message, frameAddress);
    });
    page.on('Runtime.consoleAPICalled', ({ type }) => {
      const level = { debug: 0, warning: 2, error: 3, assert: 3 }[type as string] ?? 1;
      this.onConsoleMessage.announce({ level: level as ConsoleMessage['level'] });
    });
    page.on('Runtime.exceptionThrown', () => this.onConsoleMessage.announce({ level: 3 }));
  }

  /**
   * Checks again and again whether the page responds. While it does not, announces `onUnresponsive`
   * every `PATIENCE_MS`, except during `#isAsking` and after the page's process has ended, which
   * `onPageGone` reports.
   */
  #watchOver(page: DevtoolsSession): void {
    const ask = () => {
      if (this.#isDestroyed) return;
      const alarm = setInterval(() => {
        if (this.#isDestroyed || this.#documentId === null || this.#isAsking) return;
        this.#isHung = true;
        this.onUnresponsive.announce();
      }, PATIENCE_MS).unref();
      const answered = () => {
        clearInterval(alarm);
        this.#isHung = false;
        setTimeout(ask, PATIENCE_MS).unref();
      };
      page.send('Runtime.evaluate', { expression: '0' }).then(answered, answered);
    };
    ask();
  }
}

/**
 * Wraps the bridge script for each new document. It runs in the main frame only and receives the
 * `platformPage` argument that `platform/page/bridge.ts` declares. `platformPost` is removed, so
 * that the page's other scripts cannot call it.
 */
function bridgeSource({ bridgeScript, pageArguments = [] }: WindowOptions): string {
  return `(() => {
  const post = globalThis.platformPost;
  delete globalThis.platformPost;
  if (globalThis !== globalThis.top) return;
  const receive = (listener) =>
    Object.defineProperty(globalThis, 'platformReceive', { value: listener });
  ((platformPage) => {
${readFileSync(bridgeScript, 'utf8')}
  })({ arguments: ${JSON.stringify(pageArguments)}, post, receive });
})()`;
}
