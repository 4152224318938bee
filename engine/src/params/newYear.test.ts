/*
 * Checks the figures of neighbouring loaded years against each other, and checks that the sources
 * cited name the latest year. `amountsOf` flattens the packs, the marketplace coverage years and
 * the HSA limit years into maps from path to number, so that two years can be matched path by
 * path.
 */
import { expect, test } from 'vitest';
import { LATEST_STATE_PACK_YEAR } from '../tax/stateTax/records/statePackYear.ts';
import { PARAMETER_COMPONENTS } from './components.ts';
import { LATEST_PACK_YEAR, packForYear } from './packForYear.ts';
import { PARAMETER_PROVENANCE } from './provenance.ts';
import { ACA_COVERAGE_YEARS, HSA_LIMIT_YEARS } from './yearTables.ts';

// These tests find what is easily mistyped or forgotten when the figures of a new year are loaded.

test('no figure of a year is half or double that of the year before', () => {
  const loadedYears = Object.values(PARAMETER_COMPONENTS).flatMap(({ years }) =>
    years.map(({ year }) => year),
  );
  const packs = [...new Set(loadedYears)].sort().map((year) => packForYear(year).pack);
  const jumps = [packs, ACA_COVERAGE_YEARS, HSA_LIMIT_YEARS].flatMap((years) =>
    years.slice(1).flatMap((figures, index) => {
      const before = amountsOf(years[index]);
      return [...amountsOf(figures)].filter(([path, amount]) => {
        // A path that the year before lacks counts as 0 there, so a new figure other than 0 is
        // reported.
        const earlier = before.get(path) ?? 0;
        // 7,000 to 7,500 passes, but 7,500 to 75,000 or to exactly 3,750 is reported. Equal
        // amounts are let through first, because 0 would fail these strict bounds against itself.
        return amount !== earlier && !(amount > earlier / 2 && amount < earlier * 2);
      });
    }),
  );
  expect(jumps).toEqual([]);
});

/** All numbers by their paths, except `colaPct`, because benefits may rise by any percentage. */
function amountsOf(node: unknown, path = ''): Map<string, number> {
  // A `colaPct` falls through to the next line, which drops it along with texts and null.
  if (typeof node === 'number' && !path.endsWith('.colaPct')) return new Map([[path, node]]);
  if (typeof node !== 'object' || node === null) return new Map();
  return new Map(
    Object.entries(node).flatMap(([member, value]) => [...amountsOf(value, `${path}.${member}`)]),
  );
}

test.each([
  ['medicare-irmaa', 'url', LATEST_PACK_YEAR],
  ['state-income-tax', 'figures', LATEST_STATE_PACK_YEAR],
  ['state-income-tax', 'url', LATEST_STATE_PACK_YEAR],
] as const)('provenance.ts cites for %s the %s of %d', (id, member, year) => {
  const source = PARAMETER_PROVENANCE.find((cited) => cited.id === id);
  expect(source?.[member]).toContain(String(year));
});
