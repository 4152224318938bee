import {
  type Account,
  clearRetirementActionAnnualTaxFactsForOwners,
  type Plan,
} from '#engine/model/plan.ts';
import { isOrdinarySavings } from './accountKinds.ts';

// Each changes the copy of the plan that it is given.

/** Any member that some kind of account has, but those that say which account it is. */
export type AccountField = Exclude<FieldOf<Account>, 'id' | 'type'>;

export type AccountFieldValue<Key extends AccountField> = ValueOf<Account, Key> | undefined;

// Over a union, they look at each kind of account by itself.
type FieldOf<Kind> = Kind extends unknown ? keyof Kind : never;
type ValueOf<Kind, Key> = Kind extends unknown
  ? Key extends keyof Kind
    ? Kind[Key]
    : never
  : never;

/** Sets a member, or removes it, and keeps the facts that rest on the account in line with it. */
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

/** A plan leaves out what there is none of: it refuses a member that is `undefined`. */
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

/** The person among whose IRAs it counts: tax law takes all of them for one. */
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

/** The phases of an owned account follow its owner's age; of a joint one, a person has to be named. */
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
