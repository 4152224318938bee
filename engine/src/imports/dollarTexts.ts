import { groupedNumber } from '../foundation/groupedNumber.ts';
import { onFirstUse } from '../foundation/onFirstUse.ts';

const format = onFirstUse(() => new Intl.NumberFormat('en-US'));

// In these texts, unlike in other sentences, a minus follows the dollar sign: "$-1,234".

export const roundedDollars = (amount: number): string => `$${groupedNumber(amount)}`;

/** With as many cents as there are: "$12.5". */
export const plainDollars = (amount: number): string => `$${format().format(amount)}`;
