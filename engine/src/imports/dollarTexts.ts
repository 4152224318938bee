import { groupedNumber } from '../foundation/groupedNumber.ts';
import { onFirstUse } from '../foundation/onFirstUse.ts';

const format = onFirstUse(() => new Intl.NumberFormat('en-US'));

// The minus of a negative amount follows the dollar sign: "$-1,234".

export const roundedDollars = (amount: number): string => `$${groupedNumber(amount)}`;

/** Keeps up to three decimals, and adds none: "$12.5". */
export const plainDollars = (amount: number): string => `$${format().format(amount)}`;
