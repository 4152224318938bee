import { documentFile } from './documentFile.ts';
import type { DocumentPersistence } from './sealedDocument.ts';
import { isPlaintextRecordJson } from './sealedRecord.ts';

/** A file for a sealed document. A text in it that is not sealed was not written by the program. */
export function sealedFile(filePath: string): DocumentPersistence {
  const file = documentFile(filePath);
  return {
    ...file,
    read() {
      const stored = file.read();
      if (stored.status !== 'ok') return stored;
      const isSealed = stored.bytes.length > 0 && !isPlaintextRecordJson(stored.bytes);
      return isSealed ? stored : { status: 'unreadable' };
    },
  };
}
