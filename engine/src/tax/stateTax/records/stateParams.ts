import { ALL_STATES } from './allStates.ts';
import { recordForYear } from './stateFigures.ts';
import type { StateRecord } from './stateRecord.ts';

const recordsByYear = new Map<number, ReadonlyMap<string, StateRecord>>();

/**
 * A state's law for a tax year, by its code in any letter case. Undefined if no state has that
 * code. All callers get the same frozen record, so a caller that needs a variant has to copy it.
 */
export function stateParamsFor(code: string, year: number): StateRecord | undefined {
  let records = recordsByYear.get(year);
  if (records === undefined) {
    records = new Map(
      ALL_STATES.map((figures) => [figures.code, deepFrozen(recordForYear(figures, year))]),
    );
    recordsByYear.set(year, records);
  }
  return records.get(code.toUpperCase());
}

/** The codes of the 50 states and the District of Columbia, sorted. */
export function modeledStateCodes(): string[] {
  return ALL_STATES.map(({ code }) => code).sort();
}

function deepFrozen<Value>(value: Value): Value {
  if (!Object.isFrozen(value)) {
    Object.freeze(value);
    for (const part of Object.values(value as object)) deepFrozen(part);
  }
  return value;
}
