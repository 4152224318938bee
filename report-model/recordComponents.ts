import {
  activeParameterComponents,
  parameterComponentForYear,
  projectedParameterComponents,
} from '#engine/params/componentLookups.ts';
import type { ParameterComponentKey } from '#engine/params/components.ts';

/** Law figures that are projected from some year on. Plan records store them in this form. */
export interface ProjectedComponent {
  readonly key: ParameterComponentKey;
  readonly label: string;
  readonly firstProjectedYear: number;
  /** The latest year with published figures. Later ones are projected from them. */
  readonly projectedFromYear: number;
}

/** May be raised, never lowered, because the limit also applies to records that are stored. */
export const MAX_PLAN_RECORD_PROJECTED_COMPONENTS = 32;

/** Null if there are more than a record may contain. */
export function projectedComponentsForRecord(
  startYear: number,
  endYear: number,
  readYear = engineProjectedComponents,
): readonly ProjectedComponent[] | null {
  const found = firstProjections(startYear, endYear, readYear);
  return found.length > MAX_PLAN_RECORD_PROJECTED_COMPONENTS ? null : found;
}

/** Lists the components that are projected between these years, each with the first such year. */
export function firstProjections(
  startYear: number,
  endYear: number,
  readYear = engineProjectedComponents,
): readonly ProjectedComponent[] {
  const found = new Map<ProjectedComponent['key'], ProjectedComponent>();
  for (let year = startYear; year <= endYear; year += 1) {
    for (const component of readYear(year)) {
      if (!found.has(component.key)) found.set(component.key, component);
    }
  }
  return [...found.values()];
}

export function engineProjectedComponents(year: number): readonly ProjectedComponent[] {
  return projectedParameterComponents(year).map((key) => ({
    key,
    label: activeParameterComponents()[key].label,
    firstProjectedYear: year,
    projectedFromYear: parameterComponentForYear(key, year).baseYear,
  }));
}
