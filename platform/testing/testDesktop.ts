import { subscribe } from 'node:diagnostics_channel';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { build } from 'vite';
import type { DevtoolsConnection, DevtoolsSession } from '../chromium/devtoolsConnection.ts';
import { createDesktopPlatform } from '../createDesktopPlatform.ts';
import type { DesktopPlatform } from '../desktopPlatform.ts';
import type { AppWindow } from '../windows.ts';
import { openVirtualDisplay } from './virtualDisplay.ts';

const FILES: Record<string, [type: string, text: string]> = {
  '/': ['text/html', '<title>Test</title><script type="module" src="/page.js"></script>'],
  '/page.js': [
    'text/javascript',
    `const worker = new Worker('/worker.js', { type: 'module' });
     const answer = new Promise((done) => worker.onmessage = (event) => done(event.data));
     const kept = localStorage.getItem('kept');
     localStorage.setItem('kept', 'yes');
     bridge.subscribe('test:run', async ({ id, script }) => {
       const value = await new (async () => {}).constructor(script)().catch(String);
       bridge.send('test:ran', { id, value });
     });
     bridge.send('test:started', {
       greeting: bridge.greeting, worker: await answer, kept, isSecureContext,
       leftovers: typeof platformPost,
     });`,
  ],
  '/worker.js': [
    'text/javascript',
    `import { part } from '/part.js'; postMessage(part + await (await fetch('/data.txt')).text());`,
  ],
  '/part.js': ['text/javascript', `export const part = 'imported and ';`],
  '/data.txt': ['text/plain', 'fetched'],
};

/** The platform with a real browser, and with pages that run what a test says. */
export class TestDesktop {
  readonly platform: DesktopPlatform;
  /** The platform's own connection to the browser, to simulate what a user or a fault does. */
  readonly connection: DevtoolsConnection;
  readonly #folder: string;
  readonly #closeDisplay: () => void;
  #lastScript = 0;
  #browserEnd: Promise<void> | null = null;

  static async open(): Promise<TestDesktop> {
    const folder = mkdtempSync(join(tmpdir(), 'platform-'));
    const display = await openVirtualDisplay();
    process.env['DISPLAY'] = display.name;
    await buildBridge(folder);
    const connected = new Promise((done) => subscribe('platform.browser-connected', done));
    const platform = createDesktopPlatform({
      name: 'Platform test',
      version: '1',
      hasSealed: () => false,
    });
    platform.application.moveUserDataFolder(join(folder, 'user-data'));
    serveTestPages(platform);
    await platform.application.whenReady();
    const connection = (await connected) as DevtoolsConnection;
    return new TestDesktop(platform, connection, folder, display.close);
  }

  private constructor(
    platform: DesktopPlatform,
    connection: DevtoolsConnection,
    folder: string,
    closeDisplay: () => void,
  ) {
    this.platform = platform;
    this.connection = connection;
    this.#folder = folder;
    this.#closeDisplay = closeDisplay;
  }

  get browser(): DevtoolsSession {
    return this.connection.browser;
  }

  async openWindow(): Promise<{ window: AppWindow; started: unknown }> {
    const started = this.next('test:started');
    const window = this.platform.windows.create({
      bounds: { x: 60, y: 40, width: 800, height: 600 },
      bridgeScript: join(this.#folder, 'bridge.js'),
      pageArguments: ['--first', '--second'],
    });
    const ready = new Promise<void>((done) => window.onReadyToShow(done));
    window.load('planner://app/');
    await ready;
    return { window, started: await started };
  }

  /** The next message that a page sends on a channel. */
  next(channel: string): Promise<unknown> {
    return new Promise((done) => {
      const stop = this.platform.messages.onSent(channel, (_sender, value) => {
        stop();
        done(value);
      });
    });
  }

  /** Runs a script in the page of a window and returns its result. */
  run(window: AppWindow, script: string): Promise<unknown> {
    this.#lastScript += 1;
    const id = this.#lastScript;
    window.send('test:run', { id, script });
    return new Promise((done) => {
      const stop = this.platform.messages.onSent('test:ran', (_sender, answer) => {
        if ((answer as { id: number }).id !== id) return;
        stop();
        done((answer as { value: unknown }).value);
      });
    });
  }

  /** The page of the only window, to simulate a user's input in it. */
  async page(): Promise<DevtoolsSession> {
    const { targetInfos } = await this.browser.send('Target.getTargets');
    const targetId = targetInfos.find(({ type }) => type === 'page')?.targetId ?? '';
    const attached = { targetId, flatten: true };
    const { sessionId } = await this.browser.send('Target.attachToTarget', attached);
    return this.connection.session(sessionId);
  }

  async closeWindows(): Promise<void> {
    const { windows } = this.platform;
    for (const window of windows.all) window.close();
    while (windows.all.length > 0) await wait(10);
  }

  async close(): Promise<void> {
    await this.endBrowser();
    rmSync(this.#folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 200 });
    this.#closeDisplay();
  }

  /**
   * Closes the browser and waits until its process has ended, because it writes to its profile
   * until then.
   */
  endBrowser(): Promise<void> {
    this.#browserEnd ??= this.#endBrowser();
    return this.#browserEnd;
  }

  async #endBrowser(): Promise<void> {
    const { processInfo } = await this.browser.send('SystemInfo.getProcessInfo');
    const processId = processInfo.find(({ type }) => type === 'browser')?.id ?? 0;
    await this.browser.send('Browser.close');
    while (isRunning(processId)) await wait(20);
  }
}

async function buildBridge(folder: string): Promise<void> {
  await build({
    configFile: false,
    logLevel: 'error',
    publicDir: false,
    build: {
      outDir: folder,
      target: 'esnext',
      lib: {
        entry: join(import.meta.dirname, '../page/bridgeForTests.ts'),
        name: 'bridge',
        formats: ['iife'],
        fileName: () => 'bridge.js',
      },
    },
  });
}

function serveTestPages({ appScheme, messages }: DesktopPlatform): void {
  appScheme.register('planner');
  appScheme.handle(async ({ host, pathname }) => {
    const [type, text] = (host === 'app' && FILES[pathname]) || ['text/plain', ''];
    return { status: text ? 200 : 404, headers: { 'Content-Type': type }, body: text };
  });
  messages.handleBlocking('test:greeting', (sender, pageArguments) => ({
    pageArguments,
    from: sender.frameAddress,
  }));
}

function isRunning(processId: number): boolean {
  try {
    process.kill(processId, 0);
    return true;
  } catch {
    return false;
  }
}
