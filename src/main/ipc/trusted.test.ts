/*
 * Registers a small table of requests with handleTrusted and calls the registered handlers
 * directly, as different windows and frames. The tests follow its checks: the frame's address, the
 * window's role, then the values passed. The handlers and the list of removals are shared by the
 * tests, while the window roles are reset after each one. The last test is mainly for the type
 * checker.
 */
import { afterEach, expect, test } from 'vitest';
import { z } from 'zod';
import type { AppWindow } from '#platform/windows.ts';
import { type ApiOf, event, request } from '#window-bridge/channelTable.ts';
import { windowLockChannels } from '#window-bridge/inactivityLockApi.ts';
import { FakeDesktop } from '../testing/fakeDesktop.ts';
import {
  clearPresentationWindow,
  setPresentationWindow,
  setPrimaryWindow,
} from '../windows/registry.ts';
import { tellPage } from '../windows/tellPage.ts';
import { handleTrusted } from './trusted.ts';

/**
 * The rows differ in what a misfit leads to: remove has the refusal false as its answer, while
 * rename has none and throws.
 */
const files = {
  list: request('files:list').answers<readonly string[]>(),
  clear: request('files:clear').answers<void>(),
  remove: request('files:remove', z.string(), z.number().optional()).answers<boolean>(false),
  rename: request('files:rename', z.string('no name')).answers<void>(),
  onRemoved: event<string>('files:removed'),
};

/**
 * Empty objects are enough, because windows are compared by identity.
 */
const primary = {} as AppWindow;
const other = {} as AppWindow;
afterEach(() => {
  // The registry outlives a test, and a window still registered as the client's display would be
  // refused files:list.
  setPrimaryWindow(null);
  clearPresentationWindow(other);
});

const { handlers, platform } = new FakeDesktop('/nowhere');
const { messages } = platform;
const removed: unknown[] = [];
handleTrusted(
  messages,
  files,
  {
    list: () => ['a.json'],
    clear: () => {},
    // Push returns the new length, so this answers true whenever it runs, and the list shows which
    // values got through.
    remove: (_sender, name, times) => removed.push(name, times) > 0,
    rename: () => {},
  },
  { primaryOnly: ['clear'] },
);

// What counts is the scheme at the very start of the address. The host after it is free, and the
// scheme further inside a web address does not help.
test.each([
  ['planner://app/plan/1', true],
  ['planner://elsewhere/', true],
  ['https://example.com/planner://app/', false],
  ['file:///home/a/index.html', false],
  ['', false],
  [null, false],
])('a frame of %s is answered: %s', (frameAddress, isAnswered) => {
  // Without a registered handler this gives undefined, which fails both expectations below.
  const call = () => handlers.get('files:list')?.({ window: other, frameAddress });
  if (isAnswered) expect(call()).toEqual(['a.json']);
  else expect(call).toThrow('desktop bridge: untrusted sender for files:list');
});

test('a method can be kept to the primary window', () => {
  setPrimaryWindow(primary);
  const clear = (window: AppWindow) =>
    handlers.get('files:clear')?.({ window, frameAddress: 'planner://app/' });
  expect(clear(primary)).toBeUndefined();
  expect(() => clear(other)).toThrow('desktop bridge: primary window required for files:clear');
});

test("the client's display gets no answer that is not meant for it", () => {
  setPresentationWindow(other);
  // These handlers join the same messages, so one window can be tried on a channel open to it and
  // on a closed one.
  handleTrusted(messages, windowLockChannels, { getLocked: () => true, unlock: () => {} });
  const sender = { window: other, frameAddress: 'planner://app/presentation' };
  expect(handlers.get(windowLockChannels.getLocked.channel)?.(sender)).toBe(true);
  // The list is not kept to the primary window by its options, yet the client's display is refused
  // with the same message.
  expect(() => handlers.get('files:list')?.(sender)).toThrow(
    'desktop bridge: primary window required for files:list',
  );
});

test('a handler gets only values that fit, and a page hears what is wrong with others', () => {
  const ask = (method: string, ...values: unknown[]) =>
    handlers.get(`files:${method}`)?.(
      { window: primary, frameAddress: 'planner://app/' },
      ...values,
    );
  // A number as the name, a text as the count and a missing name each get the refusal false.
  expect([ask('remove', 7), ask('remove', 'a', '1'), ask('remove')]).toEqual([false, false, false]);
  // Just one removal is recorded, so the three misfits above did not reach the handler, and the
  // surplus 'more' was dropped.
  expect([ask('remove', 'a', 1, 'more'), removed]).toEqual([true, ['a', 1]]);
  // The schema's own message takes the place of the general one about invalid input.
  expect(() => ask('rename', null)).toThrow('no name');
});

test('what does not fit its row does not compile', () => {
  // The calls below also run, so they get messages of their own and leave the shared handlers
  // alone. Each expected error fails the type check if its line compiles.
  const { messages } = new FakeDesktop('/nowhere').platform;
  const list = () => ['a.json'];
  const nothing = () => {};
  const fitting = { list, clear: nothing, remove: () => true, rename: nothing };
  const { clear: _, ...incomplete } = fitting;
  // @ts-expect-error: nothing answers `clear`.
  handleTrusted(messages, files, incomplete);
  // @ts-expect-error: `list` must answer with names.
  handleTrusted(messages, files, { ...fitting, list: nothing });
  // @ts-expect-error: `clear` must answer with nothing.
  handleTrusted(messages, files, { ...fitting, clear: list });
  // @ts-expect-error: a page passes nothing to `list`.
  handleTrusted(messages, files, { ...fitting, list: (_sender, path) => [String(path)] });
  // @ts-expect-error: the name is a text.
  handleTrusted(messages, files, { ...fitting, remove: (_sender, name: number) => name > 0 });
  // @ts-expect-error: the listener hears a name.
  tellPage(null, files.onRemoved, 7);
  // @ts-expect-error: the name is missing.
  tellPage(null, files.onRemoved);

  type Files = ApiOf<typeof files>;
  // The calls need something to run on; the types come from the cast.
  const page = { remove: async () => true } as unknown as Files;
  page.remove('a', 1) satisfies Promise<boolean>;
  // @ts-expect-error: it answers whether the file was there.
  page.remove('a') satisfies Promise<string>;
  // @ts-expect-error: without a name nothing is removed.
  page.remove();
  // @ts-expect-error: the refusal must be an answer.
  request('files:move', z.string()).answers<boolean>('no');
});
