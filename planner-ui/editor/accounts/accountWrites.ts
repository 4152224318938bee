import {
  type Account,
  clearRetirementActionAnnualTaxFactsForOwners,
  type Plan,
} from '#engine/model/plan.ts';
import { isOrdinarySavings } from './accountKinds.ts';

// The functions in this file that take a plan and return nothing change it. Screens call them in
// `update`, which passes a copy of the open plan.

/** The members that at least one type of account has, except `id` and `type`. */
export type AccountField = Exclude<FieldOf<Account>, 'id' | 'type'>;

export type AccountFieldValue<Key extends AccountField> = ValueOf<Account, Key> | undefined;

// Conditional types, because `keyof Account` has only the members that all types of account share.
type FieldOf<Kind> = Kind extends unknown ? keyof Kind : never;
type ValueOf<Kind, Key> = Kind extends unknown
  ? Key extends keyof Kind
    ? Kind[Key]
    : never
  : never;

/**
 * Sets a member of an account, or removes it if `value` is undefined. Also updates what depends on
 * the account's kind and owner, such as the recorded facts about IRAs.
 */
export function updateAccountField<Key extends AccountField>(
  plan: Plan,
  accountIndex: number,
  key: Key,
  value: AccountFieldValue<Key>,
): void {
  const account = plan.accounts[accountIndex];
  if (!account) return;
  const formerPoolOwner = iraPoolOwner(account);
  const members: Partial<Record<AccountField, unknown>> = account;
  setOrRemove(members, key, value);

  const poolOwner = iraPoolOwner(account);
  if (poolOwner !== formerPoolOwner) clearFilingSources(plan, formerPoolOwner, poolOwner);
  if (account.type === 'traditional' && !isOwnIra(account)) delete account.nondeductibleBasis;
  if (account.type === 'traditional' && account.kind === 'ira') delete account.employerPlanType;
  if (poolOwner === null) clearAccountEligibilityFacts(plan, account.id);
  nameContributionSchedulePerson(plan, account);
}

/** Removes the member if `value` is undefined: the plan's schema refuses undefined members. */
export function setOrRemove<Row extends object, Key extends keyof Row>(
  row: Row,
  key: Key,
  value: Row[Key] | undefined,
): void {
  if (value === undefined) Reflect.deleteProperty(row, key);
  else row[key] = value;
}

export function removeAccount(plan: Plan, accountIndex: number): void {
  const [account] = plan.accounts.splice(accountIndex, 1);
  if (!account) return;
  clearAccountEligibilityFacts(plan, account.id);
  clearFilingSources(plan, iraPoolOwner(account));
}

/**
 * The owner of this traditional IRA. Tax law treats all traditional IRAs of a person as one. Null
 * for inherited IRAs and all other accounts.
 */
function iraPoolOwner(account: Account): string | null {
  return isOwnIra(account) ? account.ownerPersonId : null;
}

function isOwnIra(account: Account): boolean {
  return account.type === 'traditional' && account.kind === 'ira' && !account.inherited;
}

function clearFilingSources(plan: Plan, ...owners: readonly (string | null)[]): void {
  clearRetirementActionAnnualTaxFactsForOwners(
    plan,
    owners.filter((owner) => owner !== null),
  );
}

function clearAccountEligibilityFacts(plan: Plan, accountId: string): void {
  const facts = plan.retirementActionEligibilityFacts;
  if (!facts) return;
  const isOfAnother = ({ sourceAccountId }: { sourceAccountId: string }) =>
    sourceAccountId !== accountId;
  facts.iraClassifications = facts.iraClassifications.filter(isOfAnother);
  facts.sepSimpleActivities = facts.sepSimpleActivities.filter(isOfAnother);
}

/**
 * Contribution phases follow the age of the account's owner. For a joint account, makes sure that
 * the plan names the person whose age they follow.
 */
function nameContributionSchedulePerson({ household }: Plan, account: Account): void {
  if (!isOrdinarySavings(account)) return;
  if (account.ownerPersonId !== null) {
    delete account.contributionScheduleAgeOf;
    return;
  }
  const { people } = household;
  const [first] = people;
  if (!first || people.length < 2 || !account.contributionSchedule?.length) return;
  if (!people.some(({ id }) => id === account.contributionScheduleAgeOf)) {
    account.contributionScheduleAgeOf = first.id;
  }
}
