/**
 * Rounds to the whole dollar, halves upward. This must never change, because reports are stored
 * with a fingerprint of their text. Adding 0 turns −0 into 0, because a text cannot hold −0.
 */
export const roundDollar = (amount: number): number => Math.round(amount) + 0;
