import { mkdirSync, readFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { replaceFileDurableSync } from '../files/durableFile.ts';
import { errorCodeOf } from '../files/errorCode.ts';
import type { DocumentPersistence } from './sealedDocument.ts';
import { isPlaintextRecordJson } from './sealedRecord.ts';

/** A file for a sealed document. A text in it that is not sealed was not written by the program. */
export function sealedFile(filePath: string): DocumentPersistence {
  return {
    read() {
      try {
        const bytes = readFileSync(filePath);
        const isSealed = bytes.length > 0 && !isPlaintextRecordJson(bytes);
        return isSealed ? { status: 'ok', bytes } : { status: 'unreadable' };
      } catch (error) {
        return { status: errorCodeOf(error) === 'ENOENT' ? 'missing' : 'unreadable' };
      }
    },
    write(bytes) {
      mkdirSync(dirname(filePath), { recursive: true });
      replaceFileDurableSync(filePath, bytes);
    },
  };
}
