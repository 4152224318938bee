import { request, subscribe } from '#platform/page/bridge.ts';

// The desktop process answers each channel with what the interface of the bridge says of it.

export function ask<Answer>(channel: string, ...values: readonly unknown[]): Promise<Answer> {
  return request(channel, ...values) as Promise<Answer>;
}

export function hear<Payload>(channel: string, listener: (payload: Payload) => void): () => void {
  return subscribe(channel, (payload) => listener(payload as Payload));
}
