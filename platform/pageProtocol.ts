import type { Bounds } from './windows.ts';

/**
 * Messages from a page's bridge script to the desktop process, in the text form of
 * `messageText.ts`.
 */
export type FromPage =
  | {
      readonly kind: 'request';
      readonly id: number;
      readonly channel: string;
      readonly values: readonly unknown[];
    }
  | { readonly kind: 'sent'; readonly channel: string; readonly values: readonly unknown[] }
  /**
   * The window's bounds, sent at these events of its page: "resize", "focus", "blur" and
   * "pagehide".
   */
  | { readonly kind: 'placed'; readonly bounds: Bounds; readonly on: string }
  | { readonly kind: 'used' }
  | { readonly kind: 'close' };

/** Messages from the desktop process to a page's bridge script. */
export type ToPage =
  | { readonly kind: 'answer'; readonly id: number; readonly value: unknown }
  | { readonly kind: 'refusal'; readonly id: number; readonly message: string }
  | { readonly kind: 'event'; readonly channel: string; readonly payload: unknown }
  | { readonly kind: 'wait'; readonly isWaiting: boolean }
  /**
   * Stands for a message that is too long to be put into the page. The page fetches it from this
   * path.
   */
  | { readonly kind: 'long'; readonly path: string };

/** The path to which `requestBlocking` sends its requests. */
export const BLOCKING_REQUEST_PATH = '/~platform/ask';
export const LONG_MESSAGE_PATH = '/~platform/message/';
