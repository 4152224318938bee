import { onFirstUse } from './onFirstUse.ts';

const format = onFirstUse(() => new Intl.NumberFormat('en-US', { maximumFractionDigits: 0 }));

/** A whole number as a sentence writes it: "12,500". */
export const groupedNumber = (value: number): string => format().format(value);
