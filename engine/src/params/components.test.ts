import './testing/lawKnownIn2026.ts';
import { expect, test } from 'vitest';
import {
  isParameterYearProjected,
  parameterComponentForYear,
  parameterComponentsForYear,
  projectedParameterComponents,
} from './componentLookups.ts';
import { PARAMETER_COMPONENT_KEYS, PARAMETER_COMPONENTS } from './components.ts';
import { year2026 } from './year2026.ts';

test('every figure of the pack belongs to one component', () => {
  const owned = Object.values(PARAMETER_COMPONENTS).flatMap((component) => component.fields);
  const { year, ...sections } = year2026;
  expect(unownedOrSharedPaths(sections, owned)).toEqual([]);
});

/**
 * Returns the paths below `node` that `owned` lists not at all or more than once. An owned path
 * covers everything below it.
 */
function unownedOrSharedPaths(node: object, owned: readonly string[], prefix = ''): string[] {
  return Object.entries(node).flatMap(([member, value]) => {
    const path = prefix + member;
    const owners = owned.filter((field) => field === path).length;
    const ownedBelow = owned.some((field) => field.startsWith(`${path}.`));
    if (owners + Number(ownedBelow) !== 1) return [path];
    return ownedBelow ? unownedOrSharedPaths(value, owned, `${path}.`) : [];
  });
}

test('every owned path is a figure of the pack', () => {
  for (const path of Object.values(PARAMETER_COMPONENTS).flatMap(({ fields }) => fields)) {
    expect(year2026).toHaveProperty(path);
  }
});

test.each([
  [2020, 'irsIncomeTax', 2026, true],
  [2020, 'statute', 2026, false],
  [2026, 'cmsMedicare', 2026, false],
  [2035, 'irsIncomeTax', 2026, true],
  [2027, 'irsHsaLimits', 2027, false],
  [2027, 'hhsPovertyAndAca', 2027, false],
  [2040, 'irsHsaLimits', 2027, true],
  [2040, 'hudHecm', 2026, true],
  [2040, 'tablesAndDefaults', 2026, false],
] as const)('in %d, %s reads the figures of %d', (year, key, baseYear, standIn) => {
  expect(parameterComponentForYear(key, year)).toMatchObject({ key, baseYear, standIn });
});

test('a lookup names the publication of the figures it gives', () => {
  const { irsHsaLimits, hhsPovertyAndAca, ...others } = parameterComponentsForYear(2027);
  expect(irsHsaLimits.source).toBe('Rev. Proc. 2026-24');
  expect(hhsPovertyAndAca.source).toBe(
    'Rev. Proc. 2026-26; HHS 2026 poverty guidelines, 91 FR 1797',
  );
  expect(others.irsRetirementPlanLimits.source).toBe('Notice 2025-67');
  expect(Object.keys(parameterComponentsForYear(2027))).toEqual(PARAMETER_COMPONENT_KEYS);
});

test.each([
  [2025, ['irsIncomeTax', 'irsRetirementPlanLimits', 'irsHsaLimits', 'ssaProgram', 'cmsMedicare']],
  [2026, []],
  [2027, ['irsIncomeTax', 'irsRetirementPlanLimits', 'ssaProgram', 'cmsMedicare']],
  [2028, ['irsIncomeTax', 'irsRetirementPlanLimits', 'irsHsaLimits', 'ssaProgram', 'cmsMedicare']],
])('the components projected in %d', (year, keys) => {
  expect(projectedParameterComponents(year)).toEqual(keys);
  expect(isParameterYearProjected(year)).toBe(keys.length > 0);
});
