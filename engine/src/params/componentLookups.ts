import {
  type ComponentLookup,
  type ComponentLookups,
  PARAMETER_COMPONENT_KEYS,
  PARAMETER_COMPONENTS,
  type ParameterComponentKey,
  type ParameterComponents,
} from './components.ts';

/**
 * Finds the year whose figures a component uses for `year`: that year itself, otherwise the latest
 * loaded year before it, or the first loaded one.
 */
export function parameterComponentForYear(
  key: ParameterComponentKey,
  year: number,
  components: ParameterComponents = activeParameterComponents(),
): ComponentLookup {
  const { years, publishes } = components[key];
  const base = years.findLast((entry) => entry.year <= year) ?? years[0];
  if (base === undefined) throw new RangeError(`parameter component ${key} has no years`);
  const standIn = base.year !== year && publishes !== null;
  return Object.freeze({ key, baseYear: base.year, standIn, source: base.source });
}

export function parameterComponentsForYear(
  year: number,
  components: ParameterComponents = activeParameterComponents(),
): ComponentLookups {
  const lookups = PARAMETER_COMPONENT_KEYS.map((key) => [
    key,
    parameterComponentForYear(key, year, components),
  ]);
  return Object.freeze(Object.fromEntries(lookups));
}

/**
 * The components that grow with inflation and lack a year's own figures, so that those of another
 * year stand in.
 */
export function projectedParameterComponents(
  year: number,
  components: ParameterComponents = activeParameterComponents(),
): ParameterComponentKey[] {
  return PARAMETER_COMPONENT_KEYS.filter(
    (key) =>
      components[key].projectedWhenUnpublished &&
      parameterComponentForYear(key, year, components).standIn,
  );
}

/** Whether a year has any `projectedParameterComponents`. */
export function isParameterYearProjected(year: number): boolean {
  return projectedParameterComponents(year).length > 0;
}

export function activeParameterComponents(): ParameterComponents {
  return PARAMETER_COMPONENTS;
}
