/**
 * To the whole dollar, halves upward. Reports are kept with a fingerprint of their text, so this must
 * never change. The sum makes 0 of −0, which a text cannot hold.
 */
export const roundDollar = (amount: number): number => Math.round(amount) + 0;
