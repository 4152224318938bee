import { UTF8_BYTE_ORDER_MARK } from '#report-model/csv.ts';
import type { WrittenFile } from '#window-bridge/writtenFile.ts';

interface FileKind {
  /** The name of this kind of file in the dialog for saving. */
  readonly name: string;
  readonly extension: string;
  readonly mediaType: string;
}

const TABLES = { name: 'Tables', extension: 'csv', mediaType: 'text/csv;charset=utf-8' };

export const saveCsv = (csv: string, fileName: string): Promise<string | null> =>
  saveTextFile(UTF8_BYTE_ORDER_MARK + csv, fileName, TABLES);

/**
 * Saves a text where the user chooses. Returns a sentence on the outcome, or null if there is
 * nothing to say.
 */
export async function saveTextFile(
  content: string,
  fileName: string,
  { name, extension, mediaType }: FileKind,
): Promise<string | null> {
  const { desktop } = window;
  // Downloads only work in a plain browser. The program's own window does not allow them.
  if (!desktop) {
    downloadFile(new Blob([content], { type: mediaType }), fileName);
    return null;
  }
  const options = { suggestedName: fileName, filterName: name, extensions: [extension] };
  return savedFileNotice(await desktop.exportDataFile(content, options));
}

function downloadFile(file: Blob, fileName: string): void {
  const address = URL.createObjectURL(file);
  const link = document.createElement('a');
  link.href = address;
  link.download = fileName;
  link.click();
  URL.revokeObjectURL(address);
}

export function savedFileNotice(
  answer: WrittenFile | { readonly ok: false; readonly reason: string },
): string | null {
  if (answer.ok) return `Saved as ${answer.name}.`;
  if (answer.reason === 'canceled') return null;
  return `The file could not be saved (${answer.reason}). Try another folder.`;
}
