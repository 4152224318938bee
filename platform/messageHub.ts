import type { Unsubscribe } from './announcer.ts';
import { plainAnswer, type SchemeAnswer } from './appScheme.ts';
import type { MessageHandler, MessageSender, Messages } from './messages.ts';
import { readMessage, writeMessage } from './messageText.ts';
import {
  BLOCKING_REQUEST_PATH,
  type FromPage,
  LONG_MESSAGE_PATH,
  type ToPage,
} from './pageProtocol.ts';

/**
 * The longest text, in characters, that is put into a page. The page fetches longer texts. For ten
 * megabytes of JSON, fetching takes half the time, but for a short text it takes more.
 */
const LONGEST_PUT = 200_000;

/** Passes requests and messages from pages to their handlers, and the answers back. */
export class MessageHub implements Messages {
  readonly #handlers = new Map<string, MessageHandler>();
  readonly #blockingHandlers = new Map<string, MessageHandler>();
  readonly #listeners = new Set<{ channel: string; listener: MessageHandler }>();
  readonly #unanswered = new Set<Promise<void>>();
  readonly #longMessages = new Map<string, string>();

  handle(channel: string, handler: MessageHandler): void {
    this.#handlers.set(channel, handler);
  }

  handleBlocking(channel: string, handler: MessageHandler): void {
    this.#blockingHandlers.set(channel, handler);
  }

  onSent(channel: string, listener: MessageHandler): Unsubscribe {
    const registered = { channel, listener };
    this.#listeners.add(registered);
    return () => this.#listeners.delete(registered);
  }

  /** Calls the handler of a message synchronously, so that one page's messages keep their order. */
  take(
    message: Extract<FromPage, { kind: 'request' | 'sent' }>,
    sender: MessageSender,
    reply: (text: string) => void,
  ): void {
    if (message.kind === 'request') {
      const answered = this.#answer(message, sender).then((text) => {
        this.#unanswered.delete(answered);
        reply(text);
      });
      this.#unanswered.add(answered);
      return;
    }
    for (const { channel, listener } of [...this.#listeners]) {
      if (channel === message.channel) listener(sender, ...message.values);
    }
  }

  /** Resolves when all requests so far have been answered. */
  async settled(): Promise<void> {
    await Promise.all(this.#unanswered);
  }

  /**
   * The text of a message as it is put into a page. A long message stays here, and the text only
   * tells the page where to fetch it.
   */
  textForPage(message: ToPage): string {
    const text = writeMessage(message);
    if (text.length <= LONGEST_PUT) return text;
    // Every window can request every path. A random path keeps windows from reading each other's
    // messages.
    const path = LONG_MESSAGE_PATH + crypto.randomUUID();
    this.#longMessages.set(path, text);
    return writeMessage({ kind: 'long', path } satisfies ToPage);
  }

  /**
   * Answers a blocking request, or hands a long message to its page. Null if the path belongs to
   * neither.
   */
  answerRequest(path: string, body: string, sender: MessageSender): SchemeAnswer | null {
    if (path === BLOCKING_REQUEST_PATH) return this.#answerBlocking(body, sender);
    const text = this.#longMessages.get(path);
    this.#longMessages.delete(path);
    return text === undefined ? null : plainAnswer(200, text);
  }

  async #answer(
    { id, channel, values }: Extract<FromPage, { kind: 'request' }>,
    sender: MessageSender,
  ): Promise<string> {
    try {
      const value = await handlerOf(this.#handlers, channel)(sender, ...values);
      return this.textForPage({ kind: 'answer', id, value });
    } catch (error) {
      return this.textForPage({ kind: 'refusal', id, message: messageOf(error) });
    }
  }

  #answerBlocking(body: string, sender: MessageSender): SchemeAnswer {
    try {
      const { channel, values } = readMessage(body) as { channel: string; values: unknown[] };
      const value = handlerOf(this.#blockingHandlers, channel)(sender, ...values);
      return plainAnswer(200, writeMessage(value));
    } catch (error) {
      return plainAnswer(500, messageOf(error));
    }
  }
}

function handlerOf(handlers: Map<string, MessageHandler>, channel: string): MessageHandler {
  const handler = handlers.get(channel);
  if (!handler) throw new Error(`Nothing in the program answers "${channel}"`);
  return handler;
}

function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
