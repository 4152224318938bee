import type { CpaMemoRecord } from '#archive-parser/records/taxRecords/cpaMemoBody.ts';
import { withLightThemeForPrint } from '#planner-ui/reports/lightThemeForPrint.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { exportFailureText } from '../../library/fileFailureTexts.ts';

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
  if (printed.ok) return `Memo saved to ${printed.name}.`;
  return printed.reason === 'canceled'
    ? null
    : exportFailureText('PDF save failed', printed.reason);
}
