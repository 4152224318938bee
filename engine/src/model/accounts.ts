/*
 * Joins the schemas of all account types into one union told apart by `type`, and adds the rules
 * that depend on several members of a row. `Account` is the output of the plain union, so the
 * checks can take it as their parameter while the schema with rules is built on top. Each check
 * narrows the row to the types it concerns and returns early for the rest.
 */
import type * as z from 'zod';
import {
  cashAccountSchema,
  equityCompAccountSchema,
  hsaAccountSchema,
  rothAccountSchema,
  taxableAccountSchema,
  traditionalAccountSchema,
} from './balanceAccounts.ts';
import { variants, withRules } from './fieldKinds.ts';
import { annuitySchema, pensionSchema } from './guaranteedIncome.ts';
import type { AddIssue } from './planIssue.ts';
import { debtSchema, propertySchema } from './propertyAndDebt.ts';

/**
 * Add a new type that has a balance to `BalanceAccount` and `BALANCE_ACCOUNT_TYPES`, too, and to
 * the orders of withdrawals in `yearWithdrawals.ts`. The compiler reports only some of the places
 * that need it.
 */
export const accountUnionSchema = variants('type', [
  taxableAccountSchema,
  equityCompAccountSchema,
  traditionalAccountSchema,
  rothAccountSchema,
  hsaAccountSchema,
  cashAccountSchema,
  pensionSchema,
  annuitySchema,
  propertySchema,
  debtSchema,
]);

/** A row of a plan's accounts. */
export type Account = z.output<typeof accountUnionSchema>;

/**
 * Parsing with `accountUnionSchema` alone skips these rules. Neither check stops the other, so one
 * row can collect issues from both.
 */
export const accountSchema = withRules(accountUnionSchema, (account, addIssue) => {
  checkEmployerPlanMembers(account, addIssue);
  checkInheritedRoth(account, addIssue);
});

/**
 * Concerns retirement accounts whose `kind` is not `employer`. The two members are tested
 * separately, so an IRA with both a plan type and a match gets two issues, the plan type first.
 */
function checkEmployerPlanMembers(account: Account, addIssue: AddIssue): void {
  if (account.type !== 'traditional' && account.type !== 'roth') return;
  if (account.kind === 'employer') return;
  if (account.type === 'traditional' && account.employerPlanType !== undefined) {
    addIssue(
      ['employerPlanType'],
      'employerPlanType can only be set on an employer retirement account.',
    );
  }
  if (account.employerMatch !== undefined) {
    addIssue(['employerMatch'], 'Employer match can only be set on employer retirement accounts.');
  }
}

/**
 * A Roth row must satisfy both conditions, and each is reported on its own path. Traditional rows
 * are not held to them.
 */
function checkInheritedRoth(account: Account, addIssue: AddIssue): void {
  if (account.type !== 'roth' || account.inherited === undefined) return;
  if (account.inherited.beneficiary === undefined) {
    addIssue(
      ['inherited', 'beneficiary'],
      'an inherited Roth account must carry beneficiary facts (the legacy two-field approximation never covered Roth); supply beneficiaryClass, edbCategory, beneficiaryBirthYear, soleBeneficiary, and provenance',
    );
  }
  if (account.inherited.decedentHadStartedRmds) {
    addIssue(
      ['inherited', 'decedentHadStartedRmds'],
      'a Roth inherited account cannot have decedentHadStartedRmds true (a Roth owner is always treated as dying before the RBD, §1.408A-6 A-14(b)); set decedentHadStartedRmds to false',
    );
  }
}
