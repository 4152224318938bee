/**
 * The page's side of the messages with the desktop process, for bridge scripts. These run before
 * the page's own scripts and expose to the page only what it may call.
 */

import type { Unsubscribe } from '../announcer.ts';
import { readMessage, writeMessage } from '../messageText.ts';
import { BLOCKING_REQUEST_PATH, type FromPage, type ToPage } from '../pageProtocol.ts';

/** The one argument of the function that the platform wraps around a bridge script. */
declare const platformPage: {
  readonly arguments: readonly string[];
  post(text: string): void;
  receive(listener: (text: string) => void): void;
};

export const pageArguments = platformPage.arguments;

/** Puts an object of the bridge into the page, where scripts cannot replace it. */
export function exposeToPage(name: string, api: object): void {
  Object.defineProperty(globalThis, name, { value: Object.freeze(api), enumerable: true });
}

export function request(channel: string, ...values: readonly unknown[]): Promise<unknown> {
  lastRequestId += 1;
  const answer = Promise.withResolvers<unknown>();
  waiting.set(lastRequestId, answer);
  post({ kind: 'request', id: lastRequestId, channel, values });
  return answer.promise;
}

export function send(channel: string, ...values: readonly unknown[]): void {
  post({ kind: 'sent', channel, values });
}

/** Blocks the page until the desktop process has answered. Only for what the first paint needs. */
export function requestBlocking(channel: string, ...values: readonly unknown[]): unknown {
  const call = new XMLHttpRequest();
  call.open('POST', BLOCKING_REQUEST_PATH, false);
  call.send(writeMessage({ channel, values }));
  if (call.status !== 200) throw new Error(call.responseText);
  return readMessage(call.responseText);
}

export function subscribe(channel: string, listener: (payload: unknown) => void): Unsubscribe {
  const registered = { channel, listener };
  subscriptions.add(registered);
  return () => subscriptions.delete(registered);
}

let lastRequestId = 0;
const waiting = new Map<number, PromiseWithResolvers<unknown>>();
const subscriptions = new Set<{ channel: string; listener: (payload: unknown) => void }>();

function post(message: FromPage): void {
  platformPage.post(writeMessage(message));
}

let lastTaken = Promise.resolve();

/**
 * Handles messages in the order in which they were sent, even if the page must fetch one of them
 * first.
 */
function receive(text: string): void {
  lastTaken = lastTaken
    .then(() => read(text))
    .then(take)
    .catch(reportError);
}

async function read(text: string): Promise<ToPage> {
  const message = readMessage(text) as ToPage;
  if (message.kind !== 'long') return message;
  return readMessage(await (await fetch(message.path)).text()) as ToPage;
}

function take(message: ToPage): void {
  if (message.kind === 'event') {
    for (const { channel, listener } of [...subscriptions]) {
      if (channel === message.channel) listener(message.payload);
    }
  } else if (message.kind === 'wait') {
    wait(message.isWaiting);
  } else if (message.kind !== 'long') {
    const request = waiting.get(message.id);
    waiting.delete(message.id);
    if (message.kind === 'answer') request?.resolve(message.value);
    else request?.reject(new Error(message.message));
  }
}

let focusedBefore: Element | null = null;

/** Blocks input while a dialog is open in front of the page, and restores the focus afterwards. */
function wait(isWaiting: boolean): void {
  const root = document.documentElement;
  if (isWaiting && !root.inert) focusedBefore = document.activeElement;
  root.inert = isWaiting;
  if (!isWaiting && focusedBefore instanceof HTMLElement) focusedBefore.focus();
}

function reportPlace({ type }: Event): void {
  const bounds = { x: screenX, y: screenY, width: outerWidth, height: outerHeight };
  // The bounds are also sent when the page is left, because afterwards nothing can tell where its
  // window was.
  post({ kind: 'placed', bounds, on: type });
}

const USE_INTERVAL_MS = 1_000;
let lastUse = 0;

/** Reports input in the window, at most once a second. */
function reportUse(): void {
  if (Date.now() - lastUse < USE_INTERVAL_MS) return;
  lastUse = Date.now();
  post({ kind: 'used' });
}

platformPage.receive(receive);
for (const event of ['resize', 'focus', 'blur', 'pagehide']) addEventListener(event, reportPlace);
for (const event of ['keydown', 'pointerdown', 'wheel']) {
  addEventListener(event, reportUse, { capture: true, passive: true });
}

// Lets the desktop process close the page, because a page that closes itself loses its last
// messages.
globalThis.close = () => post({ kind: 'close' });
