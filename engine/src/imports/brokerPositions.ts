import { parseAccountColumnFile } from './accountColumnPositions.ts';
import type { BrokerPositionsImport } from './brokerAccounts.ts';
import { downloadedAsOfIso, findColumn } from './brokerRows.ts';
import { parseCsv } from './csvReader.ts';
import { isSchwabSection, parseSchwab } from './schwabPositions.ts';

/**
 * Reads what each account holds from the positions that one of three brokers lets people download.
 */
export function parseBrokerPositionsCsv(text: string): BrokerPositionsImport {
  const csv = parseCsv(text);
  if (!csv.ok) return csv;
  const { rows, sourceLines } = csv;
  if (rows.some(isSchwabSection)) return parseSchwab(rows, sourceLines) ?? UNRECOGNIZED;
  const asOfIso = downloadedAsOfIso(rows);
  for (const [index, cells] of rows.slice(0, HEADER_SEARCH_ROWS).entries()) {
    const layout = accountColumnLayout(cells);
    if (layout === null) continue;
    return parseAccountColumnFile(layout.broker, rows, sourceLines, index, asOfIso, layout.cols);
  }
  return UNRECOGNIZED;
}

const HEADER_SEARCH_ROWS = 20;

const UNRECOGNIZED = {
  ok: false,
  message:
    'This file is not a positions export of Schwab, Fidelity or Vanguard that we recognize. Download the positions or holdings of your accounts as a CSV file from your broker’s web site.',
} as const;

function accountColumnLayout(headings: readonly string[]) {
  const columnOf = (...names: readonly string[]) => findColumn(headings, ...names);
  const account = columnOf('account number');
  if (account < 0) return null;
  const symbol = columnOf('symbol');
  const currentValue = columnOf('current value');
  if (currentValue >= 0) {
    const cols = {
      account,
      accountName: columnOf('account name'),
      value: currentValue,
      basis: columnOf('cost basis total', 'cost basis'),
      symbol,
      description: columnOf('description'),
    };
    return { broker: 'fidelity', cols } as const;
  }
  const value = columnOf('total value');
  const description = columnOf('investment name');
  if (value < 0 || description < 0) return null;
  const cols = { account, accountName: -1, value, basis: -1, symbol, description };
  return { broker: 'vanguard', cols } as const;
}
