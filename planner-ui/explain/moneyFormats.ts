import { groupedNumber } from '#engine/foundation/groupedNumber.ts';

const SUFFIXED_TIERS: readonly (readonly [scale: number, suffix: string])[] = [
  [1e6, 'M'],
  [1e9, 'B'],
  [1e12, 'T'],
];
const BEYOND_TIERS = '999T+';
/** From here on, thousands would round up to "1000k". */
const FIRST_TIER_FROM = 999_500;

/** For axes, headlines and sentences: "$1,234", "$12k", "$3.42M". */
export function fmtMoneyCompact(amount: number): string {
  if (!Number.isFinite(amount)) return '—';
  const size = Math.abs(amount);
  return `${amount < 0 ? '−' : ''}$${compactSize(size)}`;
}

function compactSize(size: number): string {
  if (size < 10_000) return groupedNumber(Math.round(size));
  if (size < FIRST_TIER_FROM) return `${Math.round(size / 1000)}k`;
  for (const [scale, suffix] of SUFFIXED_TIERS) {
    const mantissa = Math.round((size / scale) * 100) / 100;
    if (mantissa < 1000) return mantissa.toFixed(2) + suffix;
  }
  return BEYOND_TIERS;
}

/** Whole dollars: "$12,345", "−$250". */
export function fmtMoney(amount: number): string {
  return withSign(Math.sign(amount) * Math.round(Math.abs(amount)), groupedNumber);
}

/** To the cent: "$12,345.60". */
export function fmtMoneyCents(amount: number): string {
  return withSign(amount, (size) => cents.format(size));
}

const cents = new Intl.NumberFormat('en-US', {
  minimumFractionDigits: 2,
  maximumFractionDigits: 2,
});

function withSign(amount: number, write: (size: number) => string): string {
  if (!Number.isFinite(amount)) return '—';
  return `${amount < 0 ? '−' : ''}$${write(Math.abs(amount))}`;
}

const AMOUNT_SUFFIXES: ReadonlyMap<string, number> = new Map([
  ['k', 1e3],
  ['m', 1e6],
  ['b', 1e9],
]);

/** Reads an amount as people type it: "$1,234.50", "−250", "1.2m". Null: it is no amount. */
export function parseAmount(text: string): number | null {
  const bare = text
    .replace(/[$,\s]/g, '')
    .replaceAll('−', '-')
    .toLowerCase();
  const factor = AMOUNT_SUFFIXES.get(bare.at(-1) ?? '');
  const digits = factor === undefined ? bare : bare.slice(0, -1);
  if (!/^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/.test(digits)) return null;
  const amount = Number(digits) * (factor ?? 1);
  return Number.isFinite(amount) ? amount : null;
}
