import { mkdirSync, readFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { replaceFileDurableSync } from '../files/durableFile.ts';
import { errorCodeOf } from '../files/errorCode.ts';
import type { DocumentPersistence } from './sealedDocument.ts';

/**
 * Stores a sealed document in a file. Also reads a file that is not sealed yet, because an older
 * version of the program wrote it.
 */
export function documentFile(filePath: string): DocumentPersistence {
  return {
    read() {
      try {
        return { status: 'ok', bytes: readFileSync(filePath) };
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
