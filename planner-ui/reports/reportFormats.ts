/** A change in years. 0 has no sign. */
export const fmtSignedYears = (years: number): string => `${years > 0 ? '+' : ''}${years} year(s)`;

export const fmtPct = (percent: number, digits = 1): string => `${percent.toFixed(digits)}%`;
