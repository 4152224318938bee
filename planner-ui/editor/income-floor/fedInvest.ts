import { compareCodeUnits } from '#engine/foundation/codeUnitOrder.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { isCivilIsoDate } from '#engine/params/civilDates.ts';
import { readLocal, STORAGE_KEYS, writeLocal } from '../../plans/localStore.ts';
import { latestPriceDateIso } from './priceDay.ts';

/** The page from which people can download the price file themselves. */
export const FEDINVEST_PAGE_URL =
  'https://www.treasurydirect.gov/GA-FI/FedInvest/selectSecurityPriceDate';

/** An inflation-protected Treasury bond with its price. */
export interface TipsPrice {
  readonly cusip: string;
  readonly ratePct: number;
  readonly maturityIso: string;
  /** Per $100 of face value, before the inflation index ratio. */
  readonly endOfDayPrice: number;
}

export interface FedInvestSnapshot {
  /** The business day of the prices. Null for an imported file, which does not name it. */
  readonly priceDateIso: string | null;
  readonly fetchedAtIso: string;
  readonly source: 'fetch' | 'import';
  /** Sorted by maturity, the earliest first. */
  readonly tips: readonly TipsPrice[];
}

/**
 * Returns the prices of the last business day. Asks the Treasury only if they are not stored yet.
 * The messages of errors are written for the user.
 */
export async function fetchFedInvestTips(now = new Date()): Promise<FedInvestSnapshot> {
  const priceDateIso = latestPriceDateIso(now);
  const stored = readFedInvestCache();
  if (stored?.priceDateIso === priceDateIso) return stored;
  // The page itself can reach no network.
  const answer = await window.desktop?.fetchTreasuryPrices(priceDateIso);
  if (!answer?.ok) {
    throw new Error(
      answer?.reason === 'refused'
        ? `The Treasury FedInvest service answered ${answer.status}; try again later.`
        : 'Could not reach the Treasury FedInvest service (blocked or offline).',
    );
  }
  const tips = parseFedInvestCsv(answer.csv);
  if (tips.length === 0) {
    throw new Error(
      'FedInvest returned no TIPS rows for the latest business day (a holiday, or the format changed).',
    );
  }
  return store({ priceDateIso, fetchedAtIso: new Date().toISOString(), source: 'fetch', tips });
}

export function importFedInvestCsv(text: string): FedInvestSnapshot {
  const tips = parseFedInvestCsv(text);
  if (tips.length === 0) {
    throw new Error(
      "That file doesn't look like a FedInvest securityprice.csv (no TIPS rows found).",
    );
  }
  const fetchedAtIso = new Date().toISOString();
  return store({ priceDateIso: null, fetchedAtIso, source: 'import', tips });
}

function store(snapshot: FedInvestSnapshot): FedInvestSnapshot {
  writeLocal(STORAGE_KEYS.fedInvestCache, JSON.stringify(snapshot));
  return snapshot;
}

/** The stored prices. Null if no valid ones are stored. */
export function readFedInvestCache(): FedInvestSnapshot | null {
  try {
    const stored: unknown = JSON.parse(readLocal(STORAGE_KEYS.fedInvestCache) ?? 'null');
    return isFedInvestSnapshot(stored) ? stored : null;
  } catch {
    return null;
  }
}

function isFedInvestSnapshot(value: unknown): value is FedInvestSnapshot {
  if (!isPlainRecord(value)) return false;
  const { priceDateIso, fetchedAtIso, source, tips } = value;
  return (
    (source === 'fetch' ? isIsoDate(priceDateIso) : source === 'import' && priceDateIso === null) &&
    isIsoTimestamp(fetchedAtIso) &&
    Array.isArray(tips) &&
    tips.length > 0 &&
    tips.every(isTipsPrice)
  );
}

function isTipsPrice(value: unknown): value is TipsPrice {
  if (!isPlainRecord(value)) return false;
  const { cusip, ratePct, maturityIso, endOfDayPrice } = value;
  return (
    typeof cusip === 'string' &&
    cusip !== '' &&
    Number.isFinite(ratePct) &&
    isIsoDate(maturityIso) &&
    Number.isFinite(endOfDayPrice) &&
    Number(endOfDayPrice) > 0
  );
}

function isIsoDate(value: unknown): boolean {
  return typeof value === 'string' && isCivilIsoDate(value);
}

function isIsoTimestamp(value: unknown): boolean {
  if (typeof value !== 'string' || !/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(\.\d{3})?Z$/.test(value)) {
    return false;
  }
  const time = Date.parse(value);
  // `Date.parse` takes February 30 for March 2, so the result has to match the text.
  return !Number.isNaN(time) && new Date(time).toISOString().startsWith(value.slice(0, -1));
}

/**
 * Reads the inflation-protected bonds of the Treasury's price file, which has a line for each
 * security.
 */
export function parseFedInvestCsv(text: string): readonly TipsPrice[] {
  return text
    .split('\n')
    .flatMap((line) => tipsPriceOf(line) ?? [])
    .sort((a, b) => compareCodeUnits(a.maturityIso, b.maturityIso));
}

function tipsPriceOf(line: string): TipsPrice | null {
  const cells = line.split(',').map((cell) => cell.trim().replace(/^"|"$/g, ''));
  const [cusip = '', type, rate, maturity = '', , , , price] = cells;
  if (price === undefined || cusip === '' || type !== 'TIPS') return null;
  const ratePct = Number(rate) * 100;
  const [, month, day, year] = /^(\d\d)\/(\d\d)\/(\d{4})$/.exec(maturity) ?? [];
  const maturityIso = `${year}-${month}-${day}`;
  const record = { cusip, ratePct, maturityIso, endOfDayPrice: Number(price) };
  return isTipsPrice(record) ? record : null;
}

/** The bond that matures nearest to a rung's year, at most a year away. Null if there is none. */
export function nearestTipsForYear(tips: readonly TipsPrice[], year: number): TipsPrice | null {
  const distance = ({ maturityIso }: TipsPrice) => Math.abs(Number(maturityIso.slice(0, 4)) - year);
  const nearest = tips.toSorted((a, b) => distance(a) - distance(b))[0];
  return nearest && distance(nearest) <= 1 ? nearest : null;
}
