import { expect, test } from 'vitest';
import { DESKTOP_CHANNELS } from './desktopApi.ts';

interface Row {
  readonly name: string;
  readonly channel: string;
  readonly isRequest: boolean;
}

function rowsOf(table: object): Row[] {
  return Object.entries(table).flatMap(([name, member]) =>
    'channel' in member
      ? [{ name, channel: member.channel, isRequest: 'parameters' in member }]
      : rowsOf(member),
  );
}

test('each method has a channel of its own, and a name that tells whether it asks or listens', () => {
  const rows = rowsOf(DESKTOP_CHANNELS);
  const channels = rows.map(({ channel }) => channel);
  expect(channels.filter((channel, place) => channels.indexOf(channel) !== place)).toEqual([]);
  const misnamed = rows.filter(({ name, isRequest }) => /^on[A-Z]/.test(name) === isRequest);
  expect(misnamed).toEqual([]);
});
