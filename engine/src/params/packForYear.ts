import { activeParameterComponents, parameterComponentsForYear } from './componentLookups.ts';
import {
  type ComponentLookups,
  PARAMETER_COMPONENT_KEYS,
  type ParameterComponentKey,
  type ParameterComponents,
} from './components.ts';
import type { ParameterPack } from './lawPack.ts';
import { year2026 } from './year2026.ts';

/** The law of one calendar year, and for each component the year whose figures it uses. */
export interface YearLookup {
  readonly pack: ParameterPack;
  /**
   * Whether the income-tax figures are those of another year, because the year's own are not
   * loaded.
   */
  readonly isStandIn: boolean;
  readonly components: ComponentLookups;
}

/**
 * Whole packs, ascending by year. Figures published later are added to `components.ts` or
 * `yearTables.ts` instead.
 */
const ENACTED_PACKS: readonly [ParameterPack, ...ParameterPack[]] = [year2026];

/** The latest year for which every agency's figures are loaded. */
export const LATEST_PACK_YEAR = Math.min(
  ...Object.values(activeParameterComponents())
    .filter(({ publishes }) => publishes !== null)
    .map(({ years }) => Math.max(...years.map(({ year }) => year))),
);

const lookups = new Map<number, YearLookup>();

/** Returns the law of a year. Every call with the same year returns the same object. */
export function packForYear(year: number): YearLookup {
  const known = lookups.get(year);
  if (known !== undefined) return known;
  const base = ENACTED_PACKS.findLast((pack) => pack.year <= year) ?? ENACTED_PACKS[0];
  const components = parameterComponentsForYear(year);
  const lookup = Object.freeze({
    pack: composeParameterPack(base, components),
    isStandIn: components.irsIncomeTax.standIn,
    components,
  });
  lookups.set(year, lookup);
  return lookup;
}

/**
 * Returns the base pack with newer figures laid over it. `lookups` gives the year from which each
 * component takes them.
 */
export function composeParameterPack(
  base: ParameterPack,
  lookups: ComponentLookups,
  components: ParameterComponents = activeParameterComponents(),
): ParameterPack {
  let pack = base;
  for (const key of PARAMETER_COMPONENT_KEYS) {
    const { fields, years, resolvedOutsideThePack } = components[key];
    const { baseYear } = lookups[key];
    if (baseYear === base.year || resolvedOutsideThePack) continue;
    const values = years.find((entry) => entry.year === baseYear)?.values;
    if (values === undefined) {
      throw new RangeError(`parameter component ${key} has no figures for ${baseYear}`);
    }
    for (const field of fields) {
      if (!Object.hasOwn(values, field)) {
        throw new RangeError(`parameter component ${key} ${baseYear} is missing ${field}`);
      }
      pack = withFieldValue(pack, field, values[field]);
    }
  }
  return pack;
}

/** A new pack with another value at a path such as `federalTax.amt.exemption`. */
export function withFieldValue(pack: ParameterPack, path: string, value: unknown): ParameterPack {
  const reserved = path.split('.').find((segment) => RESERVED_SEGMENTS.has(segment));
  if (reserved !== undefined) {
    throw new RangeError(`parameter field path ${path} names ${reserved}`);
  }
  return withMember(pack, path, value) as ParameterPack;
}

const RESERVED_SEGMENTS = new Set(['__proto__', 'constructor', 'prototype']);

function withMember(node: unknown, path: string, value: unknown): object {
  const record = isRecord(node) ? node : {};
  const dot = path.indexOf('.');
  if (dot === -1) return { ...record, [path]: value };
  const segment = path.slice(0, dot);
  const member = withMember(ownField(record, segment), path.slice(dot + 1), value);
  return { ...record, [segment]: member };
}

/** A record's own member, never one that it inherits. */
export function ownField(node: unknown, segment: string): unknown {
  if (RESERVED_SEGMENTS.has(segment) || !isRecord(node)) return undefined;
  return Object.hasOwn(node, segment) ? node[segment] : undefined;
}

function isRecord(node: unknown): node is Record<string, unknown> {
  return typeof node === 'object' && node !== null && !Array.isArray(node);
}

/** The pack, with its `year` set to that of the component's figures. */
export function componentPackView(lookup: YearLookup, key: ParameterComponentKey): ParameterPack {
  const { baseYear } = lookup.components[key];
  return baseYear === lookup.pack.year ? lookup.pack : { ...lookup.pack, year: baseYear };
}
