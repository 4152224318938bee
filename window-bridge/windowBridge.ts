import { exposeToPage, request, subscribe } from '#platform/page/bridge.ts';
import { lockAtBoot } from './windowLock.ts';

interface Channels {
  readonly [member: string]: string | Channels;
}

/**
 * Inserted by the build: the name of this window's object, and its table. Of each row, the table
 * contains only the channel, because the schemas would bring their library into every page.
 */
declare const __BRIDGE__: { readonly object: string; readonly channels: Channels };

const { object, channels } = __BRIDGE__;
const { inactivityLock, ...members } = membersOn(channels);
exposeToPage(object, { ...members, inactivityLock: Object.assign({}, inactivityLock, lockAtBoot) });

function membersOn(channels: Channels): Record<string, unknown> {
  const members = Object.entries(channels).map(([name, member]) => [
    name,
    typeof member === 'string' ? methodOn(name, member) : membersOn(member),
  ]);
  return Object.fromEntries(members);
}

function methodOn(name: string, channel: string) {
  if (/^on[A-Z]/.test(name)) {
    return (listener: (payload: unknown) => void) => subscribe(channel, listener);
  }
  return (...values: readonly unknown[]) => request(channel, ...values);
}
