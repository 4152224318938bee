import { compareCodeUnits } from '../foundation/codeUnitOrder.ts';

/**
 * The sections of a plan that scenario operations may change, and that a plan's stored fingerprint
 * covers.
 */
export const editableRoots = [
  'household',
  'accounts',
  'insurance',
  'careEvents',
  'incomes',
  'incomeFloor',
  'expenses',
  'strategies',
  'assumptions',
] as const;

const allowedRoots: ReadonlySet<string> = new Set(editableRoots);

/**
 * Names that all objects inherit, or through which their prototype is reached. Paths into a plan,
 * and values in scenario operations, must not contain them.
 */
export const dangerousKeys: ReadonlySet<string> = new Set([
  '__proto__',
  'constructor',
  'prototype',
  '__defineGetter__',
  '__defineSetter__',
  '__lookupGetter__',
  '__lookupSetter__',
  'hasOwnProperty',
  'isPrototypeOf',
  'propertyIsEnumerable',
  'toString',
  'toLocaleString',
  'valueOf',
]);

/**
 * The member names of a JSON pointer (RFC 6901). Null if the pointer is invalid, contains an empty
 * name or one of `dangerousKeys`, or leaves the editable sections.
 */
export function decodeScenarioPointer(path: string): string[] | null {
  if (!path.startsWith('/')) return null;
  const segments: string[] = [];
  for (const raw of path.slice(1).split('/')) {
    if (/~(?![01])/.test(raw)) return null;
    const segment = raw.replaceAll('~1', '/').replaceAll('~0', '~');
    if (segment === '' || dangerousKeys.has(segment)) return null;
    segments.push(segment);
  }
  return allowedRoots.has(segments[0] ?? '') ? segments : null;
}

export function encodeScenarioPointer(segments: readonly string[]): string {
  return `/${segments.map((segment) => segment.replaceAll('~', '~0').replaceAll('/', '~1')).join('/')}`;
}

export function byPath(a: { readonly path: string }, b: { readonly path: string }): number {
  return compareCodeUnits(a.path, b.path);
}
