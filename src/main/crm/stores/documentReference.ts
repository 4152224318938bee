import { isPlainRecord, stringField } from '#engine/foundation/jsonValues.ts';

/** The note that stands in the CRM for a document, which itself never leaves this computer. */
export function documentReferenceContent(value: unknown, marker: string): string {
  const document = isPlainRecord(value) ? value : {};
  const parts = ['basename', 'generatedAtIso', 'digest', 'receiptId'].map((member) =>
    stringField(document, member),
  );
  return [stringField(document, 'kind') || 'document', ...parts, marker].filter(Boolean).join(' ');
}
