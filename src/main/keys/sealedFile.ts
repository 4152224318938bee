import { documentFile } from './documentFile.ts';
import type { DocumentPersistence } from './sealedDocument.ts';
import { isPlaintextRecordJson } from './sealedRecord.ts';

/**
 * Stores a sealed document in a file. A file that is not sealed counts as unreadable, because the
 * program writes only sealed ones here.
 */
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
