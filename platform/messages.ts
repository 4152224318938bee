import type { Unsubscribe } from './announcer.ts';
import type { AppWindow } from './windows.ts';

/**
 * What the bridge scripts of the windows ask and tell the desktop process; `AppWindow.send` is the
 * way back. Values arrive as copies: JSON values, bytes, and absent values that stay apart from
 * null. One window's messages are handled in the order in which it sent them, also those that it
 * sends while it closes.
 */
export interface Messages {
  /** Answers the requests on a channel. Handling a channel again replaces its handler. */
  handle(channel: string, handler: MessageHandler): void;
  /** Answers a bridge script that waits; the handler must answer at once. */
  handleBlocking(channel: string, handler: MessageHandler): void;
  onSent(channel: string, listener: MessageHandler): Unsubscribe;
}

/** What a handler throws reaches the page as an error with the same text. */
export type MessageHandler = (sender: MessageSender, ...values: readonly unknown[]) => unknown;

export interface MessageSender {
  readonly window: AppWindow;
  /** The address of the calling frame, or null when the frame is gone. */
  readonly frameAddress: string | null;
}
