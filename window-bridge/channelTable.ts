import type { z } from 'zod';

/**
 * The methods of an object in the page, derived from its table. Each row of the table gives a
 * method's channel and types. A member can also be another table, which becomes an object of its
 * own.
 */
export type ApiOf<Table> = {
  [Name in keyof Table]: Table[Name] extends RequestRow<infer Parameters, infer Answer>
    ? (...values: Given<z.core.$InferTupleInputType<Parameters, null>>) => Promise<Answer>
    : Table[Name] extends EventRow<infer Payload>
      ? (listener: (payload: Payload) => void) => () => void
      : ApiOf<Table[Name]>;
};

/**
 * The functions in the desktop process that answer the requests of a table. Each receives a value
 * of type `First` before the page's own values.
 */
export type Handlers<Table, First> = Answering<Table, [First]>;

/** Like `Handlers`, but the functions receive only the page's values. */
export type Operations<Table> = Answering<Table, []>;

type Answering<Table, Ahead extends readonly unknown[]> = {
  readonly [Name in keyof Table as Table[Name] extends RequestRow ? Name : never]: AnswerOf<
    Table[Name],
    Ahead
  >;
};

type AnswerOf<Row, Ahead extends readonly unknown[]> =
  Row extends RequestRow<infer Parameters, infer Answer>
    ? (
        ...values: [...Ahead, ...z.core.$InferTupleOutputType<Parameters, null>]
      ) => Answer | Promise<Answer>
    : never;

/** Allows read-only arrays and objects as parameters. */
type Given<Value> = unknown extends Value
  ? Value
  : Value extends string | number | boolean | null | undefined | Uint8Array
    ? Value
    : { readonly [Member in keyof Value]: Given<Value[Member]> };

export type Schemas = readonly z.ZodType[];

export interface RequestRow<Parameters extends Schemas = Schemas, Answer = unknown> {
  readonly channel: string;
  readonly parameters: Parameters;
  /** The answer if a value does not fit its schema. Without `refusal`, the call fails. */
  readonly refusal?: Answer;
}

export interface EventRow<Payload = unknown> {
  readonly channel: string;
  /** Never set. Only its type is used: that of the listeners' parameter. */
  readonly payload?: Payload;
}

/**
 * Creates the row of a method that asks the desktop process. A page may pass anything, so a schema
 * checks each value. If a schema has an error message of its own, the failed call has that message.
 */
export function request<const Parameters extends Schemas>(
  channel: string,
  ...parameters: Parameters
) {
  return {
    answers: <Answer>(refusal?: Answer): RequestRow<Parameters, Answer> => ({
      channel,
      parameters,
      ...(refusal !== undefined && { refusal }),
    }),
  };
}

/**
 * Creates the row of a method that adds a listener and returns a function to remove it. The
 * method's name must start with `on`.
 */
export function event<Payload = undefined>(channel: string): EventRow<Payload> {
  return { channel };
}
