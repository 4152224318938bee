/*
 * Checks which decisions of a household the strategies schema keeps, fills in or refuses. Most
 * cases start from one full, valid sample and replace a single member, so that the outcome depends
 * on that member alone.
 */
import { expect, test } from 'vitest';
import { strategiesSchema } from './strategies.ts';

const conversions = [{ year: 2028, amount: 20_000 }];
/**
 * `targetValue` is null because `acaCliff` needs no number. The key itself must still be there; a
 * case below refuses it as undefined.
 */
const fillToTarget = {
  mode: 'fillToTarget',
  target: 'acaCliff',
  targetValue: null,
  startYear: 2027,
  endYear: 2030,
};
const strategies = {
  withdrawalOrder: { mode: 'bracketTargeted', bracketPct: 23 },
  rothConversion: fillToTarget,
  qcdAnnual: 5000,
  retirementActions: [
    {
      actionId: 'gift',
      year: 2027,
      requestedAmount: 500_000,
      provenance: { source: 'migration' },
      kind: 'legacyAggregateQcd',
      legacyField: 'qcdAnnual',
    },
  ],
  itemizedDeductions: { stateAndLocalTaxes: 8000, mortgageInterest: 0, charitable: 2000 },
  taxableSafetyNetFloor: 30_000,
  survivorReserveTarget: 0,
};

test('all that a household has decided is kept, in its order', () => {
  const shuffled = Object.fromEntries(Object.entries(strategies).reverse());
  // Compares strings, since key order would not matter to `toStrictEqual`. The keys must come back
  // in the order of the schema.
  expect(JSON.stringify(strategiesSchema.parse(shuffled))).toBe(JSON.stringify(strategies));
});

test('a plan without named actions has none', () => {
  const least = {
    withdrawalOrder: { mode: 'proportional' },
    rothConversion: { mode: 'none' },
    qcdAnnual: 0,
  };
  // `toStrictEqual` also fails on keys that are present but undefined, so the optional members
  // must be truly absent from the result.
  expect(strategiesSchema.parse(least)).toStrictEqual({ ...least, retirementActions: [] });
});

test.each([
  { mode: 'manual', conversions },
  { mode: 'optimized', conversions },
  { mode: 'optimized', conversions, optimizedAtIso: '2026-05-01T10:00:00.000Z' },
])('a schedule of conversions is kept as given (%#)', (rothConversion) => {
  const parsed = strategiesSchema.parse({ ...strategies, rothConversion });
  expect(parsed.rothConversion).toStrictEqual(rothConversion);
});

// Each case expects exactly one issue. For `manual` without `conversions` that works because
// `mode` picks one variant first, and the other variants then add no issues of their own. A
// `bracketPct` of 0 fails since the rate must be above 0.
test.each<[change: object, path: string]>([
  [{ withdrawalOrder: { mode: 'random' } }, 'withdrawalOrder.mode'],
  [{ withdrawalOrder: { mode: 'bracketTargeted', bracketPct: 0 } }, 'withdrawalOrder.bracketPct'],
  [{ rothConversion: { mode: 'all' } }, 'rothConversion.mode'],
  [{ rothConversion: { mode: 'manual' } }, 'rothConversion.conversions'],
  [{ rothConversion: { ...fillToTarget, targetValue: undefined } }, 'rothConversion.targetValue'],
  [{ qcdAnnual: undefined }, 'qcdAnnual'],
  [
    { itemizedDeductions: { charitable: 1, mortgageInterest: 1 } },
    'itemizedDeductions.stateAndLocalTaxes',
  ],
])('a household cannot decide %j', (change, path) => {
  const { error } = strategiesSchema.safeParse({ ...strategies, ...change });
  expect(error?.issues.map((issue) => issue.path.join('.'))).toEqual([path]);
});
