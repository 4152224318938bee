import { asUsdCents, type UsdCents } from '../../model/fieldKinds.ts';

// Checks shared by records that are kept to the cent, such as those of an owner's IRA basis.

export function requireNonblankId(value: string, label: string): string {
  if (value.trim() === '') throw new RangeError(`${label} must not be blank`);
  return value;
}

export function isFourDigitYear(year: number): boolean {
  return Number.isSafeInteger(year) && year >= 1 && year <= 9999;
}

/**
 * Converts a sum or difference back to cents. Throws if it is negative or too large to be exact.
 */
export function requireCents(value: bigint, label: string): UsdCents {
  if (value < 0n || value > Number.MAX_SAFE_INTEGER) {
    throw new RangeError(`${label} must lie between 0 and the largest exact cent amount`);
  }
  return asUsdCents(Number(value));
}

export function exactSum(amounts: readonly UsdCents[]): bigint {
  return amounts.reduce((sum, amount) => sum + BigInt(amount), 0n);
}

/**
 * Returns a check that throws if an action has two places in a year's schedule, or a place has two
 * actions.
 */
export function scheduleGuard(refusals: {
  readonly actionInTwoPlaces: string;
  readonly placeOfTwoActions: string;
}): (entry: {
  readonly actionId: string;
  readonly scheduledDate: string | null;
  readonly scheduledSequence: number;
}) => void {
  const placeOfAction = new Map<string, string>();
  const actionOfPlace = new Map<string, string>();
  return ({ actionId, scheduledDate, scheduledSequence }) => {
    const place = `${scheduledDate}|${scheduledSequence}`;
    if ((placeOfAction.get(actionId) ?? place) !== place) {
      throw new RangeError(refusals.actionInTwoPlaces);
    }
    if ((actionOfPlace.get(place) ?? actionId) !== actionId) {
      throw new RangeError(refusals.placeOfTwoActions);
    }
    placeOfAction.set(actionId, place);
    actionOfPlace.set(place, actionId);
  };
}

/** Returns a check that throws if it has met the same combination of ids before. */
export function repetitionGuard(refusal: string): (...ids: readonly string[]) => void {
  const met = new Set<string>();
  return (...ids) => {
    const key = JSON.stringify(ids);
    if (met.has(key)) throw new RangeError(refusal);
    met.add(key);
  };
}
