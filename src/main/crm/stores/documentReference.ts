import { isPlainRecord, stringField } from '#engine/foundation/jsonValues.ts';

/** The text of the note in the CRM that refers to a document. The document itself is not sent. */
export function documentReferenceContent(value: unknown, marker: string): string {
  const document = isPlainRecord(value) ? value : {};
  const parts = ['basename', 'generatedAtIso', 'digest', 'receiptId'].map((member) =>
    stringField(document, member),
  );
  return [stringField(document, 'kind') || 'document', ...parts, marker].filter(Boolean).join(' ');
}
