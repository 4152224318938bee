import { withLightThemeForPrint } from '#planner-ui/reports/lightThemeForPrint.ts';
import { savedFileNotice } from '#planner-ui/reports/savedFile.ts';
import { UTF8_BYTE_ORDER_MARK } from '#report-model/csv.ts';
import { accountsCsv, chartDataCsv, yearLedgerCsv } from '#report-model/reportDataCsv.ts';
import { serializeReportModel } from '#report-model/reportModel.ts';
import type { ReportModel } from '#report-model/reportModelTypes.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';

// The functions in this file save a packet or its figures as a file. They return a notice for the
// user, or null if the user canceled.

interface PdfNames {
  readonly fileStem: string;
  /** Printed at the foot of each page. */
  readonly title: string;
}

export async function savePacketPdf(
  desktop: DesktopApi,
  { fileStem, title }: PdfNames,
): Promise<string | null> {
  const saved = await withLightThemeForPrint(() =>
    desktop.printReportPdf({ suggestedName: `${fileStem}-packet.pdf`, title }),
  );
  return savedFileNotice(saved, { saved: 'Packet saved to', failure: 'PDF save failed' });
}

const TABLE = { filterName: 'CSV', extensions: ['csv'] };

export const PACKET_DATA = [
  {
    label: 'Year by year',
    ending: 'ledger.csv',
    ...TABLE,
    contentOf: ({ blocks }: ReportModel) => forSpreadsheet(yearLedgerCsv(blocks['year-ledger'])),
  },
  {
    label: 'Accounts',
    ending: 'accounts.csv',
    ...TABLE,
    contentOf: ({ blocks }: ReportModel) => forSpreadsheet(accountsCsv(blocks.accounts)),
  },
  {
    label: 'Balances',
    ending: 'balances.csv',
    ...TABLE,
    contentOf: ({ blocks }: ReportModel) => forSpreadsheet(chartDataCsv(blocks['chart-data'])),
  },
  {
    label: 'Report model',
    ending: 'report-model.json',
    filterName: 'Report model JSON',
    extensions: ['json'],
    contentOf: serializeReportModel,
  },
] as const;

const forSpreadsheet = (csv: string): string => UTF8_BYTE_ORDER_MARK + csv;

export async function exportPacketData(
  desktop: DesktopApi,
  { ending, filterName, extensions, contentOf }: (typeof PACKET_DATA)[number],
  model: ReportModel,
  fileStem: string,
): Promise<string | null> {
  const exported = await desktop.exportDataFile(contentOf(model), {
    suggestedName: `${fileStem}-${ending}`,
    filterName,
    extensions: [...extensions],
  });
  return savedFileNotice(exported, { saved: 'Exported', failure: 'Export failed' });
}
