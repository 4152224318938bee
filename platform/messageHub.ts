import type { Unsubscribe } from './announcer.ts';
import type { MessageHandler, MessageSender, Messages } from './messages.ts';
import { readMessage, writeMessage } from './messageText.ts';
import type { FromPage, ToPage } from './pageProtocol.ts';

/** Brings what pages ask and tell to those who handle it. */
export class MessageHub implements Messages {
  readonly #handlers = new Map<string, MessageHandler>();
  readonly #blockingHandlers = new Map<string, MessageHandler>();
  readonly #listeners = new Set<{ channel: string; listener: MessageHandler }>();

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

  /** Calls the handler before it returns, so that requests are handled in their order. */
  async answer(
    message: Extract<FromPage, { kind: 'request' }>,
    sender: MessageSender,
  ): Promise<ToPage> {
    const { id, channel, values } = message;
    try {
      const handler = handlerOf(this.#handlers, channel);
      return { kind: 'answer', id, value: await handler(sender, ...values) };
    } catch (error) {
      return { kind: 'refusal', id, message: messageOf(error) };
    }
  }

  deliver(message: Extract<FromPage, { kind: 'sent' }>, sender: MessageSender): void {
    for (const { channel, listener } of [...this.#listeners]) {
      if (channel === message.channel) listener(sender, ...message.values);
    }
  }

  /** Throws what the page is to be told when there is no answer. */
  answerBlocking(text: string, sender: MessageSender): string {
    const { channel, values } = readMessage(text) as { channel: string; values: unknown[] };
    return writeMessage(handlerOf(this.#blockingHandlers, channel)(sender, ...values));
  }
}

export function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}

function handlerOf(handlers: Map<string, MessageHandler>, channel: string): MessageHandler {
  const handler = handlers.get(channel);
  if (!handler) throw new Error(`Nothing in the program answers "${channel}"`);
  return handler;
}
