import type { Unsubscribe } from './announcer.ts';
import type { AppWindow } from './windows.ts';

/**
 * Receives requests and messages from the bridge scripts of the windows. `AppWindow.send` is for
 * the other direction. Values arrive as copies: JSON values, bytes, numbers such as infinity, and
 * undefined, which does not turn into null. One window's messages are handled in the order in which
 * it sent them, including those that it sends while it closes, unless `destroy` closes it.
 */
export interface Messages {
  /** Answers the requests on a channel. Handling a channel again replaces its handler. */
  handle(channel: string, handler: MessageHandler): void;
  /**
   * Answers requests that block the page until the answer arrives. The handler must return the
   * answer itself, not a promise.
   */
  handleBlocking(channel: string, handler: MessageHandler): void;
  onSent(channel: string, listener: MessageHandler): Unsubscribe;
}

/** What the handler of a request throws reaches the page as an error with the same text. */
export type MessageHandler = (sender: MessageSender, ...values: readonly unknown[]) => unknown;

export interface MessageSender {
  readonly window: AppWindow;
  /**
   * The address of the calling frame, or null if it is unknown, for example because the frame is
   * gone. For a blocking request, this is only the frame's origin.
   */
  readonly frameAddress: string | null;
}
