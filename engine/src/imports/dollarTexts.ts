import { groupedNumber } from '../foundation/groupedNumber.ts';

const format = new Intl.NumberFormat('en-US');

// Unlike in other sentences, a minus stands behind the sign: "$-1,234".

export const roundedDollars = (amount: number): string => `$${groupedNumber(amount)}`;

/** With as many cents as there are: "$12.5". */
export const plainDollars = (amount: number): string => `$${format.format(amount)}`;
