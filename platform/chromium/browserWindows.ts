import type { Protocol } from 'devtools-protocol';
import { createAnnouncer } from '../announcer.ts';
import type { ChildGone, PageGone, PageGoneReason } from '../application.ts';
import type { SchemeAnswer } from '../appScheme.ts';
import type { MessageHub } from '../messageHub.ts';
import type { AppWindow, WindowOptions, Windows } from '../windows.ts';
import type { BrowserProcess } from './browserProcess.ts';
import { ChromiumWindow, type WindowHost } from './chromiumWindow.ts';
import type { DevtoolsSession } from './devtoolsConnection.ts';
import { watchHelperProcesses } from './helperProcesses.ts';
import { keepPage } from './keepPage.ts';
import { PrintPreviews } from './printPreviews.ts';
import { fromBrowserAddress } from './schemeAddress.ts';
import type { HeldRequest, SchemeServer } from './schemeServer.ts';

type AnswerAddress = (address: URL) => Promise<SchemeAnswer>;

/** Long, because a browser on a very busy machine may need many seconds. The value is a choice. */
const OPENS_WITHIN_MS = 60_000;

interface PageOfWindow {
  readonly window: ChromiumWindow;
  readonly targetId: string;
  readonly prepared: Promise<void>;
}

/**
 * The windows that one browser shows, and what the browser reports about them and its processes.
 */
export class BrowserWindows implements Windows, WindowHost {
  readonly #messages: MessageHub;
  readonly #windows = new Set<ChromiumWindow>();
  readonly #ownWindows = new Map<ChromiumWindow, AnswerAddress>();
  /**
   * Windows that still wait for the page that the browser was asked to open. The pages may arrive
   * in another order.
   */
  readonly #expected: { readonly window: ChromiumWindow; readonly address: string }[] = [];
  readonly #pages = new Map<string, PageOfWindow>();
  #browser: BrowserProcess | null = null;
  #printPreviews: PrintPreviews | null = null;

  readonly onCreated = createAnnouncer<AppWindow>();
  readonly onAllClosed = createAnnouncer<void>();
  readonly onPageGone = createAnnouncer<PageGone>();
  readonly onChildGone = createAnnouncer<ChildGone>();
  readonly onLoadFailed = createAnnouncer<AppWindow>();
  /** Somebody typed, clicked or scrolled in a window. Dialogs do not report this. */
  readonly onUsed = createAnnouncer<void>();

  constructor(messages: MessageHub) {
    this.#messages = messages;
  }

  get all(): readonly AppWindow[] {
    return [...this.#windows];
  }

  create(options: WindowOptions): AppWindow {
    if (!this.#browser) throw new Error('A window was created before the platform was ready');
    const window = new ChromiumWindow(this, this.#messages, options);
    this.#windows.add(window);
    window.onClosed(() => {
      this.#windows.delete(window);
      if (this.#windows.size === 0) this.onAllClosed.announce();
    });
    this.onCreated.announce(window);
    return window;
  }

  /**
   * Creates a window for the platform itself, such as a dialog. The window is not announced to the
   * program, and `answer` answers all requests of its pages.
   */
  createOwn(options: WindowOptions, answer: AnswerAddress): ChromiumWindow {
    const window = new ChromiumWindow(this, this.#messages, options);
    this.#ownWindows.set(window, answer);
    window.onClosed(() => this.#ownWindows.delete(window));
    return window;
  }

  allowPrintPreviews(areAllowed: boolean): void {
    this.#printPreviews?.allow(areAllowed).catch(() => {});
  }

  /**
   * Closes the program's windows, and waits until the last requests of their pages have been
   * handled.
   */
  async closeAll(): Promise<void> {
    const windows = [...this.#windows];
    const closed = windows.map((window) => new Promise<void>((done) => window.onClosed(done)));
    for (const window of windows) window.close();
    await Promise.all(closed);
    await this.#messages.settled();
  }

  async start(browser: BrowserProcess, scheme: SchemeServer): Promise<void> {
    this.#browser = browser;
    this.#printPreviews = new PrintPreviews(browser.connection);
    const session = browser.connection.browser;
    session.on('Target.attachedToTarget', (attached) => this.#attached(attached));
    session.on('Target.detachedFromTarget', ({ sessionId }) => this.#detached(sessionId));
    session.on('Target.targetCrashed', (crash) => this.#crashed(crash));
    browser.connection.onClosed(() => this.#ended());
    // All commands are sent at once, because waiting for each answer would delay the first window.
    // The browser carries the commands out in this order.
    await Promise.all([
      scheme.serve(session, (request) => this.#answerFirst(request)),
      session.send('Target.setDiscoverTargets', { discover: true }),
      session.send('Target.setAutoAttach', {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
      }),
    ]);
    watchHelperProcesses(session, (type) => this.onChildGone.announce({ type, reason: 'unknown' }));
  }

  open(window: ChromiumWindow, browserAddress: string): void {
    const { href, origin } = new URL(browserAddress);
    const expected = { window, address: href };
    this.#expected.push(expected);
    this.#letKeepData(origin);
    const failed = (exitCode: number) => {
      const index = this.#expected.indexOf(expected);
      if (index < 0) return;
      this.#expected.splice(index, 1);
      this.onChildGone.announce({ type: 'browser', reason: 'launch-failed', exitCode });
      process.stderr.write('The browser could not open a window.\n');
      // The window never appeared, so it counts as closed. Without any open window the program
      // ends.
      window.hasClosed();
    };
    this.#browser?.openWindow(browserAddress, failed);
    // A browser that hangs neither opens the window nor refuses it.
    setTimeout(failed, OPENS_WITHIN_MS, 0).unref();
  }

  /**
   * Lets the pages of an origin ask for storage that the browser does not clear when the disk is
   * full.
   */
  #letKeepData(origin: string): void {
    const permission = { name: 'persistent-storage' };
    this.#browser?.connection.browser
      .send('Browser.setPermission', { permission, setting: 'granted', origin })
      .catch(() => {});
  }

  close(targetId: string): void {
    this.#browser?.connection.browser.send('Target.closeTarget', { targetId }).catch(() => {});
  }

  #attached({ sessionId, targetInfo }: Protocol.Target.AttachedToTargetEvent): void {
    const { connection } = this.#browser as BrowserProcess;
    // A test has attached to a page that already belongs to a window. Without this check, the page
    // would be closed.
    if (this.#pageOf(targetInfo.targetId)) return;
    const page = connection.session(sessionId);
    const isPage = targetInfo.type === 'page';
    const window = isPage && !targetInfo.openerId ? this.#takeExpected(targetInfo.url) : undefined;
    if (window) {
      const { targetId } = targetInfo;
      const prepared = window.attach(connection.browser, page, targetId);
      this.#pages.set(sessionId, { window, targetId, prepared });
      keepPage(page, targetInfo, (address) => window.load(fromBrowserAddress(address)));
      prepared.then(() => letRun(page)).catch(() => {});
      return;
    }
    // Developer tools and page source show what a page hides, so they are closed before they show
    // anything.
    const isTool = /^(devtools|view-source):/.test(targetInfo.url);
    // Any other new page is paused, and its pause blocks the script that opened it. So it must run
    // before it can be closed.
    if (!isTool) letRun(page);
    if (isPage || isTool) this.close(targetInfo.targetId);
  }

  #takeExpected(address: string): ChromiumWindow | undefined {
    const index = this.#expected.findIndex((expected) => expected.address === address);
    return this.#expected.splice(Math.max(index, 0), 1)[0]?.window;
  }

  #detached(sessionId: string): void {
    this.#browser?.connection.endSession(sessionId);
    const page = this.#pages.get(sessionId);
    this.#pages.delete(sessionId);
    page?.window.hasClosed();
  }

  #crashed({ targetId, status, errorCode }: Protocol.Target.TargetCrashedEvent): void {
    const window = this.#pageOf(targetId)?.window;
    if (!window) return;
    const reason = PAGE_GONE_REASONS[status] ?? 'crashed';
    if (this.#ownWindows.has(window)) window.destroy();
    else this.onPageGone.announce({ window, reason, exitCode: errorCode });
  }

  #ended(): void {
    const windows = [...this.#windows];
    if (windows.length > 0) {
      this.onChildGone.announce({ type: 'browser', reason: 'crashed', exitCode: 0 });
    }
    for (const window of [...windows, ...this.#ownWindows.keys()]) window.hasClosed();
  }

  /**
   * Answers requests to the platform itself, and all requests from windows of `createOwn`. Throws
   * if the page may not navigate to the requested address. Null leaves the request to
   * `SchemeServer`.
   */
  async #answerFirst(held: HeldRequest): Promise<SchemeAnswer | null> {
    const { request, frameId, resourceType } = held;
    const page = this.#pageOf(frameId);
    if (!page) return null;
    const { window, prepared } = page;
    if (resourceType === 'Document') {
      // The bridge script must be installed before the document starts.
      await prepared;
      if (!window.allowsNavigation(request.url)) throw new Error('Navigation refused');
    }
    const answerOwn = this.#ownWindows.get(window);
    if (answerOwn) return answerOwn(new URL(fromBrowserAddress(request.url)));
    if (resourceType === 'Document') return null;
    // The browser itself states the origin of a POST request; no page can forge it.
    const origin = request.headers['Origin'];
    const frameAddress = origin === undefined ? null : fromBrowserAddress(origin);
    const { pathname } = new URL(request.url);
    return this.#messages.answerRequest(pathname, request.postData ?? '', { window, frameAddress });
  }

  #pageOf(targetId: string): PageOfWindow | undefined {
    return [...this.#pages.values()].find((page) => page.targetId === targetId);
  }
}

function letRun(page: DevtoolsSession): void {
  page.send('Runtime.runIfWaitingForDebugger').catch(() => {});
}

/** The browser's words for the end of a page process. */
const PAGE_GONE_REASONS: Readonly<Record<string, PageGoneReason>> = {
  normal: 'clean-exit',
  abnormal: 'abnormal-exit',
  killed: 'killed',
  oom: 'oom',
  'evicted for memory': 'oom',
  'failed to launch': 'launch-failed',
  'integrity failure': 'integrity-failure',
};
