import { afterEach, expect, test } from 'vitest';
import type { AppWindow } from '#platform/windows.ts';
import { DESKTOP_CHANNELS } from '#window-bridge/channels.ts';
import type { Channels, EachItsOwn } from '#window-bridge/channelTypes.ts';
import { FakeDesktop } from '../testing/fakeDesktop.ts';
import { setPrimaryWindow } from '../windows/registry.ts';
import { tellPage } from './tellPage.ts';
import { handleTrusted } from './trusted.ts';

interface Files {
  list(): Promise<readonly string[]>;
  clear(): Promise<void>;
}
const files: Channels<Files> = { list: 'files:list', clear: 'files:clear' };

const primary = {} as AppWindow;
const other = {} as AppWindow;
afterEach(() => setPrimaryWindow(null));

const { handlers, platform } = new FakeDesktop('/nowhere');
const { messages } = platform;
handleTrusted(
  messages,
  files,
  { list: () => ['a.json'], clear: () => {} },
  { primaryOnly: ['clear'] },
);

test.each([
  ['planner://app/plan/1', true],
  ['planner://elsewhere/', true],
  ['https://example.com/planner://app/', false],
  ['file:///home/a/index.html', false],
  ['', false],
  [null, false],
])('a frame of %s is answered: %s', (frameAddress, isAnswered) => {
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

test('what does not fit its method does not compile', () => {
  const { messages } = new FakeDesktop('/nowhere').platform;
  const list = () => ['a.json'];
  const clear = () => {};
  // @ts-expect-error: nothing answers `clear`.
  handleTrusted(messages, files, { list });
  // @ts-expect-error: `list` must answer with names.
  handleTrusted(messages, files, { list: clear, clear });
  // @ts-expect-error: `clear` must answer with nothing.
  handleTrusted(messages, files, { list, clear: list });
  // @ts-expect-error: a page passes nothing to `list`.
  handleTrusted(messages, files, { list: (_sender, path) => [String(path)], clear });

  const shared = { list: 'files:list', clear: 'files:list' } as const;
  // @ts-expect-error: both would be answered by the handler of one.
  shared satisfies EachItsOwn<typeof shared>;

  // @ts-expect-error: the listener hears a file.
  tellPage(null, DESKTOP_CHANNELS.onOpenPlanFileRequest, 'a.json');
});
