/*
 * Compares the tax facts of a plan with its people and accounts, and reports mismatches through
 * `addIssue` with the path of the entry instead of throwing. Both exported checks first collect
 * the ids of the household's people, then go through the rows. One row can collect several issues,
 * because most tests don't stop the next. Rows that must be unique go through a detector that
 * remembers earlier keys. The plan is only read, and the detectors last no longer than one call.
 */
import type { Account } from '../accounts.ts';
import type { AddIssue, PlanPath } from '../planIssue.ts';
import type { Plan } from '../planSchema.ts';

/**
 * Completes messages that begin with a member's name, as in `ownerPersonId must reference a
 * household person`.
 */
const UNKNOWN_PERSON = 'must reference a household person';

/** Inherited Roth pools, deferral history and election facts beside the people and accounts. */
export function checkFederalAuditPlanFacts(plan: Plan, addIssue: AddIssue): void {
  const personIds = new Set(plan.household.people.map(({ id }) => id));
  for (const [index, account] of plan.accounts.entries()) {
    // `isIra` returns a plain boolean and doesn't narrow the type, so the `in` test is what lets
    // `employerPlanId` be read. A member that is present but undefined counts as absent.
    if (isIra(account) && 'employerPlanId' in account && account.employerPlanId !== undefined) {
      addIssue(
        ['accounts', index, 'employerPlanId'],
        'employerPlanId is valid only on employer-plan accounts',
      );
    }
  }
  checkInheritedRothPools(plan, personIds, addIssue);
  checkDeferralHistory(plan, personIds, addIssue);
  // A second pass over the accounts, so that issues of election years come after those of pools
  // and deferrals.
  for (const [index, account] of plan.accounts.entries()) {
    checkSpousalElectionYears(account, index, addIssue);
  }
}

/** State tax evidence beside the people and accounts that it names. */
export function checkStateTaxPlanFacts(plan: Plan, addIssue: AddIssue): void {
  const { householdYearFacts, hsaYearEvidence, iraBasisYearEvidence } = plan.stateTaxFacts;
  const personIds = new Set(plan.household.people.map(({ id }) => id));
  // If two accounts shared an id, the later one would be found.
  const accountById = new Map(plan.accounts.map((account) => [account.id, account]));
  // One detector serves all three lists. The first part of a key, `year`, `hsa` or `ira`, keeps
  // the lists apart, so that an HSA row can't clash with an IRA row.
  const isRepeated = repeatDetector();

  for (const [index, { year }] of householdYearFacts.entries()) {
    if (isRepeated('year', year)) {
      addIssue(
        ['stateTaxFacts', 'householdYearFacts', index, 'year'],
        'householdYearFacts year values must be unique',
      );
    }
  }

  for (const [index, row] of hsaYearEvidence.entries()) {
    const path: PlanPath = ['stateTaxFacts', 'hsaYearEvidence', index];
    const { taxYear, accountId, ownerPersonId, state } = row;
    // Upper case makes `ky` and `KY` the same state. The owner is not part of the key: two rows
    // for one account, year and state clash even if they name different owners.
    if (isRepeated('hsa', taxYear, accountId, state.toUpperCase())) {
      addIssue(path, 'hsaYearEvidence must be unique by (taxYear, accountId, state)');
    }
    if (!personIds.has(ownerPersonId)) {
      addIssue([...path, 'ownerPersonId'], `ownerPersonId ${UNKNOWN_PERSON}`);
    }
    const account = accountById.get(accountId);
    // At most one of these issues is added. The account must exist before its type is read, and
    // owners are compared only for an HSA. An owner outside the household can thus be reported
    // twice, above as unknown and here as a mismatch.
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

  for (const [index, row] of iraBasisYearEvidence.entries()) {
    const path: PlanPath = ['stateTaxFacts', 'iraBasisYearEvidence', index];
    const { taxYear, accountId, ownerPersonId, state } = row;
    // A row without an account is keyed with `null`. It may stand beside rows that name an account
    // for the same year, owner and state, but a second one without an account is a repeat.
    if (isRepeated('ira', taxYear, ownerPersonId, state.toUpperCase(), accountId ?? null)) {
      addIssue(
        path,
        'iraBasisYearEvidence must be unique by (taxYear, ownerPersonId, state, accountId)',
      );
    }
    if (!personIds.has(ownerPersonId)) {
      addIssue([...path, 'ownerPersonId'], `ownerPersonId ${UNKNOWN_PERSON}`);
    }
    if (accountId === undefined) continue;
    const account = accountById.get(accountId);
    if (account === undefined) {
      addIssue([...path, 'accountId'], 'accountId must reference a plan account');
    } else if (!isIra(account)) {
      addIssue(
        [...path, 'accountId'],
        'iraBasisYearEvidence.accountId must reference an IRA account',
      );
    }
  }
}

/**
 * Ties each pool to a Roth account that the beneficiary inherited from the same decedent. The
 * death year stored on that account limits the pool's first contribution year, so the year can be
 * tested only once the account is found.
 */
function checkInheritedRothPools(
  { accounts, inheritedRothTaxCharacterPools }: Plan,
  personIds: ReadonlySet<string>,
  addIssue: AddIssue,
): void {
  const isRepeated = repeatDetector();
  for (const [index, pool] of inheritedRothTaxCharacterPools.entries()) {
    const path: PlanPath = ['inheritedRothTaxCharacterPools', index];
    const { beneficiaryPersonId, decedentId, firstRothContributionTaxYear, conversionLayers } =
      pool;
    if (isRepeated(beneficiaryPersonId, decedentId)) {
      addIssue(
        path,
        'inheritedRothTaxCharacterPools must be unique by (beneficiaryPersonId, decedentId)',
      );
    }
    if (!personIds.has(beneficiaryPersonId)) {
      addIssue([...path, 'beneficiaryPersonId'], `beneficiaryPersonId ${UNKNOWN_PERSON}`);
    }
    // The first match in the order of the accounts counts. Roth accounts that were not inherited
    // yield undefined here, hence `candidate?.`.
    const inherited = accounts
      .filter((account) => account.type === 'roth' && account.ownerPersonId === beneficiaryPersonId)
      .map((account) => inheritanceOf(account))
      .find((candidate) => candidate?.decedentId === decedentId);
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
    // This must stay behind the other tests, since `continue` ends the work on this pool. Past it,
    // `conversionLayers` is a list.
    if (conversionLayers === 'unknown') continue;
    const years = conversionLayers.map(({ conversionTaxYear }) => conversionTaxYear);
    // A set drops repeats: the years 2018, 2018 and 2020 leave a set of 2 for 3 layers. That gives
    // one issue for the whole list, however many years repeat.
    if (new Set(years).size < years.length) {
      addIssue(
        [...path, 'conversionLayers'],
        'conversionLayers must not duplicate conversionTaxYear',
      );
    }
  }
}

/**
 * Plan and owner must match on the same account. A row that pairs Ann with a plan found only on
 * Ben's account is refused, though both ids exist.
 */
function checkDeferralHistory(
  { accounts, employerElectiveDeferralHistory }: Plan,
  personIds: ReadonlySet<string>,
  addIssue: AddIssue,
): void {
  const isRepeated = repeatDetector();
  for (const [index, row] of employerElectiveDeferralHistory.entries()) {
    const path: PlanPath = ['employerElectiveDeferralHistory', index];
    const { ownerPersonId, employerPlanId, contributionYear } = row;
    if (isRepeated(ownerPersonId, employerPlanId, contributionYear)) {
      addIssue(
        path,
        'employerElectiveDeferralHistory must be unique by (ownerPersonId, employerPlanId, contributionYear)',
      );
    }
    if (!personIds.has(ownerPersonId)) {
      addIssue([...path, 'ownerPersonId'], `ownerPersonId ${UNKNOWN_PERSON}`);
    }
    const resolves = accounts.some(
      (account) =>
        (account.type === 'traditional' || account.type === 'roth') &&
        account.kind === 'employer' &&
        account.employerPlanId === employerPlanId &&
        account.ownerPersonId === ownerPersonId,
    );
    if (!resolves) {
      addIssue(
        [...path, 'employerPlanId'],
        'employerPlanId must resolve to at least one employer account owned by ownerPersonId',
      );
    }
  }
}

/**
 * Holds contribution years between the owner's death and the year of `provenance.asOf`, both
 * included. With a death in 2020 and an `asOf` of 2024-12-31, 2020 and 2024 pass, while 2019 and
 * 2025 are refused.
 */
function checkSpousalElectionYears(account: Account, index: number, addIssue: AddIssue): void {
  const inherited = inheritanceOf(account);
  const facts = inherited?.beneficiary?.spousalElectionFacts;
  if (inherited === undefined || facts === undefined) return;
  const { ownerDeathYear } = inherited;
  // If these four characters are no number, the result is `NaN`, and no year then counts as too
  // late.
  const asOfYear = Number(facts.provenance.asOf.slice(0, 4));
  const path: PlanPath = ['accounts', index, 'inherited', 'beneficiary', 'spousalElectionFacts'];
  for (const [entry, year] of (facts.nonRolloverContributionYears ?? []).entries()) {
    const entryPath = [...path, 'nonRolloverContributionYears', entry];
    if (year < ownerDeathYear) {
      addIssue(entryPath, 'nonRolloverContributionYears cannot precede ownerDeathYear');
    }
    if (year > asOfYear) {
      addIssue(entryPath, 'nonRolloverContributionYears cannot be after provenance.asOf year');
    }
  }
  // Null and a missing year are treated alike: there is nothing to test. The year of death itself
  // passes.
  const electionYear = facts.affirmativeElectionYear ?? null;
  if (electionYear !== null && electionYear < ownerDeathYear) {
    addIssue(
      [...path, 'affirmativeElectionYear'],
      'affirmativeElectionYear cannot precede ownerDeathYear',
    );
  }
}

/**
 * Tests the type first because `inherited` is read only from these two kinds of account. Callers
 * can pass any account and handle undefined.
 */
function inheritanceOf(account: Account) {
  return account.type === 'traditional' || account.type === 'roth' ? account.inherited : undefined;
}

function isIra(account: Account): boolean {
  return (account.type === 'traditional' || account.type === 'roth') && account.kind === 'ira';
}

/** Tells of each key whether it has been asked for before: the first row of a key passes. */
function repeatDetector(): (...key: (string | number | null)[]) => boolean {
  // Held by the returned function, so each detector starts empty.
  const seen = new Set<string>();
  return (...key) => {
    // JSON keeps the parts and their types distinct: `["a","bc"]` differs from `["ab","c"]`, and 1
    // from `"1"`.
    const text = JSON.stringify(key);
    if (seen.has(text)) return true;
    seen.add(text);
    return false;
  };
}
