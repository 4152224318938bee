/*
 * Checks three lists of state tax evidence for repeated rows, and two of them for people and
 * accounts that do not fit. The entry function derives the household's person ids and a map of
 * accounts once and lends them to the checks, which do not change them. Households are reported
 * first, then HSAs, then IRAs, and within the last two lists the issues of a row stay together.
 */
import type { Account } from '../accounts.ts';
import type { AddIssue, PlanPath } from '../planIssue.ts';
import type { Plan } from '../planSchema.ts';
import { laterRepeats } from './repeats.ts';

/** Checks the evidence for state taxes against the people and accounts that it names. */
export function checkStateTaxPlanFacts(plan: Plan, addIssue: AddIssue): void {
  const personIds = new Set(plan.household.people.map(({ id }) => id));
  const accountById = new Map(plan.accounts.map((account) => [account.id, account]));
  checkHouseholdYears(plan, addIssue);
  checkHsaEvidence(plan, personIds, accountById, addIssue);
  checkIraBasisEvidence(plan, personIds, accountById, addIssue);
}

function checkHouseholdYears({ stateTaxFacts }: Plan, addIssue: AddIssue): void {
  // laterRepeats leaves out the first row with a given key, so the years 2024, 2025, 2025, 2024
  // give indexes 2 and 3.
  for (const index of laterRepeats(stateTaxFacts.householdYearFacts, ({ year }) => [year])) {
    addIssue(
      ['stateTaxFacts', 'householdYearFacts', index, 'year'],
      'householdYearFacts year values must be unique',
    );
  }
}

function checkHsaEvidence(
  { stateTaxFacts }: Plan,
  personIds: ReadonlySet<string>,
  accountById: ReadonlyMap<string, Account>,
  addIssue: AddIssue,
): void {
  const rows = stateTaxFacts.hsaYearEvidence;
  // The state is put in upper case so that nj and NJ count as one. The owner is left out of the
  // key, so the same HSA, year and state under two owners is a repeat.
  const repeats = laterRepeats(rows, ({ taxYear, accountId, state }) => [
    taxYear,
    accountId,
    state.toUpperCase(),
  ]);
  for (const [index, { accountId, ownerPersonId }] of rows.entries()) {
    const path: PlanPath = ['stateTaxFacts', 'hsaYearEvidence', index];
    // The issue is set on the whole row, because the key is made of several members and none of
    // them is wrong by itself.
    if (repeats.has(index)) {
      addIssue(path, 'hsaYearEvidence must be unique by (taxYear, accountId, state)');
    }
    if (!personIds.has(ownerPersonId)) {
      addIssue([...path, 'ownerPersonId'], 'ownerPersonId must reference a household person');
    }
    // At most one of these three branches reports, since the type matters only for an account that
    // exists and the owner only for an HSA. The person test above is separate, so an unknown
    // person beside a known HSA can get two issues on ownerPersonId.
    const account = accountById.get(accountId);
    if (account === undefined) {
      addIssue([...path, 'accountId'], 'accountId must reference a plan account');
    } else if (account.type !== 'hsa') {
      addIssue([...path, 'accountId'], 'hsaYearEvidence.accountId must reference an HSA account');
    } else if (account.ownerPersonId !== ownerPersonId) {
      addIssue(
        [...path, 'ownerPersonId'],
        'hsaYearEvidence.ownerPersonId must match the HSA account owner',
      );
    }
  }
}

function checkIraBasisEvidence(
  { stateTaxFacts }: Plan,
  personIds: ReadonlySet<string>,
  accountById: ReadonlyMap<string, Account>,
  addIssue: AddIssue,
): void {
  const rows = stateTaxFacts.iraBasisYearEvidence;
  // A row without an accountId gets null in its key. Two such rows for the same year, person and
  // state are therefore repeats, while one of them beside a row for a named account is not.
  const repeats = laterRepeats(rows, ({ taxYear, ownerPersonId, state, accountId = null }) => [
    taxYear,
    ownerPersonId,
    state.toUpperCase(),
    accountId,
  ]);
  for (const [index, { accountId, ownerPersonId }] of rows.entries()) {
    const path: PlanPath = ['stateTaxFacts', 'iraBasisYearEvidence', index];
    if (repeats.has(index)) {
      addIssue(
        path,
        'iraBasisYearEvidence must be unique by (taxYear, ownerPersonId, state, accountId)',
      );
    }
    if (!personIds.has(ownerPersonId)) {
      addIssue([...path, 'ownerPersonId'], 'ownerPersonId must reference a household person');
    }
    // A row may leave the account out, and then there is nothing to look up.
    if (accountId === undefined) continue;
    const account = accountById.get(accountId);
    if (account === undefined) {
      addIssue([...path, 'accountId'], 'accountId must reference a plan account');
    } else if (!('kind' in account && account.kind === 'ira')) {
      addIssue(
        [...path, 'accountId'],
        'iraBasisYearEvidence.accountId must reference an IRA account',
      );
    }
  }
}
