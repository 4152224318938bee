import { request, subscribe } from '#platform/page/bridge.ts';
import type { Channels } from './channelTypes.ts';

type Bridged = (...values: never[]) => Promise<unknown> | (() => void);

/** The methods that ask the desktop process something, and those that listen to it. */
type BridgedMethods<Api> = {
  readonly [Name in keyof Api as Api[Name] extends Bridged ? Name : never]: Api[Name];
};

/** Makes the methods of an interface out of their channels. */
export function methodsOn<Api>(channels: Channels<Api>): BridgedMethods<Api> {
  const methods = Object.entries(channels).flatMap(([name, channel]) =>
    typeof channel === 'string' ? [[name, methodOn(name, channel)]] : [],
  );
  return Object.fromEntries(methods);
}

function methodOn(name: string, channel: string) {
  if (/^on[A-Z]/.test(name)) {
    return (listener: (payload: unknown) => void) => subscribe(channel, listener);
  }
  return (...values: readonly unknown[]) => request(channel, ...values);
}
