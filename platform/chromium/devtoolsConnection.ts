/*
 * Turns one pair of streams into many sessions that send commands and receive events. A command
 * passes from a session through the connection, which numbers it, writes it and keeps its promise
 * in #waiting; the reply with the same number settles that promise. Messages that carry a method
 * are events instead, and go to the listeners of the session they name. When a session ends or the
 * stream closes, the promises still waiting are rejected, so their callers do not wait for answers
 * that cannot come.
 */
import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping.js';
import { type Announcer, createAnnouncer } from '../announcer.ts';

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;

const BROWSER_HAS_ENDED = 'The browser has ended';

interface Message {
  readonly id?: number;
  readonly method?: keyof Events;
  readonly params?: unknown;
  readonly result?: unknown;
  readonly error?: { readonly message: string };
  readonly sessionId?: string;
}

interface Waiting {
  readonly sessionId: string;
  readonly answer: PromiseWithResolvers<unknown>;
}

/** Speaks to the browser over its debugging pipe: JSON texts, each ended by a zero byte. */
export class DevtoolsConnection {
  readonly #toBrowser: Writable;
  readonly #sessions = new Map<string, DevtoolsSession>();
  readonly #waiting = new Map<number, Waiting>();
  #lastId = 0;
  #unfinished: Buffer[] = [];
  #isClosed = false;

  readonly onClosed = createAnnouncer<void>();
  /** The session of the browser itself. Each page has a session of its own. */
  readonly browser: DevtoolsSession;

  constructor(toBrowser: Writable, fromBrowser: Readable) {
    this.#toBrowser = toBrowser;
    this.browser = this.session('');
    fromBrowser.on('data', (chunk: Buffer) => this.#read(chunk));
    fromBrowser.once('close', () => this.#close());
    // When the browser ends, the pipe breaks. The `close` event reports that; an unhandled `error`
    // event would end this process.
    toBrowser.on('error', () => {});
    fromBrowser.on('error', () => {});
  }

  /**
   * Returns the same object for the same id until endSession, so listeners and events meet on one
   * session.
   */
  session(id: string): DevtoolsSession {
    const known = this.#sessions.get(id);
    if (known) return known;
    const session = new DevtoolsSession((method, params) => this.#send(id, method, params));
    this.#sessions.set(id, session);
    return session;
  }

  /**
   * Forgets the session first, so later events for it are dropped. Its pending commands are
   * rejected before onEnded is announced.
   */
  endSession(id: string): void {
    const session = this.#sessions.get(id);
    this.#sessions.delete(id);
    this.#refuse('The page has gone', (waiting) => waiting.sessionId === id);
    session?.onEnded.announce();
  }

  #send(sessionId: string, method: string, params: unknown): Promise<unknown> {
    if (this.#isClosed) return Promise.reject(new Error(BROWSER_HAS_ENDED));
    this.#lastId += 1;
    const answer = Promise.withResolvers<unknown>();
    this.#waiting.set(this.#lastId, { sessionId, answer });
    const message = { id: this.#lastId, method, params, sessionId: sessionId || undefined };
    this.#toBrowser.write(`${JSON.stringify(message)}\0`);
    return answer.promise;
  }

  #read(chunk: Buffer): void {
    // One chunk may hold several messages or part of one. With {"id":1}, a zero byte and {"me, the
    // first text is bytes 0 to 7, start becomes 9, and the last four bytes wait in #unfinished.
    let start = 0;
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      this.#unfinished.push(chunk.subarray(start, end));
      // Joins the bytes before decoding, because a chunk may end in the middle of a UTF-8
      // character.
      const text = Buffer.concat(this.#unfinished).toString('utf8');
      this.#unfinished = [];
      start = end + 1;
      this.#take(JSON.parse(text));
    }
    this.#unfinished.push(chunk.subarray(start));
  }

  #take({ id, method, params, result, error, sessionId = '' }: Message): void {
    if (method !== undefined) {
      this.#sessions.get(sessionId)?.announce(method, params);
    } else if (id !== undefined) {
      const answer = this.#waiting.get(id)?.answer;
      // A reply to a command that was already refused finds no entry and is ignored.
      this.#waiting.delete(id);
      if (error) answer?.reject(new Error(error.message));
      else answer?.resolve(result);
    }
  }

  #close(): void {
    // Set before onClosed is announced, so a command sent by its listeners is refused at once.
    this.#isClosed = true;
    this.#refuse(BROWSER_HAS_ENDED, () => true);
    this.onClosed.announce();
  }

  #refuse(reason: string, isMeant: (waiting: Waiting) => boolean): void {
    for (const [id, waiting] of this.#waiting) {
      if (!isMeant(waiting)) continue;
      this.#waiting.delete(id);
      waiting.answer.reject(new Error(reason));
    }
  }
}

/**
 * Sends commands to the browser itself or to one page, and announces the events that come from
 * there.
 */
export class DevtoolsSession {
  readonly #send: (method: string, params: unknown) => Promise<unknown>;
  readonly #events = new Map<keyof Events, Announcer<unknown>>();
  readonly onEnded = createAnnouncer<void>();

  constructor(send: (method: string, params: unknown) => Promise<unknown>) {
    this.#send = send;
  }

  send<M extends keyof Commands>(
    method: M,
    ...[params]: Commands[M]['paramsType']
  ): Promise<Commands[M]['returnType']> {
    // The cast is unchecked: nothing compares the browser's reply with the declared type at run
    // time.
    return this.#send(method, params) as Promise<Commands[M]['returnType']>;
  }

  on<E extends keyof Events>(event: E, listener: (params: Events[E][0]) => void): void {
    let announcer = this.#events.get(event);
    if (!announcer) {
      announcer = createAnnouncer<unknown>();
      this.#events.set(event, announcer);
    }
    announcer(listener as (params: unknown) => void);
  }

  announce(event: keyof Events, params: unknown): void {
    // An event that nobody listens to has no announcer and is dropped.
    this.#events.get(event)?.announce(params);
  }
}
