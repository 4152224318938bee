import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import type { BrowserWindows } from './chromium/browserWindows.ts';
import { handToRunningBrowser } from './chromium/runningBrowser.ts';
import type { DesktopPlatform } from './desktopPlatform.ts';
import type { MessageSender } from './messages.ts';
import { TestDesktop } from './testing/testDesktop.ts';

let desktop: TestDesktop;
let platform: DesktopPlatform;

beforeAll(async () => {
  desktop = await TestDesktop.open();
  platform = desktop.platform;
}, 60_000);
afterEach(() => desktop.closeWindows());
afterAll(() => desktop.close());

test('serves pages and workers at a secure origin whose storage lasts, behind the bridge', async () => {
  const first = await desktop.openWindow();
  expect(first.started).toEqual({
    greeting: { pageArguments: ['--first', '--second'], from: 'planner://app/' },
    worker: 'imported and fetched',
    kept: null,
    isSecureContext: true,
    leftovers: 'undefined',
  });
  const second = await desktop.openWindow();
  expect(second.started).toMatchObject({ kept: 'yes' });
});

test('answers requests in order, with values, bytes and the exact text of an error', async () => {
  const { window } = await desktop.openWindow();
  const order: unknown[] = [];
  platform.messages.handle('test:echo', async (sender: MessageSender, value) => {
    order.push(value instanceof Uint8Array ? value.length : sender.frameAddress);
    return { value };
  });
  platform.messages.handle('test:refuse', () => {
    throw new Error('Die Datei „Plan“ fehlt');
  });
  platform.messages.handle('test:uncopied', () => new Map());
  const answer = await desktop.run(
    window,
    `const bytes = new Uint8Array(4_000_000).fill(7);
     const [a, b] = await Promise.all([
       bridge.request('test:echo', bytes), bridge.request('test:echo', undefined)]);
     const refusal = await bridge.request('test:refuse').catch((error) => error.message);
     const lost = await bridge.request('test:uncopied').catch((error) => error.message);
     return [a.value.length, a.value[3_999_999], 'value' in b, b.value, refusal, lost];`,
  );
  expect(answer).toEqual([
    4_000_000,
    7,
    true,
    undefined,
    'Die Datei „Plan“ fehlt',
    expect.stringContaining('cannot carry a Map'),
  ]);
  expect(order).toEqual([4_000_000, 'planner://app/']);
});

test('a listener that fails keeps no message from the others', async () => {
  const { window } = await desktop.openWindow();
  await desktop.run(
    window,
    `bridge.subscribe('test:fail', () => { throw new Error('page fault'); });`,
  );
  window.send('test:fail');
  expect(await desktop.run(window, 'return 1')).toBe(1);
});

test('keeps a page from leaving and from opening windows, and tells where it wanted to go', async () => {
  const { window } = await desktop.openWindow();
  const asked: string[] = [];
  window.onNavigationAsked(({ address, cancel }) => {
    asked.push(address);
    cancel();
  });
  window.onNewWindowAsked((address) => asked.push(address));
  const count = platform.windows.all.length;
  // This navigates within the document, and must not count as permission to leave the page.
  window.load('planner://app/#part');
  await desktop.run(window, `location.href = 'https://example.com/away';`);
  await expect.poll(() => asked).toEqual(['https://example.com/away']);
  await desktop.run(
    window,
    `open('https://example.com/unasked');
     onkeydown = () => open('https://example.com/beside');`,
  );
  await (await desktop.page()).send('Input.dispatchKeyEvent', { type: 'keyDown', key: 'a' });
  await expect
    .poll(() => asked)
    .toEqual(['https://example.com/away', 'https://example.com/beside']);
  expect(await desktop.run(window, 'return document.title')).toBe('Test');
  expect(platform.windows.all.length).toBe(count);
});

test('a page cannot call another browser, which the port that leads nowhere would not stop', async () => {
  const { window } = await desktop.openWindow();
  const waysOut = await desktop.run(
    window,
    `const found = [];
     const call = new RTCPeerConnection();
     call.createDataChannel('plan');
     await new Promise((done) => {
       call.onicecandidate = ({ candidate }) => (candidate ? found.push(candidate.candidate) : done());
       call.setLocalDescription();
     });
     return found;`,
  );
  expect(waysOut).toEqual([]);
});

test.each([
  `location.href = 'about:blank'`,
  `location.replace(URL.createObjectURL(new Blob(['<p>Elsewhere'], { type: 'text/html' })))`,
])('a page that leaves without a request comes back: %s', async (leave) => {
  const { window } = await desktop.openWindow();
  const started = desktop.next('test:started');
  await desktop.run(window, `setTimeout(() => { ${leave} })`);
  expect(await started).toMatchObject({ kept: 'yes' });
  expect(await desktop.run(window, 'return location.pathname')).toBe('/');
});

test('a page that is left while it makes its database does not keep the next one from it', async () => {
  const { window } = await desktop.openWindow();
  const restarted = desktop.next('test:started');
  await desktop.run(window, `location.href = '/?next'; indexedDB.open('new', 1)`);
  await restarted;
  const open = `
    const request = indexedDB.open('new', 1);
    return new Promise((resolve) => { request.onsuccess = () => resolve('open'); });
  `;
  expect(await desktop.run(window, open)).toBe('open');
});

test('a window whose page is stopped at its very start opens all the same', async () => {
  let stops = 0;
  desktop.browser.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
    if (targetInfo.type !== 'page' || stops > 0) return;
    stops += 1;
    // This is what the browser does when somebody presses Escape.
    void desktop.connection.session(sessionId).send('Page.stopLoading');
  });
  const { started } = await desktop.openWindow();
  expect(started).toMatchObject({ isSecureContext: true });
  expect(stops).toBe(1);
});

test('the browser shows neither its developer tools nor the source of a page', async () => {
  await desktop.openWindow();
  const { browser } = desktop;
  const { targetInfos } = await browser.send('Target.getTargets');
  const { url = '', targetId = '' } = targetInfos.find(({ type }) => type === 'page') ?? {};
  const opened: string[] = [];
  browser.on('Target.targetCreated', ({ targetInfo }) => opened.push(targetInfo.url));
  for (const [tool, open] of [
    ['devtools:', () => browser.send('Target.openDevTools', { targetId })],
    ['view-source:', () => browser.send('Target.createTarget', { url: `view-source:${url}` })],
  ] as const) {
    await open();
    await expect.poll(() => opened, soon).toContainEqual(expect.stringContaining(tool));
    await expect.poll(() => isShown(tool), soon).toBe(false);
  }
});

test('a print preview closes when none is allowed, and lets its page go on', async () => {
  const { window } = await desktop.openWindow();
  const print = () => desktop.run(window, 'print(); return "went on"');
  const printed = print();
  await expect.poll(() => isShown('chrome://print/'), soon).toBe(true);
  platform.windows.allowPrintPreviews(false);
  onTestFinished(() => platform.windows.allowPrintPreviews(true));
  expect(await printed).toBe('went on');
  expect(await print()).toBe('went on');
  await expect.poll(() => isShown('chrome://print/'), soon).toBe(false);
});

const soon = { timeout: 20_000, interval: 20 };

async function isShown(address: string): Promise<boolean> {
  const { targetInfos } = await desktop.browser.send('Target.getTargets');
  return targetInfos.some(({ url }) => url.startsWith(address));
}

test('shows a hidden window where it was asked to stand', async () => {
  const { window } = await desktop.openWindow();
  const place = 'return [screenX, screenY, outerWidth, outerHeight, document.visibilityState]';
  expect(await desktop.run(window, place)).toContain('hidden');
  window.show();
  await expect.poll(() => desktop.run(window, place)).toEqual([60, 40, 800, 600, 'visible']);
  window.setBounds({ x: 100, y: 90, width: 900, height: 700 });
  await expect.poll(() => desktop.run(window, place)).toEqual([100, 90, 900, 700, 'visible']);
  expect(String.fromCharCode(...(await window.printToPdf(PDF)).slice(0, 5))).toBe('%PDF-');
});

test.runIf(process.platform !== 'win32')(
  'a running browser takes a command line without a second launch, even if it is slow',
  async () => {
    const profile = join(platform.application.userDataFolder, 'browser-profile');
    const hand = () => handToRunningBrowser(profile, ['browser', '--no-startup-window']);
    expect(await hand()).toBe(true);
    expect(await handToRunningBrowser(join(profile, 'none'), ['browser'])).toBe(false);

    const { processInfo } = await desktop.browser.send('SystemInfo.getProcessInfo');
    const { id = 0 } = processInfo.find(({ type }) => type === 'browser') ?? {};
    process.kill(id, 'SIGSTOP');
    const taken = hand();
    await wait(3_000);
    process.kill(id, 'SIGCONT');
    expect(await taken).toBe(true);
  },
);

test('a window keeps its place when its page starts anew', async () => {
  const { window } = await desktop.openWindow();
  window.show();
  const place = { x: 60, y: 40, width: 800, height: 600 };
  const settled = () =>
    desktop.run(
      window,
      `return new Promise((done) => requestAnimationFrame(() => setTimeout(done)))`,
    );
  await settled();
  const started = desktop.next('test:started');
  window.reload();
  await started;
  // The browser tells a new page its size only with the first frame.
  await settled();
  await desktop.browser.send('Browser.getVersion');
  expect(window.bounds).toEqual(place);
});

const PDF = {
  pageSize: 'A4',
  marginsInInches: { top: 0.5, bottom: 0.6, left: 0.5, right: 0.5 },
  background: true,
  headerHtml: '<span></span>',
  footerHtml: '<span></span>',
} as const;

test.each(['program', 'page'])(
  'a window closed by the %s sends its last words first',
  async (by) => {
    const { window } = await desktop.openWindow();
    const events: unknown[] = [];
    const stop = platform.messages.onSent('test:last-words', (_sender, words) => {
      events.push((words as string).length);
    });
    const closed = new Promise<void>((done) => window.onClosed(done));
    window.onClose(() => events.push('close', window.bounds.width));
    window.onClosed(() => events.push('closed', window.isDestroyed));
    if (by === 'page') await desktop.run(window, 'setTimeout(close, 10)');
    else window.close();
    await closed;
    stop();
    expect(events).toEqual([300_000, 'close', 800, 'closed', true]);
  },
);

test('closing all windows waits for what their pages asked at the end', async () => {
  const { window } = await desktop.openWindow();
  let isSaved = false;
  platform.messages.handle('test:save', async () => {
    await new Promise((done) => setTimeout(done, 100));
    isSaved = true;
  });
  await desktop.run(window, `addEventListener('pagehide', () => bridge.request('test:save'))`);
  await (platform.windows as BrowserWindows).closeAll();
  expect(isSaved).toBe(true);
});

test('gives an answer only to the page that asked, not to the one that took its place', async () => {
  const { window } = await desktop.openWindow();
  const late = Promise.withResolvers<string>();
  const asked = new Promise<void>((done) => {
    platform.messages.handle('test:late', () => {
      done();
      return late.promise;
    });
  });
  platform.messages.handle('test:own', async () => {
    late.resolve('for the page before');
    await desktop.run(window, 'return 1');
    return 'own';
  });
  await desktop.run(window, `void bridge.request('test:late')`);
  await asked;
  const started = desktop.next('test:started');
  window.reload();
  await started;
  expect(await desktop.run(window, `return bridge.request('test:own')`)).toBe('own');
});

test('tells of a page that hangs as long as it does, and not of one that is gone', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const { window } = await desktop.openWindow();
  const hung = vi.fn();
  window.onUnresponsive(hung);
  const patience = 30_000;
  await desktop.run(window, 'return 1');
  await signalPages('SIGSTOP');
  vi.advanceTimersByTime(patience);
  expect(hung).not.toHaveBeenCalled();
  vi.advanceTimersByTime(2 * patience);
  expect(hung).toHaveBeenCalledTimes(2);

  const gone = new Promise((done) => platform.application.onPageGone(done));
  await signalPages('SIGKILL');
  await gone;
  vi.advanceTimersByTime(5 * patience);
  expect(hung).toHaveBeenCalledTimes(2);
});

test('reports a page whose process is gone, and brings it back', async () => {
  const { window } = await desktop.openWindow();
  const gone = new Promise((done) => platform.application.onPageGone(done));
  await signalPages('SIGKILL');
  expect(await gone).toMatchObject({ window, reason: 'killed', exitCode: 9 });
  const started = desktop.next('test:started');
  window.reload();
  expect(await started).toMatchObject({ kept: 'yes' });
});

async function signalPages(signal: NodeJS.Signals): Promise<void> {
  const pages = await pageProcesses();
  for (const id of pages) process.kill(id, signal);
  if (signal === 'SIGSTOP') return;
  // Waits until the browser has noticed that the processes are gone. Otherwise it could use one of
  // them for the next page.
  await expect
    .poll(async () => (await pageProcesses()).some((id) => pages.includes(id)))
    .toBe(false);
}

async function pageProcesses(): Promise<number[]> {
  const { processInfo } = await desktop.browser.send('SystemInfo.getProcessInfo');
  return processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => id);
}
