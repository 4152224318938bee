import { UTF8_BYTE_ORDER_MARK } from '#report-model/csv.ts';
import type { WrittenFile } from '#window-bridge/writtenFile.ts';
import { downloadCsv } from './csvDownload.ts';

/** Saves a table where the person says, and tells in a sentence what came of it, if anything did. */
export async function saveCsv(csv: string, fileName: string): Promise<string | null> {
  const { desktop } = window;
  // The program's own window lets nothing be downloaded; a plain browser has no other way.
  if (!desktop) {
    downloadCsv(csv, fileName);
    return null;
  }
  const options = { suggestedName: fileName, filterName: 'Tables', extensions: ['csv'] };
  return savedFileNotice(await desktop.exportDataFile(UTF8_BYTE_ORDER_MARK + csv, options));
}

export function savedFileNotice(
  answer: WrittenFile | { readonly ok: false; readonly reason: string },
): string | null {
  if (answer.ok) return `Saved as ${answer.name}.`;
  if (answer.reason === 'canceled') return null;
  return `The file could not be saved (${answer.reason}). Try another folder.`;
}
