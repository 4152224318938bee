import type * as z from 'zod';
import { readStored } from '../../model/readStored.ts';

/** A document does not have the form or keep the rules of its kind. */
export class MalformedTaxDocumentError extends Error {
  override readonly name = 'MalformedTaxDocumentError';
  readonly issues: readonly string[];

  constructor(kind: string, issues: readonly string[]) {
    super(`${kind} is malformed: ${issues.join('; ')}`);
    this.issues = issues;
  }
}

/** Two documents, or a document and its projections, do not belong together. */
export class TaxDocumentMismatchError extends Error {
  override readonly name = 'TaxDocumentMismatchError';
}

/** Reads a document with its schema, or throws `MalformedTaxDocumentError`. */
export function parseTaxDocument<Schema extends z.ZodType>(
  kind: string,
  schema: Schema,
  value: unknown,
): z.output<Schema> {
  const read = readStored(schema, value);
  if (!read.ok) throw new MalformedTaxDocumentError(kind, read.issues);
  return read.value;
}
