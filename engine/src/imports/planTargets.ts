import { cloneJson, isPlainRecord, ownMember } from '../foundation/jsonValues.ts';
import { dangerousKeys } from '../scenarios/pointer.ts';

/** The place in a plan that a target such as `accounts[3].costBasis` names. */
export type IntakeTarget =
  /** `accounts[3]` */
  | { readonly kind: 'record'; readonly array: string; readonly index: number }
  /** `accounts[3].costBasis` */
  | {
      readonly kind: 'arrayScalar';
      readonly array: string;
      readonly index: number;
      readonly key: string;
    }
  /** `household.people[0].dob` */
  | { readonly kind: 'peopleScalar'; readonly index: number; readonly key: string }
  /** `household.state` */
  | { readonly kind: 'objScalar'; readonly obj: string; readonly key: string };

const NAME = '([A-Za-z_][A-Za-z0-9_]*)';
const INDEX = '\\[([0-9]+)\\]';
const IN_LIST = new RegExp(`^${NAME}${INDEX}(?:\\.${NAME})?$`);
const OF_PERSON = new RegExp(`^household\\.people${INDEX}\\.${NAME}$`);
const OF_SECTION = new RegExp(`^${NAME}\\.${NAME}$`);

/**
 * Reads a target such as `accounts[3].costBasis`. Null for an id, which no import may change, and
 * for any text that is no such target. The plan may lack the place.
 */
export function parseTarget(target: string): IntakeTarget | null {
  if (isProtectedIntakeTarget(target)) return null;
  if (target.split(/[.[\]]/).some((name) => dangerousKeys.has(name))) return null;
  const inList = IN_LIST.exec(target);
  if (inList) {
    const [, array = '', index, key] = inList;
    const place = { array, index: Number(index) };
    return key === undefined
      ? { kind: 'record', ...place }
      : { kind: 'arrayScalar', ...place, key };
  }
  const ofPerson = OF_PERSON.exec(target);
  if (ofPerson) {
    const [, index, key = ''] = ofPerson;
    return { kind: 'peopleScalar', index: Number(index), key };
  }
  const ofSection = OF_SECTION.exec(target);
  // People have targets of their own.
  if (!ofSection || target === 'household.people') return null;
  const [, obj = '', key = ''] = ofSection;
  return { kind: 'objScalar', obj, key };
}

/** Whether a target is an id, which no import may change because other records refer to it. */
export function isProtectedIntakeTarget(target: string): boolean {
  return target.endsWith('.id');
}

/** The value that the plan has at a target, or undefined. */
export function readAtPath(plan: unknown, target: string): unknown {
  return wayTo(target)?.reduce(memberOf, plan);
}

/** A copy of the plan with the value at the target; null where the way to it does not exist. */
export function applyAtPath(plan: unknown, target: string, value: unknown): unknown {
  const copy = cloneJson(plan);
  return writeAtPath(copy, target, value) ? copy : null;
}

/** Writes the value into `plan` itself. False if the way to the target does not exist. */
export function writeAtPath(plan: unknown, target: string, value: unknown): boolean {
  const way = wayTo(target) ?? [];
  const holder = way.slice(0, -1).reduce(memberOf, plan);
  const name = way.at(-1);
  if (typeof name === 'string' && isPlainRecord(holder)) holder[name] = value;
  else if (typeof name === 'number' && isPlaceIn(holder, name)) holder[name] = value;
  else return false;
  return true;
}

/** A copy of the plan without the record; null where there is none. */
export function removeRecordAtPath(plan: unknown, target: string): unknown {
  const parsed = parseTarget(target);
  if (parsed?.kind !== 'record') return null;
  const copy = cloneJson(plan);
  const list = memberOf(copy, parsed.array);
  if (!isPlaceIn(list, parsed.index)) return null;
  list.splice(parsed.index, 1);
  return copy;
}

const isPlaceIn = (list: unknown, index: number): list is unknown[] =>
  Array.isArray(list) && index < list.length;

type Step = string | number;

function wayTo(target: string): readonly Step[] | null {
  const parsed = parseTarget(target);
  switch (parsed?.kind) {
    case 'record':
      return [parsed.array, parsed.index];
    case 'arrayScalar':
      return [parsed.array, parsed.index, parsed.key];
    case 'peopleScalar':
      return ['household', 'people', parsed.index, parsed.key];
    case 'objScalar':
      return [parsed.obj, parsed.key];
    case undefined:
      return null;
  }
}

function memberOf(holder: unknown, step: Step): unknown {
  if (typeof step === 'number') return Array.isArray(holder) ? holder[step] : undefined;
  return isPlainRecord(holder) ? ownMember(holder, step) : undefined;
}

/**
 * Whether a path is protected. A protected record protects its fields, and a protected field its
 * record.
 */
export function isProtectedPath(path: string, protectedTargets: readonly string[]): boolean {
  return protectedTargets.some(
    (target) => target === path || isInside(target, path) || isInside(path, target),
  );
}

const isInside = (path: string, outer: string) =>
  path.startsWith(`${outer}.`) || path.startsWith(`${outer}[`);
