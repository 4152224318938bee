import {
  type AccountAggregate,
  aggregateOf,
  type BrokerPositionsImport,
  finishAggregates,
} from './brokerAccounts.ts';
import { findColumn, isFooterOrNoise } from './brokerRows.ts';
import { csvRowLocator } from './csvRowLocator.ts';
import { type ImportReviewLine, skippedItem } from './importReview.ts';
import { parseAsOfIso, parseMoney } from './moneyAndDates.ts';

const VALUE = 'market value';
const BASIS = 'cost basis';

export function isSchwabSection([first = '']: readonly string[]): boolean {
  return /^positions for /i.test(first.trim());
}

/**
 * Reads a file in which a line above each account's positions names the account. Null if no such
 * line is recognized.
 */
export function parseSchwab(
  rows: readonly (readonly string[])[],
  lines: readonly number[],
): BrokerPositionsImport | null {
  const byAccount = new Map<string, AccountAggregate>();
  const review: ImportReviewLine[] = [];
  let asOfIso: string | null = null;
  let account: AccountAggregate | undefined;
  let valueColumn = -1;
  let basisColumn = -1;
  for (const [index, cells] of rows.entries()) {
    const first = (cells[0] ?? '').trim();
    const section = SECTION.exec(first)?.groups;
    if (section) {
      const label = (section['label'] ?? '').trim();
      asOfIso = parseAsOfIso(section['date'] ?? '');
      account = aggregateOf(byAccount, label, label, asOfIso);
      valueColumn = -1;
    } else if (isHeading(cells)) {
      valueColumn = findColumn(cells, VALUE, 'mkt val');
      basisColumn = findColumn(cells, BASIS);
    } else if (account && namesNextAccount(cells, rows[index + 1])) {
      account = aggregateOf(byAccount, first, first, asOfIso);
    } else if (account && valueColumn >= 0 && !isFooterOrNoise(cells)) {
      const row = lines[index] ?? 0;
      const value = parseMoney(cells[valueColumn]);
      if (value !== null) {
        account.positions.push({ row, value, basis: parseMoney(cells[basisColumn]) });
      } else {
        review.push(
          skippedItem(
            `${account.label}: ${first}`,
            'Row had no readable market value.',
            csvRowLocator(row, VALUE),
          ),
        );
      }
    }
  }
  return byAccount.size === 0 ? null : finishAggregates('schwab', byAccount, review, VALUE, BASIS);
}

const SECTION = /^positions for (?:account )?(?<label>.+?)\sas of\s(?<date>.+)$/is;

const isHeading = ([first = '']: readonly string[]) => first.trim().toLowerCase() === 'symbol';

/**
 * Whether a row names the next account. A file of all accounts has only one section, in which a row
 * with nothing but a name precedes each account's heading.
 */
function namesNextAccount([, ...others]: readonly string[], next: readonly string[] = []): boolean {
  return isHeading(next) && others.every((cell) => cell.trim() === '');
}
