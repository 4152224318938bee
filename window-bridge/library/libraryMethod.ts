import { z } from 'zod';
import { type Answer, refuse } from '#archive-parser/records/answers.ts';
import { MAX_ID_CHARS, MAX_IMPORT_ENTRIES } from '#archive-parser/records/recordLimits.ts';
import { type RequestRow, request, type Schemas } from '../channelTable.ts';

/** The row of a method that asks the client library. */
export interface LibraryMethod<Parameters extends Schemas = Schemas, Result = unknown>
  extends RequestRow<Parameters, Result> {
  readonly kind: 'read' | 'write';
  /** Whatever goes wrong is a refusal in its answer. Calls of the others fail. */
  readonly refuses: boolean;
}

export function libraryRead<const Parameters extends Schemas>(
  channel: string,
  ...parameters: Parameters
) {
  return libraryMethod('read', channel, parameters);
}

/** The row of a method that changes the library: refused while a restore replaces it. */
export function libraryWrite<const Parameters extends Schemas>(
  channel: string,
  ...parameters: Parameters
) {
  return libraryMethod('write', channel, parameters);
}

function libraryMethod<const Parameters extends Schemas>(
  kind: LibraryMethod['kind'],
  channel: string,
  parameters: Parameters,
) {
  const row = request(channel, ...parameters);
  return {
    /** A value, or the reason why there is none. `Other` is a refusal that tells more. */
    answers: <Value, Other = never>(): LibraryMethod<Parameters, Answer<Value> | Other> => ({
      ...row.answers<Answer<Value> | Other>(refuse('invalid_input')),
      kind,
      refuses: true,
    }),
    /** The value itself, as most lists come. */
    gives: <Value>(ifUnfit?: Value): LibraryMethod<Parameters, Value> => ({
      ...row.answers<Value>(ifUnfit),
      kind,
      refuses: false,
    }),
  };
}

/** What pages pass to a method whose records have rules of their own: those check it. */
export const recordInput = <Input>() => z.unknown() as z.ZodType<unknown, Input>;

/** A text that may be left out; anything else in its place counts as left out. */
export const optionalText = z.string().optional().catch(undefined);

/** The records of a backup that one call brings back. Their own rules judge each of them. */
export const backupEntries = (maxChars: number) =>
  z
    .array(z.unknown())
    .max(MAX_IMPORT_ENTRIES)
    .refine((entries) => JSON.stringify(entries).length <= maxChars);

/** The clients that came back with a backup: no others get records of it. */
export const restoredClientIds = z
  .array(z.string().min(1).max(MAX_ID_CHARS))
  .max(MAX_IMPORT_ENTRIES)
  .transform((ids): ReadonlySet<string> => new Set(ids));
