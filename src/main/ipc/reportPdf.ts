/*
 * Asks for a path first, then prints the window's page to PDF bytes, and writes them to that path.
 * Closing the dialog ends the work before anything is printed, and a failed print ends it before
 * anything is written. The path comes from the save dialog, or from a folder in the environment
 * that replaces it.
 */
import { resolve } from 'node:path';
import type { Dialogs } from '#platform/system.ts';
import type { AppWindow } from '#platform/windows.ts';
import type { PrintReportAnswer, PrintReportOptions } from '#window-bridge/desktopApi.ts';
import { chooseFileToSave, suggestedFileName, writeChosenFile } from '../files/chosenFile.ts';

const PDF_MARGINS = { top: 0.5, bottom: 0.6, left: 0.5, right: 0.5 };
/** An empty header. Without one, the browser would print its own. */
const PDF_EMPTY_HEADER = '<span></span>';
/**
 * Counts whole code points and includes the ellipsis: a title of 90 is shown in full, one of 91 as
 * 89 and the ellipsis.
 */
const MAX_TITLE_LENGTH = 90;

/** Saves the page that the window shows as a PDF file. */
export async function printReportPdf(
  { suggestedName, title = '', pageSize = 'Letter' }: PrintReportOptions,
  window: AppWindow,
  dialogs: Dialogs,
): Promise<PrintReportAnswer> {
  const path = await choosePdfPath(suggestedName, window, dialogs);
  if (path === null) return { ok: false, reason: 'canceled' };
  let pdf: Uint8Array;
  try {
    pdf = await window.printToPdf({
      pageSize,
      marginsInInches: PDF_MARGINS,
      background: true,
      headerHtml: PDF_EMPTY_HEADER,
      footerHtml: pdfFooterTemplate(title),
    });
  } catch {
    // The page gets the same reason as for a failed write, whatever went wrong in printing.
    return { ok: false, reason: 'write_error' };
  }
  return writeChosenFile(path, pdf);
}

async function choosePdfPath(
  suggestedName: string | undefined,
  window: AppWindow,
  dialogs: Dialogs,
): Promise<string | null> {
  const given = suggestedFileName(suggestedName, 'corvanta-report.pdf');
  // The ending is tested in any case, so 'Alex.PDF' stays as it is and 'Alex 2.0' becomes 'Alex
  // 2.0.pdf'.
  const name = /\.pdf$/i.test(given) ? given : `${given}.pdf`;
  const folder = process.env['ZQ_PDF_SAVE_DIR'];
  // An empty value counts as unset. A relative folder is resolved against the working directory of
  // the process.
  if (folder) return resolve(folder, name);
  return chooseFileToSave(window, dialogs, name, [{ name: 'PDF', extensions: ['pdf'] }]);
}

/** The footer: the title and, for example, "Page 2 of 9". The browser fills in the numbers. */
export function pdfFooterTemplate(title: string): string {
  // Spreading splits by code points, so the cut cannot leave half of a surrogate pair, as a cut by
  // string index could.
  const characters = [...title.trim()];
  const isLong = characters.length > MAX_TITLE_LENGTH;
  const shown = isLong ? `${characters.slice(0, MAX_TITLE_LENGTH - 1).join('')}…` : title.trim();
  return `<div style="display: flex; justify-content: space-between; width: 100%; margin: 0 0.5in; font-size: 8px; color: #666"><span>${escapeHtml(shown)}</span><span>Page <span class="pageNumber"></span> of <span class="totalPages"></span></span></div>`;
}

function escapeHtml(text: string): string {
  // The ampersand has to go first. Otherwise the '&lt;' made from '<' would be escaped again to
  // '&amp;lt;'.
  return text
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;');
}
