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
 * Saves a text as a file. Returns a sentence on the outcome, or null if the user canceled or a
 * plain browser has downloaded the file.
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

/** Says under which name a file was saved, or why it was not. Null if the user canceled. */
export function savedFileNotice(
  answer: Pick<WrittenFile, 'ok' | 'name'> | { readonly ok: false; readonly reason: string },
  { saved = 'Saved as', failure = 'The file could not be saved' } = {},
): string | null {
  if (answer.ok) return `${saved} ${answer.name}.`;
  const { reason } = answer;
  if (reason === 'canceled') return null;
  const wayOut = WAYS_OUT[reason];
  return `${failure} (${reason}).${wayOut ? ` ${wayOut}` : ''}`;
}

const OTHER_PLACE = 'Is there enough room, and may you write there? Try another folder.';
const WAYS_OUT: Readonly<Record<string, string>> = {
  write_error: OTHER_PLACE,
  storage_error: OTHER_PLACE,
  activation_failed: OTHER_PLACE,
  library_changed_during_export: 'The library was being changed. Try again.',
};
