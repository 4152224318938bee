import type { AppWindow } from '#platform/windows.ts';
import type { Channel } from '#window-bridge/channelTypes.ts';

type Subscription<Payload extends readonly unknown[]> = (
  listener: (...payload: Payload) => void,
) => () => void;

/** Tells the page of a window, if there is one, what the listeners of an `on…` method hear. */
export function tellPage<Payload extends readonly unknown[]>(
  window: AppWindow | null,
  channel: Channel<Subscription<Payload>>,
  ...[payload]: NoInfer<Payload>
): void {
  window?.send(channel, payload);
}
