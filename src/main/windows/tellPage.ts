import type { AppWindow } from '#platform/windows.ts';
import type { EventRow } from '#window-bridge/channelTable.ts';

/**
 * Sends an event to the page of a window, which passes it to the listeners of the matching `on…`
 * method. Does nothing without a window.
 */
export function tellPage<Payload>(
  window: AppWindow | null,
  { channel }: EventRow<Payload>,
  ...[payload]: [Payload] extends [undefined] ? [] : [NoInfer<Payload>]
): void {
  window?.send(channel, payload);
}
