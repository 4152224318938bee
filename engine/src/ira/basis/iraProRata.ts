/**
 * An owner's after-tax money in all IRAs while a year uses it up. Every distribution of the year takes
 * the same share of it (IRC § 72(e)(8)): the fraction is fixed when the year opens.
 */
export interface IraProRata {
  readonly basis: number;
  readonly nontaxableFraction: number;
}

export function openIraProRataYear(basis: number, aggregateIraBalance: number): IraProRata {
  if (basis <= 0) return { basis: 0, nontaxableFraction: 0 };
  if (aggregateIraBalance <= 0) return { basis, nontaxableFraction: 1 };
  return { basis, nontaxableFraction: Math.min(1, basis / aggregateIraBalance) };
}

export interface SplitIraDistribution {
  readonly nontaxable: number;
  readonly taxable: number;
  /** What the distribution leaves to the next one. */
  readonly next: IraProRata;
}

export function splitIraDistribution(state: IraProRata, amount: number): SplitIraDistribution {
  if (amount <= 0) return { nontaxable: 0, taxable: 0, next: state };
  const nontaxable = Math.min(state.basis, amount * state.nontaxableFraction);
  const next = { ...state, basis: state.basis - nontaxable };
  return { nontaxable, taxable: amount - nontaxable, next };
}
