import type { z } from 'zod';

/**
 * The methods of an object in the page. Its table has a row for each: its channel, what may be
 * passed and what comes back. A table may hold others.
 */
export type ApiOf<Table> = {
  [Name in keyof Table]: Table[Name] extends RequestRow<infer Parameters, infer Answer>
    ? (...values: Given<z.core.$InferTupleInputType<Parameters, null>>) => Promise<Answer>
    : Table[Name] extends EventRow<infer Payload>
      ? (listener: (payload: Payload) => void) => () => void
      : ApiOf<Table[Name]>;
};

/** What answers the requests of a table. `First` is what each handler gets ahead of the values. */
export type Handlers<Table, First> = Answering<Table, [First]>;

/** The same where the values are all that is needed. */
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

/** Pages may pass lists that they must not change themselves. */
type Given<Value> = unknown extends Value
  ? Value
  : Value extends string | number | boolean | null | undefined | Uint8Array
    ? Value
    : { readonly [Member in keyof Value]: Given<Value[Member]> };

export type Schemas = readonly z.ZodType[];

export interface RequestRow<Parameters extends Schemas = Schemas, Answer = unknown> {
  readonly channel: string;
  readonly parameters: Parameters;
  /** Answers values that do not fit. Without it such a call fails. */
  readonly refusal?: Answer;
}

export interface EventRow<Payload = unknown> {
  readonly channel: string;
  /** Never there: it tells the compiler what listeners hear. */
  readonly payload?: Payload;
}

/**
 * The row of a method that asks the desktop process. Each value is checked by its schema, since a
 * page may pass anything. Where a schema has an error text of its own, the failed call says that.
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

/** The row of a method that listens. Its name starts with `on`, and it answers how to stop. */
export function event<Payload = undefined>(channel: string): EventRow<Payload> {
  return { channel };
}
