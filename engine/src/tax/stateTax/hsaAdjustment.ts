import { isNonNegativeNumber } from '../amounts.ts';
import type { KnownMoney } from '../knownMoney.ts';
import { emptyLeafAdjustment, requireKnown } from './stateAdjustment.ts';
import type { StateAdjustment, StateTaxWarning } from './stateTaxTypes.ts';

/** A part of an account's assets that was sold, with the state's own basis of it. */
export interface SoldLot {
  readonly proceeds: number;
  readonly basis: number;
}

/** Undefined if a figure is negative or not a finite number. */
export function gainOfLot({ proceeds, basis }: SoldLot): number | undefined {
  const isValid = isNonNegativeNumber(proceeds) && isNonNegativeNumber(basis);
  return isValid ? Math.max(0, proceeds - basis) : undefined;
}

/**
 * Reads an account's facts and collects a warning for each unknown one. If there is any warning,
 * `change` leaves the income as it is.
 */
export class KnownFacts {
  readonly warnings: StateTaxWarning[] = [];

  amount(name: string, money: KnownMoney): number {
    const read = requireKnown(money, name);
    if (read.ok) return read.amount;
    this.warnings.push(read.warning);
    return 0;
  }

  gainOf(lots: readonly SoldLot[], invalid: StateTaxWarning): number {
    let total = 0;
    for (const lot of lots) {
      const gain = gainOfLot(lot);
      if (gain === undefined) this.warnings.push(invalid);
      else total += gain;
    }
    return total;
  }

  change(taxableIncomeDelta: number): StateAdjustment {
    const { warnings } = this;
    return warnings.length > 0
      ? { ...emptyLeafAdjustment(), warnings }
      : { taxableIncomeDelta, taxCredit: 0, warnings };
  }
}
