/**
 * Recognises release versions and puts them in order. A version is split into its three numbers
 * and its pre-release identifiers, and both lists go through the same comparison, the numbers
 * first. `compareSemver` does not throw on text that the pattern rejects, so its order means
 * something only for versions that pass `isReleaseVersion`.
 */
const RELEASE_VERSION = /^(\d+)\.(\d+)\.(\d+)(?:-([\dA-Za-z-]+(?:\.[\dA-Za-z-]+)*))?$/;

export function isReleaseVersion(version: string): boolean {
  return RELEASE_VERSION.test(version);
}

/** Negative where `a` is the older release, by the precedence of Semantic Versioning 2.0.0. */
export function compareSemver(a: string, b: string): number {
  const [numbersOfA, preReleaseOfA] = partsOf(a);
  const [numbersOfB, preReleaseOfB] = partsOf(b);
  return (
    compareLists(numbersOfA, numbersOfB) ||
    // A release comes after its pre-releases.
    Number(preReleaseOfA.length === 0) - Number(preReleaseOfB.length === 0) ||
    compareLists(preReleaseOfA, preReleaseOfB)
  );
}

/**
 * Splits `1.2.0-beta.2` into `1`, `2`, `0` and `beta`, `2`. Without a pre-release the second list
 * is empty.
 */
function partsOf(version: string): readonly [readonly string[], readonly string[]] {
  const [, major = '', minor = '', patch = '', preRelease] = RELEASE_VERSION.exec(version) ?? [];
  return [[major, minor, patch], preRelease?.split('.') ?? []];
}

function compareLists(a: readonly string[], b: readonly string[]): number {
  for (const [index, identifier] of a.entries()) {
    const other = b[index];
    if (other === undefined) return 1;
    const order = compareIdentifiers(identifier, other);
    if (order !== 0) return order;
  }
  // Reached when all identifiers of `a` have an equal partner. The shorter list comes first:
  // `beta` against `beta.1` gives 1 - 2 = -1.
  return a.length - b.length;
}

/** Numbers come before words. */
function compareIdentifiers(a: string, b: string): number {
  const isNumberA = /^\d+$/.test(a);
  const isNumberB = /^\d+$/.test(b);
  // As numbers, 2 comes before 10; as text it would come after.
  if (isNumberA && isNumberB) return Number(a) - Number(b);
  if (isNumberA !== isNumberB) return isNumberA ? -1 : 1;
  if (a === b) return 0;
  return a < b ? -1 : 1;
}
