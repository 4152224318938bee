/**
 * An owner who reaches this age in a year counts as 59½ for the whole year: IRC § 408A(d)(2)(A)(i).
 */
export const ROTH_QUALIFIED_AGE = 60;

/**
 * The five-year period of a pool, and separately of each conversion: IRC § 408A(d)(2)(B) and
 * (d)(3)(F).
 */
export const ROTH_SEASONING_YEARS = 5;

/** IRC § 72(t)(1). */
const EARLY_DISTRIBUTION_TAX_RATE = 0.1;

/** Money that was converted in one year, and the part of it that was taxed on the way in. */
export interface ConversionLayer {
  readonly year: number;
  readonly amount: number;
  readonly taxableAmount: number;
}

/**
 * The part of a Roth pool that is not earnings. An owner's Roth IRAs, except inherited ones, are
 * one pool, and each employer account is another.
 */
export interface RothBasisState {
  contributionBasis: number;
  /** The oldest first. */
  conversionLayers: readonly ConversionLayer[];
  /** Absent: not tracked. Null: tracked, and not begun. */
  fiveYearPeriodStartYear?: number | null;
}

export interface RothWithdrawalSplit {
  readonly contributions: number;
  readonly conversions: number;
  readonly earnings: number;
  /** The additional tax on early distributions. */
  readonly penalty: number;
  readonly taxableOrdinary: number;
  readonly next: RothBasisState;
}

/**
 * Takes a withdrawal out of a Roth pool in the order that the law sets for Roth IRAs: contributions
 * first, then conversions from the oldest, then earnings. Employer accounts are treated in the same
 * way. `age` is the one that the owner attains in the year.
 */
export function splitRothWithdrawal(
  state: Readonly<RothBasisState>,
  amount: number,
  year: number,
  age: number,
): RothWithdrawalSplit {
  const { contributionBasis, conversionLayers, fiveYearPeriodStartYear } = state;
  const isOfAge = age >= ROTH_QUALIFIED_AGE;
  // A five-year period that has not begun or is not tracked counts as over.
  const isQualified = isOfAge && isSeasoned(fiveYearPeriodStartYear ?? -Infinity, year);

  const withdrawn = Math.max(0, amount);
  const contributions = Math.min(withdrawn, contributionBasis);
  const { taken, left, beyond } = takePrincipal(conversionLayers, withdrawn - contributions);
  const penalized = isOfAge ? 0 : unseasonedTaxable(taken, year) + beyond;
  return {
    contributions,
    conversions: principalOf(taken),
    earnings: beyond,
    penalty: EARLY_DISTRIBUTION_TAX_RATE * penalized,
    taxableOrdinary: isQualified ? 0 : beyond,
    next: {
      ...state,
      contributionBasis: contributionBasis - contributions,
      conversionLayers: left,
    },
  };
}

/** The layers that are left after `debt` is taken out of them, the oldest first. */
export function applyConversionPrincipalDebt(
  layers: readonly ConversionLayer[],
  debt: number,
): readonly ConversionLayer[] {
  return takePrincipal(layers, debt).left;
}

export interface ConsequentialSpill {
  /** The amount that would be taxed or penalized: `unseasonedTaxableSpill` plus `earningsSpill`. */
  readonly consequentialSpill: number;
  readonly conversionPrincipalConsumed: number;
  readonly unseasonedTaxableSpill: number;
  readonly earningsSpill: number;
}

/**
 * Determines what would be taxed or penalized if contributions that a plan only assumes had never
 * been made, and the money had come out of conversions and earnings instead. From
 * `ROTH_QUALIFIED_AGE` on, this is 0.
 */
export function assumedSeedConsequentialSpill(
  { conversionLayers }: Pick<Readonly<RothBasisState>, 'conversionLayers'>,
  assumedSeedAmount: number,
  year: number,
  age: number,
  priorConversionExtraConsumed = 0,
): ConsequentialSpill {
  const layers = applyConversionPrincipalDebt(conversionLayers, priorConversionExtraConsumed);
  const { taken, beyond } = takePrincipal(layers, Math.max(0, assumedSeedAmount));
  const isOfAge = age >= ROTH_QUALIFIED_AGE;
  const unseasonedTaxableSpill = isOfAge ? 0 : unseasonedTaxable(taken, year);
  const earningsSpill = isOfAge ? 0 : beyond;
  return {
    consequentialSpill: unseasonedTaxableSpill + earningsSpill,
    conversionPrincipalConsumed: principalOf(taken),
    unseasonedTaxableSpill,
    earningsSpill,
  };
}

interface PrincipalTaken {
  /**
   * The amount that was taken out of each layer, with the part of it that was taxed at conversion.
   */
  readonly taken: readonly ConversionLayer[];
  readonly left: readonly ConversionLayer[];
  /** The part of the amount that the layers could not cover. */
  readonly beyond: number;
}

/**
 * Takes an amount out of the conversions, the oldest first. Of each conversion, the money that was
 * taxed comes out first: IRC § 408A(d)(4)(B).
 */
function takePrincipal(layers: readonly ConversionLayer[], amount: number): PrincipalTaken {
  if (amount <= 0) return { taken: [], left: layers, beyond: 0 };
  const taken: ConversionLayer[] = [];
  const left: ConversionLayer[] = [];
  let beyond = amount;
  for (const layer of layers) {
    if (beyond === 0) {
      left.push(layer);
      continue;
    }
    const principal = Math.min(beyond, layer.amount);
    const taxed = Math.min(principal, layer.taxableAmount);
    beyond -= principal;
    taken.push({ year: layer.year, amount: principal, taxableAmount: taxed });
    if (principal < layer.amount) {
      left.push({
        year: layer.year,
        amount: layer.amount - principal,
        taxableAmount: layer.taxableAmount - taxed,
      });
    }
  }
  return { taken, left, beyond };
}

function principalOf(layers: readonly ConversionLayer[]): number {
  return layers.reduce((sum, { amount }) => sum + amount, 0);
}

function unseasonedTaxable(taken: readonly ConversionLayer[], year: number): number {
  return taken.reduce(
    (sum, layer) => (isSeasoned(layer.year, year) ? sum : sum + layer.taxableAmount),
    0,
  );
}

function isSeasoned(sinceYear: number, year: number): boolean {
  return year - sinceYear >= ROTH_SEASONING_YEARS;
}
