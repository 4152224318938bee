import { expect, test } from 'vitest';
import { writeMessage } from '../messageText.ts';
import type { FromPage } from '../pageProtocol.ts';
import { readPageMessage } from './pageMessage.ts';

const bounds = { x: -8, y: 0, width: 960.5, height: 640 };

test.each<FromPage>([
  { kind: 'request', id: 1, channel: 'files:list', values: [undefined, 'a'] },
  { kind: 'sent', channel: 'files:seen', values: [] },
  { kind: 'placed', bounds, on: 'pagehide' },
  { kind: 'used' },
  { kind: 'close' },
])('takes what a bridge sends: $kind', (message) => {
  expect(readPageMessage(writeMessage(message))).toEqual(message);
});

test.each([
  'no message',
  'null',
  '{}',
  '{"value":null}',
  '{"value":{"kind":"open"}}',
  '{"value":{"kind":"request","id":1,"channel":"files:list"}}',
  '{"value":{"kind":"sent","channel":["files:seen"],"values":[]}}',
  '{"value":{"kind":"placed","on":"pagehide"}}',
  '{"value":{"kind":"placed","bounds":{"x":"1","y":0,"width":1,"height":1},"on":"pagehide"}}',
  '{"value":{},"specials":[[["__proto__","polluted"],"absent"]]}',
  '{"value":{"a":null},"specials":[[["a"],"bytes","%"]]}',
])('passes over %s', (text) => {
  expect(readPageMessage(text)).toBeNull();
});
