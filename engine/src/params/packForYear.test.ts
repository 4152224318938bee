/*
 * Tests how the law of a year is looked up, laid together from components and written or read by
 * path. This import binds no names and stands first, so that it runs before the modules under test
 * are loaded. Most cases start from `year2026` and check by identity what is shared and by value
 * what is replaced.
 */
import './testing/lawKnownIn2026.ts';
import { describe, expect, test } from 'vitest';
import { parameterComponentsForYear } from './componentLookups.ts';
import {
  PARAMETER_COMPONENTS,
  type ParameterComponents,
  type ParameterComponentYear,
} from './components.ts';
import {
  componentPackView,
  composeParameterPack,
  ownField,
  packForYear,
  withFieldValue,
} from './packForYear.ts';
import { year2026 } from './year2026.ts';

test.each([
  [1990, true],
  [2026, false],
  [2027, true],
  [2300, true],
])('%d is answered once, with the 2026 pack', (year, isStandIn) => {
  const lookup = packForYear(year);
  expect(lookup.pack).toBe(year2026);
  expect(lookup.isStandIn).toBe(isStandIn);
  // The same object must come back, because lookups are kept by year.
  expect(packForYear(year)).toBe(lookup);
});

test('a component sees the pack under the year whose figures it gives', () => {
  const lookup = packForYear(2030);
  expect(componentPackView(lookup, 'cmsMedicare')).toBe(lookup.pack);
  // The HSA figures for 2030 are those of 2027 while the pack is that of 2026, so the view is a
  // copy with another `year`. The Medicare figures share the pack's year and need no copy.
  expect(componentPackView(lookup, 'irsHsaLimits')).toEqual({ ...lookup.pack, year: 2027 });
});

describe('a component that has loaded figures of a later year', () => {
  // The QCD limit belongs to the component replaced below. The other members of `rmd` must come
  // through unchanged.
  const { qcdAnnualLimit: _, ...lifeTables } = year2026.rmd;
  // Numbers the fields in their listed order, from 1,000 to 1,008 for `rmd.qcdAnnualLimit`.
  // Reordering the component's fields therefore changes the amounts expected below.
  const limits = Object.fromEntries(
    PARAMETER_COMPONENTS.irsRetirementPlanLimits.fields.map((field, i) => [field, 1_000 + i]),
  );

  test('is laid over the pack, which shares all else with its base', () => {
    const pack = composedFor2028({ year: 2027, source: 'Notice 2026-70', values: limits });
    expect(pack.contributionLimits).toEqual({
      ...year2026.contributionLimits,
      employee401k: 1_000,
      catchUp50: 1_001,
      superCatchUp60to63: 1_002,
      rothCatchUpWageThreshold: 1_003,
      ira: 1_004,
      iraCatchUp50: 1_005,
      section415cLimit: 1_006,
      section401a17CompensationLimit: 1_007,
    });
    expect(pack.rmd).toEqual({ ...lifeTables, qcdAnnualLimit: 1_008 });
    // Only the records along a written path are copied, so a neighbour of the QCD limit stays the
    // same object.
    expect(pack.rmd.singleLifeTable).toBe(year2026.rmd.singleLifeTable);
    expect(pack.federalTax).toBe(year2026.federalTax);
    expect(year2026.contributionLimits.ira).toBe(7_500);
  });

  test('is refused without all of its figures', () => {
    const { 'rmd.qcdAnnualLimit': __, ...incomplete } = limits;
    const entry = { year: 2027, source: 'Notice 2026-70' };
    // An entry without `values` fails as a whole, before single fields are looked at.
    expect(() => composedFor2028(entry)).toThrow(
      new RangeError('parameter component irsRetirementPlanLimits has no figures for 2027'),
    );
    expect(() => composedFor2028({ ...entry, values: incomplete })).toThrow(
      new RangeError(
        'parameter component irsRetirementPlanLimits 2027 is missing rmd.qcdAnnualLimit',
      ),
    );
  });

  // Puts the entry in place of the component's own years from `entry.year` on, so that 2028 takes
  // its figures from the entry.
  function composedFor2028(entry: ParameterComponentYear) {
    const { irsRetirementPlanLimits } = PARAMETER_COMPONENTS;
    const components: ParameterComponents = {
      ...PARAMETER_COMPONENTS,
      irsRetirementPlanLimits: {
        ...irsRetirementPlanLimits,
        years: [...irsRetirementPlanLimits.years.filter(({ year }) => year < entry.year), entry],
      },
    };
    return composeParameterPack(year2026, parameterComponentsForYear(2028, components), components);
  }
});

// The reserved name stands at the start, in the middle and at the end, since the whole path is
// checked before anything is written.
test.each([
  ['constructor.x', 'constructor'],
  ['federalTax.__proto__.polluted', '__proto__'],
  ['federalTax.prototype', 'prototype'],
])('the path %s writes nothing', (path, segment) => {
  expect(() => withFieldValue(year2026, path, 1)).toThrow(
    new RangeError(`parameter field path ${path} names ${segment}`),
  );
});

test('a path through something that is no record makes the records it needs', () => {
  // `year` holds a number and `of` does not exist, so both are replaced by new records.
  expect(withFieldValue(year2026, 'year.of.issue', 2025)).toEqual({
    ...year2026,
    year: { of: { issue: 2025 } },
  });
});

test('only own members of records are read', () => {
  expect(ownField({ figure: 1 }, 'figure')).toBe(1);
  expect(ownField({ figure: 1 }, 'toString')).toBeUndefined();
  // `JSON.parse` makes `__proto__` an own member, so only the check for reserved names can turn it
  // away.
  expect(ownField(JSON.parse('{"__proto__": 1}'), '__proto__')).toBeUndefined();
  expect(ownField([1], '0')).toBeUndefined();
});
