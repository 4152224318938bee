import type { Bounds } from './windows.ts';

/** What a page's bridge tells the desktop process, in the text form of `messageText`. */
export type FromPage =
  | {
      readonly kind: 'request';
      readonly id: number;
      readonly channel: string;
      readonly values: readonly unknown[];
    }
  | { readonly kind: 'sent'; readonly channel: string; readonly values: readonly unknown[] }
  /** Where the window stands at an event of its page: "resize", "focus", "blur" or "pagehide". */
  | { readonly kind: 'placed'; readonly bounds: Bounds; readonly on: string }
  | { readonly kind: 'used' }
  | { readonly kind: 'close' };

/** What the desktop process tells a page's bridge. */
export type ToPage =
  | { readonly kind: 'answer'; readonly id: number; readonly value: unknown }
  | { readonly kind: 'refusal'; readonly id: number; readonly message: string }
  | { readonly kind: 'event'; readonly channel: string; readonly payload: unknown }
  | { readonly kind: 'wait'; readonly isWaiting: boolean }
  /** A message too long for the way that short ones take: the page reads it from this path. */
  | { readonly kind: 'long'; readonly path: string };

/** Where a bridge script asks and waits for the answer. */
export const BLOCKING_REQUEST_PATH = '/~platform/ask';
export const LONG_MESSAGE_PATH = '/~platform/message/';
