/*
 * Hands a file to the browser as a download, by way of a temporary link that is clicked in code.
 */
import { UTF8_BYTE_ORDER_MARK } from '#report-model/csv.ts';

export function downloadCsv(csv: string, fileName: string): void {
  downloadFile(csvDownloadBlob(csv), fileName);
}

export function downloadFile(file: Blob, fileName: string): void {
  const address = URL.createObjectURL(file);
  const link = document.createElement('a');
  link.href = address;
  link.download = fileName;
  link.click();
  // Releases the blob, which the address would otherwise keep in memory.
  URL.revokeObjectURL(address);
}

function csvDownloadBlob(csv: string): Blob {
  // The mark comes first, so that spreadsheet programs read the text as UTF-8.
  return new Blob([UTF8_BYTE_ORDER_MARK, csv], { type: 'text/csv;charset=utf-8' });
}
