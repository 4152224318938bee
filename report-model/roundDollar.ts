/**
 * Rounds to the whole dollar, halves upward. Adding 0 turns −0 into 0. `JSON.stringify` does so,
 * too, so a report would otherwise differ from the one that is read back.
 */
export const roundDollar = (amount: number): number => Math.round(amount) + 0;
