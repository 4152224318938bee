/**
 * The plan document, for code outside the engine. Inside the engine, import the file that defines a
 * thing.
 */

export * from './accountCommon.ts';
export * from './accountIdentity.ts';
export * from './accounts.ts';
export * from './assumptions.ts';
export * from './balanceAccounts.ts';
export * from './emptyPlan.ts';
export * from './expenses.ts';
export * from './guaranteedIncome.ts';
export * from './healthcare.ts';
export * from './household.ts';
export * from './incomes.ts';
export * from './insuranceAndIncomeFloor.ts';
export * from './parsePlan.ts';
export * from './planIdentity.ts';
export * from './planIssue.ts';
export * from './planSchema.ts';
export * from './propertyAndDebt.ts';
export * from './retirementActions.ts';
export * from './strategies.ts';
