import { z } from 'zod';
import { type Answer, refuse } from '#archive-parser/records/answers.ts';
import { MAX_ID_CHARS, MAX_IMPORT_ENTRIES } from '#archive-parser/records/recordLimits.ts';
import { type RequestRow, request, type Schemas } from '../channelTable.ts';

/** The row of a method that asks the client library. */
export interface LibraryMethod<Parameters extends Schemas = Schemas, Result = unknown>
  extends RequestRow<Parameters, Result> {
  readonly kind: 'read' | 'write';
  /**
   * Whether the method returns a refusal if it fails. If this is false, the call rejects instead.
   */
  readonly refuses: boolean;
}

export function libraryRead<const Parameters extends Schemas>(
  channel: string,
  ...parameters: Parameters
) {
  return libraryMethod('read', channel, parameters);
}

/**
 * The row of a method that changes the library: refused while a restore replaces the library or a
 * removal deletes from it.
 */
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
    /**
     * Completes the row of a method that returns a value or a refusal. `Other` is a refusal with
     * more members.
     */
    answers: <Value, Other = never>(): LibraryMethod<Parameters, Answer<Value> | Other> => ({
      ...row.answers<Answer<Value> | Other>(refuse('invalid_input')),
      kind,
      refuses: true,
    }),
    /**
     * Completes the row of a method that returns only the value. If the method fails, the call
     * rejects. `ifUnfit` is returned if a parameter does not fit its schema.
     */
    gives: <Value>(ifUnfit?: Value): LibraryMethod<Parameters, Value> => ({
      ...row.answers<Value>(ifUnfit),
      kind,
      refuses: false,
    }),
  };
}

/** Lets any value through, because the rules of the records check it. */
export const recordInput = <Input>() => z.unknown() as z.ZodType<unknown, Input>;

/** An optional text. Any other value counts as left out. */
export const optionalText = z.string().optional().catch(undefined);

/**
 * The records of a backup that one call imports. Here only their number and length are limited: the
 * rules of the records check the rest.
 */
export const backupEntries = (maxChars: number) =>
  z
    .array(z.unknown())
    .max(MAX_IMPORT_ENTRIES)
    .refine((entries) => JSON.stringify(entries).length <= maxChars);

/**
 * The clients that were restored from the same backup. Records of other clients are not imported.
 */
export const restoredClientIds = z
  .array(z.string().min(1).max(MAX_ID_CHARS))
  .max(MAX_IMPORT_ENTRIES)
  .transform((ids): ReadonlySet<string> => new Set(ids));
