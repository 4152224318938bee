/*
 * Starts the whole program on a `FakeDesktop` and checks the result in the fake's windows,
 * handlers and messages, in the log file and in `ended`. The services are left out, replaced by
 * stubs that note their calls, or real ones on fake parts. Each test has its own user data folder,
 * but the registry of the primary window and the teardown steps are module state that outlives a
 * test. So the registry is reset each time, and the teardown can run just once here.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DESKTOP_CHANNELS } from '#window-bridge/desktopApi.ts';
import { createAiConnectionsService } from './aiConnections/aiConnectionsService.ts';
import { createIntegrationsService } from './crm/integrationsBridge.ts';
import { createOsKeyProtection } from './keys/osKeyProtection.ts';
import { FakeKeyStore } from './keys/testing/fakeKeyStore.ts';
import type { LibraryStore } from './library/libraryStore.ts';
import { createLibraryService } from './libraryService/libraryBridge.ts';
import type {
  AiConnectionsService,
  IntegrationsService,
  LibraryService,
  OptionalServices,
} from './optionalServices.ts';
// `startServices.ts` is imported here as well. On a busy machine, loading it within a test could
// exceed the test's time limit.
import './startServices.ts';
import { startDesktop } from './startup.ts';
import { registerTeardown } from './teardown.ts';
import { FakeDesktop } from './testing/fakeDesktop.ts';
import type { FakeWindow } from './testing/fakeWindow.ts';
import { setPrimaryWindow } from './windows/registry.ts';

const noServices = async (): Promise<OptionalServices> => ({
  keyProtection: null,
  library: null,
  integrations: null,
  aiConnections: null,
});

/** Logged by each start of a packaged build that may not replace itself. */
const UPDATES_ARE_OFF = ['auto-update-disabled', { reason: 'non-production-build-profile' }];

let folder: string;
const processHandlers = new Map<string | symbol, (error: unknown) => void>();
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'startup-'));
  // Keeps the program's handlers off the test runner's own process. A test calls them from the
  // map, where a later start replaces the handler of the same event.
  vi.spyOn(process, 'on').mockImplementation((event, handler) => {
    processHandlers.set(event, handler);
    return process;
  });
});
afterEach(() => {
  vi.restoreAllMocks();
  // A window left in the registry would pass for the open one in the next test.
  setPrimaryWindow(null);
  rmSync(folder, { recursive: true });
});

/**
 * Each line of the log is one JSON object, of which only the event and its fields are compared.
 * Without `trim`, a line break at the end would leave an empty string, which `JSON.parse` rejects.
 */
const loggedEvents = () =>
  readFileSync(join(folder, 'logs/main-crash.log'), 'utf8')
    .trim()
    .split('\n')
    .map((line) => JSON.parse(line))
    .map(({ event, fields }) => [event, fields]);

test('brings its services up in order, and waits for none of them', async () => {
  const steps: string[] = [];
  const step =
    <T>(name: string, answer: T) =>
    (): T => {
      steps.push(name);
      return answer;
    };
  const desktop = new FakeDesktop(folder);
  desktop.application.onWindowCreated(step('window', undefined));
  // The promise of `registerLibraryBridge` never settles, so a start that waited for the library
  // would run into the time limit.
  const library: LibraryService = {
    registerLibraryBridge: step('library', new Promise(() => {})),
    liveLibraryExportSourceHandle: () => null,
  };
  const idle = Promise.withResolvers<void>();
  const integrations: Partial<IntegrationsService> = {
    registerExternalIntegrationsBridge: step('integrations', { whenIdle: () => idle.promise }),
  };
  const close = vi.fn();
  registerTeardown('library-store', close);
  const aiConnections: Partial<AiConnectionsService> = {
    startActivePlanBridge: step('active plan', undefined),
  };

  await startDesktop(desktop.platform, async () => ({
    keyProtection: {
      reportOsKeyProtection: step('key protection', undefined),
      // Must not be called before the window is created, because a locked keyring would ask for its
      // password first.
      ensureOsKeyProtection: () => Promise.reject(new Error('asked')),
    },
    library,
    integrations: integrations as IntegrationsService,
    aiConnections: aiConnections as AiConnectionsService,
  }));
  expect(steps).toEqual(['key protection', 'library', 'integrations', 'active plan', 'window']);
  expect(loggedEvents()).toEqual([UPDATES_ARE_OFF]);

  // Closing the last window asks for a quit, which is held until `whenIdle` settles. Until then
  // `ended` stays null.
  desktop.openWindows[0]?.close();
  expect(desktop.application.ended).toBeNull();
  idle.resolve();
  await expect.poll(() => desktop.application.ended).toBe('quit');
  // The fake's `quit` does not announce these two events. Both run the teardown, and the second
  // run must find it already done.
  desktop.application.onAboutToQuit.announce();
  desktop.application.onExiting.announce(0);
  expect(close).toHaveBeenCalledOnce();
});

test('a quit while the window still opens is not held', async () => {
  const desktop = new FakeDesktop(folder);
  const keyProtection = createOsKeyProtection(new FakeKeyStore(), 'linux');
  const integrations = createIntegrationsService(desktop.platform, keyProtection);
  await startDesktop(desktop.platform, async () => ({ ...(await noServices()), integrations }));
  // The quit request itself resolves `whenWindowIsThere`. Otherwise, work that waits for the page
  // and the 300 ms after it could keep the quit held.
  desktop.platform.application.quit();
  await expect.poll(() => desktop.application.ended).toBe('quit');
});

test('every method that pages have is answered', async () => {
  const desktop = new FakeDesktop(folder);
  const keyStore = new FakeKeyStore();
  const keyProtection = createOsKeyProtection(keyStore, 'linux');
  // `FakeDesktop` has no key store, so the services get one here. This copy still writes to the
  // same `handlers` as the platform that `startDesktop` gets, so the check below sees both.
  const platform = { ...desktop.platform, keyStore };
  const integrations = createIntegrationsService(platform, keyProtection);
  const aiConnections = createAiConnectionsService(platform);
  const neighbours = { keyProtection, startBackups: () => null, aiConnections, integrations };
  const library = createLibraryService(platform, neighbours);
  await startDesktop(desktop.platform, async () => ({
    ...(await noServices()),
    library,
    integrations,
    aiConnections,
  }));
  // Walks down nested groups until a row has a `channel`. Rows without `parameters` are passed
  // over; for the others, a missing handler adds the method's name, without its group.
  const unanswered = (table: object): string[] =>
    Object.entries(table).flatMap(([method, row]) => {
      if (!('channel' in row)) return unanswered(row);
      return 'parameters' in row && !desktop.handlers.has(row.channel) ? [method] : [];
    });
  expect(unanswered(DESKTOP_CHANNELS)).toEqual([]);
  // The start does not wait for the library, but a request to it does. After this answer, the
  // opening is over and there is a store to close.
  await desktop.ask(desktop.openWindows[0] as FakeWindow, DESKTOP_CHANNELS.library.getOpenStatus);
  // Nothing in this test runs the teardown, so the store is closed by hand before its folder is
  // removed.
  (library.liveLibraryExportSourceHandle() as LibraryStore).close();
});

test('a plan file of a second start reaches the window that is open, or a new one', async () => {
  const plan = join(folder, 'plan.json');
  writeFileSync(plan, '{}');
  const desktop = new FakeDesktop(folder);
  await startDesktop(desktop.platform, noServices);
  const [window] = desktop.openWindows;
  if (!window) throw new Error('No window was opened');
  window.isMinimized = true;
  desktop.application.onSecondStart.announce([plan]);
  const file = { name: 'plan.json', content: '{}' };
  await expect
    .poll(() => window.sent)
    .toEqual([{ channel: 'desktop:plan-file:open-request', payload: file }]);
  expect(window.isMinimized).toBe(false);
  const takePending = () =>
    desktop.handlers.get('desktop:plan-file:get-pending-open')?.({
      window,
      frameAddress: 'planner://app/',
    });
  expect([takePending(), takePending()]).toEqual([file, null]);

  window.close();
  desktop.application.onSecondStart.announce([plan]);
  // Closing took the old window out of the list, so a length of 1 means a new one. The fake works
  // on although it has noted a quit.
  await expect.poll(() => desktop.openWindows).toHaveLength(1);
  expect(takePending()).toEqual(file);
});

test('a page that is lost again and again is left to the person', async () => {
  const desktop = new FakeDesktop(folder);
  await startDesktop(desktop.platform, noServices);
  const [window] = desktop.openWindows;
  if (!window) throw new Error('No window was opened');
  const lose = () =>
    desktop.application.onPageGone.announce({ window, reason: 'crashed', exitCode: 139 });
  lose();
  lose();
  expect([window.reloads, desktop.messageBoxes]).toEqual([2, []]);
  // The first two losses reload the page without asking; the third shows a box. The answer 2 is
  // the index of its Quit button, and must be queued before the loss that shows the box.
  desktop.nextResponses.push(2);
  lose();
  await expect.poll(() => desktop.application.ended).toBe('quit');
  expect(desktop.messageBoxes[0]?.buttons[2]).toBe('Quit');
  expect(loggedEvents()).toContainEqual([
    'render-process-gone',
    { reason: 'crashed', exitCode: 139 },
  ]);
});

test('an exception nobody caught ends the program, a rejection does not', async () => {
  const desktop = new FakeDesktop(folder);
  await startDesktop(desktop.platform, noServices);
  // Only `process.on` is mocked, so the start's listener on `process.stderr` is a real one.
  // Without it, Node would throw the error that is emitted below.
  processHandlers.get('unhandledRejection')?.(new Error('plan of Alex'));
  // The terminal from which the program was started may be gone.
  process.stderr.emit('error', new Error('write EPIPE'));
  expect(desktop.application.ended).toBeNull();
  processHandlers.get('uncaughtException')?.(new Error('plan of Alex'));
  expect(desktop.application.ended).toBe(1);
  expect(loggedEvents()).toEqual([
    UPDATES_ARE_OFF,
    ['unhandled-rejection', {}],
    ['uncaught-exception', {}],
  ]);
});

test('a start that finds the program running opens nothing', async () => {
  const desktop = new FakeDesktop(folder);
  desktop.application.isFirstInstance = false;
  await startDesktop(desktop.platform, noServices);
  // The program asks for readiness only after a successful claim, so a false `isReady` shows that
  // the start stopped before it opened anything.
  expect([desktop.application.ended, desktop.application.isReady]).toEqual(['quit', false]);
});
