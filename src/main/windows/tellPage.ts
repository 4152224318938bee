import type { AppWindow } from '#platform/windows.ts';
import type { EventRow } from '#window-bridge/channelTable.ts';

/** Tells the page of a window, if there is one, what the listeners of an `on…` method hear. */
export function tellPage<Payload>(
  window: AppWindow | null,
  { channel }: EventRow<Payload>,
  ...[payload]: [Payload] extends [undefined] ? [] : [NoInfer<Payload>]
): void {
  window?.send(channel, payload);
}
