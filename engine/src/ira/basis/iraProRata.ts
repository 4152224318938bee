/**
 * An owner's after-tax money in all traditional IRAs while the year's distributions use it up.
 * Until it is used up, the same fraction of every distribution is untaxed (IRC § 72(e)(8)).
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
  /** The state from which the next distribution is split. */
  readonly next: IraProRata;
}

export function splitIraDistribution(state: IraProRata, amount: number): SplitIraDistribution {
  if (amount <= 0) return { nontaxable: 0, taxable: 0, next: state };
  const nontaxable = Math.min(state.basis, amount * state.nontaxableFraction);
  const next = { ...state, basis: state.basis - nontaxable };
  return { nontaxable, taxable: amount - nontaxable, next };
}
