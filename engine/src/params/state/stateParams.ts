import { type EnactedStatePack, STATE_ENACTED_YEARS, type StateChange } from './enactedChanges.ts';
import { stateYear2026 } from './records2026/stateYear2026.ts';
import type { StatePack, StateRecord } from './stateRecord.ts';

/** Ascending by year. */
const STATE_PACKS: readonly [StatePack, ...StatePack[]] = [stateYear2026];

const LATEST_STATE_PACK = STATE_PACKS.at(-1) ?? STATE_PACKS[0];

export const LATEST_STATE_PACK_YEAR = LATEST_STATE_PACK.year;

const recordsByYear = new Map<number, ReadonlyMap<string, StateRecord>>();

/**
 * A state's law for a tax year, by its code in any letter case; undefined for a code that has none.
 * Every caller is handed the same frozen record: who needs a variant makes a copy.
 */
export function stateParamsFor(code: string, year: number): StateRecord | undefined {
  let records = recordsByYear.get(year);
  if (records === undefined) {
    records = composeRecords(year);
    recordsByYear.set(year, records);
  }
  return records.get(code.toUpperCase());
}

/** The codes of the 50 states and the District of Columbia, sorted. */
export function modeledStateCodes(): string[] {
  return Object.keys(LATEST_STATE_PACK.states).sort();
}

function composeRecords(year: number): ReadonlyMap<string, StateRecord> {
  const pack = statesPackForYear(year);
  return new Map(
    Object.entries(pack.states).map(([code, record]) => {
      const changes = enactedFor(code, pack.year, year).map(({ states }) => states[code]);
      return [code, deepFrozen(changes.length === 0 ? record : withChanges(record, changes))];
    }),
  );
}

export function statesPackForYear(year: number): StatePack {
  if (year > LATEST_STATE_PACK_YEAR) return LATEST_STATE_PACK;
  return STATE_PACKS.find((pack) => pack.year === year) ?? STATE_PACKS[0];
}

/** The packs that change a state's law after `packYear` and no later than `year`, oldest first. */
export function enactedFor(code: string, packYear: number, year: number): EnactedStatePack[] {
  return STATE_ENACTED_YEARS.filter(
    (enacted) =>
      enacted.year > packYear && enacted.year <= year && enacted.states[code] !== undefined,
  );
}

function withChanges(
  record: StateRecord,
  changes: readonly (StateChange | undefined)[],
): StateRecord {
  const changed: object = Object.assign({}, record, ...changes);
  const inForce = Object.entries(changed).filter(([, value]) => value !== null);
  return Object.fromEntries(inForce) as StateRecord;
}

function deepFrozen<Value>(value: Value): Value {
  if (!Object.isFrozen(value)) {
    Object.freeze(value);
    for (const part of Object.values(value as object)) deepFrozen(part);
  }
  return value;
}
