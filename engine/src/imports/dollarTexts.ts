import { groupedNumber } from '../foundation/groupedNumber.ts';
import { onFirstUse } from '../foundation/onFirstUse.ts';

const format = onFirstUse(() => new Intl.NumberFormat('en-US'));

// Unlike in other sentences, a minus stands behind the sign: "$-1,234".

export const roundedDollars = (amount: number): string => `$${groupedNumber(amount)}`;

/** With as many cents as there are: "$12.5". */
export const plainDollars = (amount: number): string => `$${format().format(amount)}`;
