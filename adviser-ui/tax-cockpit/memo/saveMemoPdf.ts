import type { CpaMemoRecord } from '#archive-parser/records/taxRecords/cpaMemoBody.ts';
import { withLightThemeForPrint } from '#planner-ui/reports/lightThemeForPrint.ts';
import { savedFileNotice } from '#planner-ui/reports/savedFile.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';

/**
 * Saves the memo that the window shows as a PDF. Returns a notice with the result, or null if the
 * user canceled.
 */
export async function saveMemoPdf(
  { printReportPdf }: Pick<DesktopApi, 'printReportPdf'>,
  { title }: Pick<CpaMemoRecord, 'title'>,
  firmName: string | undefined,
): Promise<string | null> {
  const options = {
    suggestedName: `${title.replace(/[^A-Za-z0-9_]+/g, '-').toLowerCase()}-cpa-memo.pdf`,
    title: firmName ? `${title} · ${firmName}` : title,
  };
  const printed = await withLightThemeForPrint(() => printReportPdf(options));
  return savedFileNotice(printed, { saved: 'Memo saved to', failure: 'PDF save failed' });
}
