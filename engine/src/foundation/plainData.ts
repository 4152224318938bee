import { compareCodeUnits } from './codeUnitOrder.ts';
import { isPlainRecord } from './jsonValues.ts';

/**
 * Whether two values hold the same data, whatever the order of members. Zero and negative zero
 * differ, `NaN` equals itself, and an instance of a class equals only itself.
 */
export function same(left: unknown, right: unknown): boolean {
  if (Object.is(left, right)) return true;
  if (Array.isArray(left)) {
    return (
      Array.isArray(right) &&
      left.length === right.length &&
      left.every((item, index) => same(item, right[index]))
    );
  }
  if (!isPlainRecord(left) || !isPlainRecord(right)) return false;
  const names = Object.keys(left).sort(compareCodeUnits);
  const others = Object.keys(right).sort(compareCodeUnits);
  return (
    names.length === others.length &&
    names.every((name, index) => name === others[index] && same(left[name], right[name]))
  );
}

/**
 * Freezes a record that was just built, with all lists and records in it. Skips a part that is
 * already frozen, with everything in it.
 */
export function deepFreeze<Value>(value: Value): Value {
  if (typeof value === 'object' && value !== null && !Object.isFrozen(value)) {
    Object.freeze(value);
    for (const member of Object.values(value)) deepFreeze(member);
  }
  return value;
}
