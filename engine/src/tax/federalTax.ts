/**
 * Collects exports about income tax for code outside the engine. Inside the engine, import the
 * files that define them.
 */
export * from './capitalLoss.ts';
export * from './charitableParameters.ts';
export * from './deductions.ts';
export * from './federalEnrichment.ts';
export * from './federalIncomeTax.ts';
export * from './filingStatus.ts';
export * from './preferentialAndMinimumTax.ts';
export * from './taxableSocialSecurity.ts';
export * from './taxCalculator.ts';
export * from './taxComputation.ts';
export * from './taxInput.ts';
export * from './zeroRateLtcgHeadroom.ts';
