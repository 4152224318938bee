/** A known amount, which may be 0, or an unknown one. */
export type KnownMoney =
  { readonly known: true; readonly amount: number } | { readonly known: false };

const UNKNOWN: KnownMoney = Object.freeze({ known: false });

export function knownAmount(amount: number): KnownMoney {
  return { known: true, amount };
}

export function unknownAmount(): KnownMoney {
  return UNKNOWN;
}

export function optionalKnownMoney(value: number | undefined): KnownMoney {
  return value === undefined ? UNKNOWN : knownAmount(value);
}
