import { afterEach, expect, test } from 'vitest';
import type { MessageHandler, Messages } from '#platform/messages.ts';
import type { AppWindow } from '#platform/windows.ts';
import { setPrimaryWindow } from '../windows/registry.ts';
import { handleTrusted } from './trusted.ts';

const primary = {} as AppWindow;
const other = {} as AppWindow;
afterEach(() => setPrimaryWindow(null));

/** The handler as it is registered, with its checks in front. */
function registered(options: { primaryOnly?: boolean }): MessageHandler {
  let handler: MessageHandler = () => 'nothing registered';
  const messages = {
    handle: (_channel, given) => {
      handler = given;
    },
  } as Partial<Messages> as Messages;
  handleTrusted(messages, 'desktop:x:y', (_sender, value) => value, options);
  return handler;
}

test.each([
  ['planner://app/plan/1', true],
  ['planner://elsewhere/', true],
  ['https://example.com/planner://app/', false],
  ['file:///home/a/index.html', false],
  ['', false],
  [null, false],
])('a frame of %s is answered: %s', (frameAddress, isAnswered) => {
  const call = () => registered({})({ window: other, frameAddress }, 7);
  if (isAnswered) expect(call()).toBe(7);
  else expect(call).toThrow('desktop bridge: untrusted sender for desktop:x:y');
});

test('a channel can be kept to the primary window', () => {
  setPrimaryWindow(primary);
  const handler = registered({ primaryOnly: true });
  const frameAddress = 'planner://app/';
  expect(handler({ window: primary, frameAddress }, 7)).toBe(7);
  expect(() => handler({ window: other, frameAddress }, 7)).toThrow(
    'desktop bridge: primary window required for desktop:x:y',
  );
});
