interface AgeRange {
  readonly min: number;
  readonly max: number;
}

/** The first free age from `wanted` up, otherwise the nearest below it. Null if all are taken. */
export function nextFreeAge(
  taken: readonly number[],
  wanted: number,
  { min, max }: AgeRange,
): number | null {
  for (let age = wanted; age <= max; age += 1) if (!taken.includes(age)) return age;
  for (let age = wanted - 1; age >= min; age -= 1) if (!taken.includes(age)) return age;
  return null;
}
