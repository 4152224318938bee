import { readFileSync } from 'node:fs';
import { setTimeout as wait } from 'node:timers/promises';
import { createAnnouncer } from '../announcer.ts';
import type { BrowserProcess } from './browserProcess.ts';
import type { BrowserWindows } from './browserWindows.ts';
import type { DevtoolsSession } from './devtoolsConnection.ts';
import { SERVICE_PAGE } from './schemeServer.ts';

/** The messages from `page/watchMachine.js`. */
export type MachineNews =
  | { readonly kind: 'displays' }
  | { readonly kind: 'presence'; readonly isPresent: boolean; readonly isScreenLocked: boolean };

const OPEN_DELAY_MS = 500;
const REOPEN_DELAY_MS = 5_000;

/**
 * A page that no window shows. The browser tells pages what Node cannot learn by itself: what the
 * clipboard holds, whether anybody is at the machine, that a display has come or gone. The page has
 * an origin of its own, so that no page of the program shares its rights.
 */
export class ServicePage {
  #browser: BrowserProcess | null = null;
  #page: Promise<DevtoolsSession> | null = null;
  #openPage: DevtoolsSession | null = null;

  readonly onNews = createAnnouncer<MachineNews>();
  /**
   * Announced when the page has crashed or closed. `onNews` then reports nothing until the page is
   * open again.
   */
  readonly onLost = createAnnouncer<void>();

  constructor(windows: BrowserWindows) {
    // Before its first window, the browser refuses to open a page that no window shows.
    windows.onCreated((window) => {
      // Waits a moment, so that this page does not delay the window that is about to show.
      const open = () => void this.#open().catch(() => {});
      window.onReadyToShow(() => void setTimeout(open, OPEN_DELAY_MS).unref());
    });
  }

  start(browser: BrowserProcess): void {
    this.#browser = browser;
  }

  /** Runs a script in the page and returns its value. */
  async run(expression: string): Promise<unknown> {
    const page = await this.#open();
    const { result, exceptionDetails } = await page.send('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      returnByValue: true,
      userGesture: true,
    });
    if (exceptionDetails) {
      throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    }
    return result.value;
  }

  /**
   * Sends a script to the page before returning, and ignores the result. For a process that is
   * about to end. Does nothing while the page is not open.
   */
  runAtOnce(expression: string): void {
    this.#openPage?.send('Runtime.evaluate', { expression, userGesture: true }).catch(() => {});
  }

  #open(): Promise<DevtoolsSession> {
    if (!this.#browser) throw new Error('The platform was asked for a service before it was ready');
    if (!this.#page) {
      this.#page = open(this.#browser, (news) => this.onNews.announce(news));
      this.#page.then(
        (page) => {
          this.#openPage = page;
          page.onEnded(() => this.#lost());
        },
        () => {
          this.#page = null;
        },
      );
    }
    return this.#page;
  }

  async #lost(): Promise<void> {
    this.#page = null;
    this.#openPage = null;
    this.onLost.announce();
    await wait(REOPEN_DELAY_MS, undefined, { ref: false });
    await this.#open().catch(() => {});
  }
}

async function open(
  { connection }: BrowserProcess,
  take: (news: MachineNews) => void,
): Promise<DevtoolsSession> {
  const { browser } = connection;
  const { targetId } = await browser.send('Target.createTarget', {
    url: 'about:blank',
    hidden: true,
  });
  const { sessionId } = await browser.send('Target.attachToTarget', { targetId, flatten: true });
  const page = connection.session(sessionId);
  page.on('Runtime.bindingCalled', ({ payload }) => take(JSON.parse(payload)));
  page.on('Inspector.targetCrashed', () => {
    browser.send('Target.closeTarget', { targetId }).catch(() => {});
  });
  const { origin } = new URL(SERVICE_PAGE);
  await Promise.all([
    ...PERMISSIONS.map((name) =>
      browser.send('Browser.setPermission', { permission: { name }, setting: 'granted', origin }),
    ),
    // A page can use the clipboard only while it has the focus.
    page.send('Emulation.setFocusEmulationEnabled', { enabled: true }),
    page.send('Inspector.enable'),
    page.send('Runtime.enable'),
    page.send('Runtime.addBinding', { name: 'tellPlatform' }),
  ]);
  await page.send('Page.navigate', { url: SERVICE_PAGE });
  await page.send('Runtime.evaluate', { expression: WATCH_MACHINE });
  return page;
}

const PERMISSIONS = ['clipboard-read', 'clipboard-write', 'idle-detection', 'window-management'];

const WATCH_MACHINE = readFileSync(new URL('../page/watchMachine.js', import.meta.url), 'utf8');
