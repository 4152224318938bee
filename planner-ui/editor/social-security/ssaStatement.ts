import type { YearEarning } from '#engine/model/plan.ts';

/**
 * The result of reading the file that people can save from their online Social Security account.
 */
export type SsaStatementParse =
  | { readonly ok: false; readonly message: string }
  | {
      readonly ok: true;
      readonly dob: string;
      /** At most one for each year, in the order of the statement. */
      readonly rows: readonly YearEarning[];
      readonly statementName: string | null;
      readonly fileCreationDate: string | null;
      readonly yearRangeWarnings: readonly string[];
    };

const ROOT_NAME = 'OnlineSocialSecurityStatementData';

/** Accepts version 2.0 only, because another version may mean something else by the same names. */
const OSSS_NS = /^https?:\/\/(www\.)?ssa\.gov\/osss\/schemas\/2\.0$/;

/** Accepts up to 31 days in every month, because nothing is computed from the day. */
const DATE_OF_BIRTH = /^(?!0000)\d{4}-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])$/;

const FIRST_YEAR = 1951;
const LAST_YEAR = 2100;

export function parseSsaStatementXml(text: string): SsaStatementParse {
  if (typeof DOMParser === 'undefined') {
    return refused('XML parsing is not available in this environment.');
  }
  if (text.trim() === '') return refused('Empty or invalid XML document.');
  const xml = new DOMParser().parseFromString(text, 'application/xml');
  const fault = xml.querySelector('parsererror')?.textContent.trim();
  if (fault !== undefined) {
    return refused(fault === '' ? 'XML parse error.' : `XML parse error: ${fault.slice(0, 200)}`);
  }
  const root = xml.documentElement;
  if (root.localName !== ROOT_NAME || !OSSS_NS.test(root.namespaceURI ?? '')) {
    return refused(
      'Not a recognized SSA online statement export (expected OnlineSocialSecurityStatementData in the official SSA namespace).',
    );
  }
  const dob = textIn(root, 'DateOfBirth');
  if (!DATE_OF_BIRTH.test(dob)) {
    return refused('Statement XML is missing a valid DateOfBirth (YYYY-MM-DD).');
  }
  return {
    ok: true,
    dob,
    statementName: textIn(root, 'Name') || null,
    fileCreationDate: textIn(root, 'FileCreationDate') || null,
    ...earningsIn(root),
  };
}

const refused = (message: string): SsaStatementParse => ({ ok: false, message });

function earningsIn(root: Element) {
  const totals = new Map<number, number>();
  const yearRangeWarnings: string[] = [];
  for (const earnings of elementsIn(root, 'Earnings')) {
    const year = yearOf(earnings, 'startYear');
    if (year === null || year < FIRST_YEAR || year > LAST_YEAR) continue;
    const endYear = yearOf(earnings, 'endYear') ?? year;
    if (endYear > year) {
      yearRangeWarnings.push(
        `Earnings element with startYear=${year} and endYear=${endYear}: using start year only (same as SSA row granularity in exports).`,
      );
    }
    const amount = amountAtStart(textIn(earnings, 'FicaEarnings'));
    // A negative amount means that the agency has not recorded the year yet. That is not $0: a year
    // without earnings would lower the benefit, and could be repeated for all years after it.
    if (amount >= 0) totals.set(year, (totals.get(year) ?? 0) + amount);
  }
  const rows = Array.from(totals, ([year, amount]) => ({ year, amount }));
  return { rows, yearRangeWarnings };
}

function textIn(element: Element, name: string): string {
  return elementsIn(element, name)[0]?.textContent.trim() ?? '';
}

function elementsIn(element: Element, name: string): readonly Element[] {
  return Array.from(element.getElementsByTagNameNS(element.namespaceURI, name));
}

function yearOf(element: Element, attribute: string): number | null {
  const [digits] = /^\d+/.exec(element.getAttribute(attribute)?.trim() ?? '') ?? [];
  return digits === undefined ? null : Number(digits);
}

function amountAtStart(text: string): number {
  const [amount] = /^-?(\d+\.?\d*|\.\d+)/.exec(text) ?? [];
  return Number(amount ?? 0);
}
