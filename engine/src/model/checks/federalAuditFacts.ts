/*
 * Compares tax records in a plan with its people and accounts, and reports records with an unknown
 * person, no matching account, a repeated key or years out of order. The exported function
 * collects the person ids once and runs the checks one after another, which also sets the order of
 * the issues. A row that fails one rule is still tested against the others where they apply.
 */
import { isoYear } from '../../params/civilDates.ts';
import type { Account } from '../accounts.ts';
import type { RothAccount, TraditionalAccount } from '../balanceAccounts.ts';
import type { AddIssue, PlanPath } from '../planIssue.ts';
import type { Plan } from '../planSchema.ts';
import { laterRepeats } from './repeats.ts';

/**
 * Checks employer plan ids, inherited Roth pools, deferral history and election facts against the
 * plan's people and accounts.
 */
export function checkFederalAuditPlanFacts(plan: Plan, addIssue: AddIssue): void {
  const personIds = new Set(plan.household.people.map(({ id }) => id));
  checkEmployerPlanIds(plan, addIssue);
  checkInheritedRothPools(plan, personIds, addIssue);
  checkDeferralHistory(plan, personIds, addIssue);
  checkSpousalElectionYears(plan, addIssue);
}

function checkEmployerPlanIds({ accounts }: Plan, addIssue: AddIssue): void {
  for (const [index, account] of accounts.entries()) {
    if (!isRetirementAccount(account)) continue;
    // An employer account may lack the id, but then `checkDeferralHistory` cannot match a row to
    // it.
    if (account.kind === 'ira' && account.employerPlanId !== undefined) {
      addIssue(
        ['accounts', index, 'employerPlanId'],
        'employerPlanId is valid only on employer-plan accounts',
      );
    }
  }
}

function checkInheritedRothPools(
  { accounts, inheritedRothTaxCharacterPools: pools }: Plan,
  personIds: ReadonlySet<string>,
  addIssue: AddIssue,
): void {
  // Holds the positions of rows whose key occurred earlier, so the first of several equal rows is
  // not reported.
  const repeats = laterRepeats(pools, (pool) => [pool.beneficiaryPersonId, pool.decedentId]);
  for (const [index, pool] of pools.entries()) {
    const path: PlanPath = ['inheritedRothTaxCharacterPools', index];
    const { beneficiaryPersonId, decedentId, firstRothContributionTaxYear } = pool;
    if (repeats.has(index)) {
      addIssue(
        path,
        'inheritedRothTaxCharacterPools must be unique by (beneficiaryPersonId, decedentId)',
      );
    }
    if (!personIds.has(beneficiaryPersonId)) {
      addIssue(
        [...path, 'beneficiaryPersonId'],
        'beneficiaryPersonId must reference a household person',
      );
    }
    // The first Roth account that fits supplies the death year. An account that is not inherited
    // maps to undefined, hence the optional access in `find`.
    const inherited = accounts
      .filter(({ type, ownerPersonId }) => type === 'roth' && ownerPersonId === beneficiaryPersonId)
      .map(inheritanceOf)
      .find((candidate) => candidate?.decedentId === decedentId);
    // Without a match there is no death year to compare with, so the year is tested in the other
    // branch.
    if (inherited === undefined) {
      addIssue(
        path,
        'inheritedRothTaxCharacterPools entry requires a matching inherited Roth account for the beneficiary and decedentId',
      );
    } else if (firstRothContributionTaxYear > inherited.ownerDeathYear) {
      addIssue(
        [...path, 'firstRothContributionTaxYear'],
        'firstRothContributionTaxYear cannot be after the decedent ownerDeathYear',
      );
    }
    // `unknown` is an accepted answer and is treated as no layers, so it cannot contain a
    // duplicate.
    const layers = pool.conversionLayers === 'unknown' ? [] : pool.conversionLayers;
    // A set keeps one of each year: 2018, 2019 and 2019 give a size of 2 against 3 layers. The
    // pool gets one issue however many years repeat.
    if (new Set(layers.map(({ conversionTaxYear }) => conversionTaxYear)).size < layers.length) {
      addIssue(
        [...path, 'conversionLayers'],
        'conversionLayers must not duplicate conversionTaxYear',
      );
    }
  }
}

function checkDeferralHistory(
  { accounts, employerElectiveDeferralHistory: rows }: Plan,
  personIds: ReadonlySet<string>,
  addIssue: AddIssue,
): void {
  const repeats = laterRepeats(rows, (row) => [
    row.ownerPersonId,
    row.employerPlanId,
    row.contributionYear,
  ]);
  for (const [index, { ownerPersonId, employerPlanId }] of rows.entries()) {
    const path: PlanPath = ['employerElectiveDeferralHistory', index];
    if (repeats.has(index)) {
      addIssue(
        path,
        'employerElectiveDeferralHistory must be unique by (ownerPersonId, employerPlanId, contributionYear)',
      );
    }
    if (!personIds.has(ownerPersonId)) {
      addIssue([...path, 'ownerPersonId'], 'ownerPersonId must reference a household person');
    }
    // The conditions must all hold for one and the same account, so a plan id on another person's
    // account does not count.
    const hasAccount = accounts.some(
      (account) =>
        isRetirementAccount(account) &&
        account.kind === 'employer' &&
        account.employerPlanId === employerPlanId &&
        account.ownerPersonId === ownerPersonId,
    );
    if (!hasAccount) {
      addIssue(
        [...path, 'employerPlanId'],
        'employerPlanId must resolve to at least one employer account owned by ownerPersonId',
      );
    }
  }
}

function checkSpousalElectionYears({ accounts }: Plan, addIssue: AddIssue): void {
  for (const [index, account] of accounts.entries()) {
    const inherited = inheritanceOf(account);
    const facts = inherited?.beneficiary?.spousalElectionFacts;
    if (inherited === undefined || facts === undefined) continue;
    const { ownerDeathYear } = inherited;
    // The defaults stand in for undefined, while an explicit null election year passes through as
    // it is; either way the election test below is skipped.
    const { nonRolloverContributionYears = [], affirmativeElectionYear = null } = facts;
    const asOfYear = isoYear(facts.provenance.asOf);
    const path = ['accounts', index, 'inherited', 'beneficiary', 'spousalElectionFacts'];
    for (const [entry, year] of nonRolloverContributionYears.entries()) {
      const entryPath = [...path, 'nonRolloverContributionYears', entry];
      // The death year itself and the year of the record both pass: with 2020 and 2026 as bounds,
      // 2019 and 2027 are refused.
      if (year < ownerDeathYear) {
        addIssue(entryPath, 'nonRolloverContributionYears cannot precede ownerDeathYear');
      }
      if (year > asOfYear) {
        addIssue(entryPath, 'nonRolloverContributionYears cannot be after provenance.asOf year');
      }
    }
    if (affirmativeElectionYear !== null && affirmativeElectionYear < ownerDeathYear) {
      addIssue(
        [...path, 'affirmativeElectionYear'],
        'affirmativeElectionYear cannot precede ownerDeathYear',
      );
    }
  }
}

function inheritanceOf(account: Account) {
  return isRetirementAccount(account) ? account.inherited : undefined;
}

/**
 * Narrows the type as well, so callers can go on to read `kind`, `employerPlanId` and `inherited`.
 */
function isRetirementAccount(account: Account): account is TraditionalAccount | RothAccount {
  return account.type === 'traditional' || account.type === 'roth';
}
