/*
 * Builds lookup maps from a plan once, then turns entity references, transfer endpoints and whole
 * statement lines into labels with a person and an unresolved flag. `resolveEntity` is the centre:
 * endpoints without a case of their own fall through to it, and a line's label merges its answers
 * for several references. `identityKey` and `endpointNodeId` work apart from this: they build keys
 * from ids alone, so a key stays the same whether or not the plan knows the id.
 */
import type { Account, IncomeStream, Plan } from '#engine/model/plan.ts';
import type { CashFlowEndpoint, EntityRef } from '#engine/projection/cashFlow/statement.ts';

// A cash-flow statement names people, accounts and the rest by their ids. Here they get the names that the
// household gave them. An id that the plan does not hold is marked, and never dropped.

/** What a plan's ids stand for. */
export interface PlanIndex {
  readonly people: ReadonlyMap<string, string>;
  readonly accounts: ReadonlyMap<string, Account>;
  readonly incomes: ReadonlyMap<string, IncomeStream>;
  readonly goals: ReadonlyMap<string, string>;
  readonly policies: ReadonlyMap<string, { readonly name: string; readonly personId: string }>;
  readonly ladders: ReadonlyMap<string, string>;
  /** By care event, whom it is about. */
  readonly careEvents: ReadonlyMap<string, string>;
  /**
   * A null person means that the action names nobody; it is then told as the household's.
   */
  readonly actions: ReadonlyMap<
    string,
    { readonly kind: string; readonly personId: string | null }
  >;
  readonly charities: ReadonlyMap<string, string>;
}

export interface ResolvedEntity {
  readonly label: string;
  /** Whether the plan lacks something behind the label. */
  readonly unresolved: boolean;
  /**
   * Takes one of three forms: a person's id, `household`, or `unresolved:` with the id that was
   * not found. `isUnknown` relies on that prefix.
   */
  readonly personKey: string;
  readonly personLabel: string;
}

export interface ResolvedLineLabel extends ResolvedEntity {
  readonly entityLabels: readonly string[];
  /**
   * The identity keys of all references in their given order, joined by semicolons, or `household`
   * for a line without references.
   */
  readonly sourceRef: string;
}

/**
 * If an id occurs twice in a list, the later entry wins, as Map keeps the last value for a key.
 */
export function buildPlanIndex(plan: Plan): PlanIndex {
  const { household, accounts, incomes, expenses, insurance, incomeFloor, careEvents } = plan;
  const { retirementActions } = plan.strategies;
  const gifts = retirementActions.filter((action) => action.kind === 'qcd');
  // Without an income floor `ladders` is built from undefined, which gives an empty map. Charities
  // lacking an id or a name are left out, so that `charityLabel` uses its fallback instead of a
  // blank.
  return {
    people: new Map(household.people.map(({ id, name }) => [id, name])),
    accounts: new Map(accounts.map((account) => [account.id, account])),
    incomes: new Map(incomes.map((income) => [income.id, income])),
    goals: new Map(expenses.oneTimeGoals.map(({ id, label }) => [id, label])),
    policies: new Map(
      insurance.map((policy) => {
        // A policy of kind `ltc` is told by its owner, the other kinds by the insured.
        const personId = policy.kind === 'ltc' ? policy.owner : policy.insured;
        return [policy.id, { name: policy.name, personId }];
      }),
    ),
    ladders: new Map(incomeFloor?.ladders.map(({ id, name }) => [id, name])),
    careEvents: new Map(careEvents.map(({ id, personId }) => [id, personId])),
    actions: new Map(
      retirementActions.map((action) => {
        // Not every kind of action has a `personId`, hence the check. For a `qcd` the donor is
        // taken instead.
        const personId = 'personId' in action ? action.personId : null;
        return [
          action.actionId,
          { kind: action.kind, personId: action.kind === 'qcd' ? action.donorPersonId : personId },
        ];
      }),
    ),
    charities: new Map(
      gifts
        .map(({ charity }) => [charity.designationId, charity.name.trim()] as const)
        .filter(([id, name]) => id !== '' && name !== ''),
    ),
  };
}

const HOUSEHOLD = { personKey: 'household', personLabel: 'Household' } as const;

/**
 * No id means the household. An id that the plan lacks does not: it gets a marked person of its
 * own, so its money is not credited to the household unnoticed.
 */
export function householdPerson(
  { people }: PlanIndex,
  personId: string | null | undefined,
): Pick<ResolvedEntity, 'personKey' | 'personLabel'> {
  if (!personId) return HOUSEHOLD;
  const name = people.get(personId);
  // Tested against undefined, so somebody who is in the plan under a blank name is not marked as
  // unknown.
  if (name !== undefined) return { personKey: personId, personLabel: name };
  return { personKey: unresolvedKey(personId), personLabel: unknownLabel(personId) };
}

/**
 * `resolveLineLabel` searches labels for this exact text to avoid repeating a mark, so every mark
 * has to be made here.
 */
const unknownLabel = (id: string) => `Unknown source (ID ${id})`;
const unresolvedKey = (id: string) => `unresolved:${id}`;
const isUnknown = ({ personKey }: Pick<ResolvedEntity, 'personKey'>) =>
  personKey.startsWith('unresolved:');

/**
 * There is no default case, so under strict null checks a new entity kind does not compile until
 * it is handled here.
 */
export function resolveEntity(index: PlanIndex, ref: EntityRef): ResolvedEntity {
  switch (ref.entityKind) {
    case 'person': {
      const person = householdPerson(index, ref.personId);
      return { ...person, label: person.personLabel, unresolved: isUnknown(person) };
    }
    case 'requiredDistributionPool':
      return ownedBy(index, ref.personId, 'owned IRA RMD', 'personAlone');
    case 'account':
      return resolveAccount(index, ref.accountId);
    case 'propertyAccount':
      return resolveAccount(index, ref.propertyAccountId);
    case 'annuityContract':
      return resolveAccount(index, ref.annuityAccountId);
    case 'incomeStream': {
      const stream = index.incomes.get(ref.incomeStreamId);
      return stream ? resolveIncome(index, stream) : unknownEntity(ref.incomeStreamId);
    }
    case 'goal':
      return ofHousehold(index.goals.get(ref.goalId), ref.goalId);
    case 'tipsLadder':
      return ofHousehold(index.ladders.get(ref.ladderId), ref.ladderId);
    case 'insurancePolicy': {
      const policy = index.policies.get(ref.policyId);
      return policy ? ownedBy(index, policy.personId, policy.name) : unknownEntity(ref.policyId);
    }
    case 'careEvent': {
      const personId = index.careEvents.get(ref.careEventId);
      // An event missing from the plan is marked by its own id. An event whose person is missing
      // goes on to `ownedBy`, which marks the person.
      if (personId === undefined) return unknownEntity(ref.careEventId);
      return ownedBy(index, personId, 'Long-term care');
    }
    case 'retirementAction': {
      const action = index.actions.get(ref.actionId);
      if (!action) return unknownEntity(ref.actionId);
      // A kind without a label of its own shows its raw name.
      return ownedBy(index, action.personId, ACTION_LABELS.get(action.kind) ?? action.kind);
    }
  }
}

const ACTION_LABELS: ReadonlyMap<string, string> = new Map([
  ['ordinaryWithdrawal', 'Ordinary withdrawal'],
  ['rothConversion', 'Roth conversion'],
  ['qcd', 'IRA-to-charity distribution'],
]);

/**
 * With the entity missing, its owner cannot be looked up either, so the mark stands for the person
 * too. Each missing id thereby forms a group of its own.
 */
function unknownEntity(id: string): ResolvedEntity {
  const label = unknownLabel(id);
  return { label, unresolved: true, personKey: unresolvedKey(id), personLabel: label };
}

/**
 * Goals and ladders have no person. A missing one is marked in its label but still counts under
 * the household, unlike with `unknownEntity`.
 */
function ofHousehold(name: string | undefined, id: string): ResolvedEntity {
  return { ...HOUSEHOLD, label: name ?? unknownLabel(id), unresolved: name === undefined };
}

/** "Ann · Long-term care". Some things are nothing without their person: then the person's mark stands alone. */
function ownedBy(
  index: PlanIndex,
  personId: string | null,
  text: string,
  whenUnknown: 'withText' | 'personAlone' = 'withText',
): ResolvedEntity {
  const person = householdPerson(index, personId);
  const unresolved = isUnknown(person);
  // For an unknown person p9, wages become just "Unknown source (ID p9)", while a care event
  // becomes "Unknown source (ID p9) · Long-term care".
  const standsAlone = unresolved && whenUnknown === 'personAlone';
  const label = standsAlone ? person.personLabel : withPerson(person.personLabel, text);
  return { ...person, label, unresolved };
}

function withPerson(person: string, text: string): string {
  return person === '' ? text : `${person} · ${text}`;
}

function resolveIncome(index: PlanIndex, stream: IncomeStream): ResolvedEntity {
  if (!('personId' in stream)) return { ...HOUSEHOLD, label: stream.label, unresolved: false };
  // Any other stream with a `personId` is called Social Security, so a new type of that shape
  // would take this name as well.
  const text = stream.type === 'wages' ? 'Wages' : 'Social Security';
  return ownedBy(index, stream.personId, text, 'personAlone');
}

function resolveAccount(index: PlanIndex, accountId: string): ResolvedEntity {
  const account = index.accounts.get(accountId);
  if (!account) return unknownEntity(accountId);
  const owner = householdPerson(index, account.ownerPersonId);
  const name = nameWithKind(account);
  // An account without an owner goes by its name alone, "Savings (Cash)", not with "Household" in
  // front. With an owner it reads "Ann · Savings (Cash)".
  const label = account.ownerPersonId === null ? name : withPerson(owner.personLabel, name);
  // An account that the plan holds still counts as unresolved if its owner is missing.
  return { ...owner, label, unresolved: isUnknown(owner) };
}

const nameWithKind = (account: Account) => `${account.name} (${accountKindTag(account)})`;

/**
 * Only traditional and Roth accounts depend on the workplace: an employer's traditional account is
 * a 401(k), any other an IRA. The rest take a fixed tag by type.
 */
export function accountKindTag(account: Account): string {
  const isWorkplace = 'kind' in account && account.kind === 'employer';
  if (account.type === 'traditional') return isWorkplace ? '401(k)' : 'IRA';
  if (account.type === 'roth') return isWorkplace ? 'Roth 401(k)' : 'Roth IRA';
  return KIND_TAGS[account.type];
}

/**
 * The excluded two are answered in `accountKindTag` before the lookup. A new account type has to
 * get a tag here before the code compiles.
 */
const KIND_TAGS: Readonly<Record<Exclude<Account['type'], 'traditional' | 'roth'>, string>> = {
  cash: 'Cash',
  taxable: 'Brokerage',
  equityComp: 'Equity comp',
  hsa: 'HSA',
  property: 'Property',
  debt: 'Debt',
  pension: 'Pension',
  annuity: 'Annuity',
};

/**
 * Handles the endpoints that a transfer can have beyond the entities of a statement line, and
 * leaves the others to `resolveEntity`.
 */
export function resolveEndpoint(index: PlanIndex, endpoint: CashFlowEndpoint): ResolvedEntity {
  switch (endpoint.entityKind) {
    case 'householdCash':
      return { ...HOUSEHOLD, label: 'Household cash', unresolved: false };
    case 'employer':
      return { ...HOUSEHOLD, label: 'Employer', unresolved: false };
    case 'unassignedCash':
      return { ...HOUSEHOLD, label: 'Unassigned cash', unresolved: false };
    // A charity that the plan does not name is not flagged as unresolved; its label shows the id
    // instead.
    case 'charity':
      return {
        ...HOUSEHOLD,
        label: charityLabel(index, endpoint.designationId),
        unresolved: false,
      };
    case 'accountYield': {
      const account = resolveAccount(index, endpoint.accountId);
      // Asks whether the account exists, because `account.unresolved` is also true when only the
      // owner is missing. In that case " yield" is still added; a bare mark stays as it is.
      const isKnown = index.accounts.has(endpoint.accountId);
      return isKnown ? { ...account, label: `${account.label} yield` } : account;
    }
    case 'pensionPlan':
      return resolveAccount(index, endpoint.pensionAccountId);
    default:
      return resolveEntity(index, endpoint);
  }
}

function charityLabel({ charities }: PlanIndex, designationId: string | undefined): string {
  if (!designationId) return 'Charity';
  return charities.get(designationId) ?? `Charity (${designationId})`;
}

/** All transfers of one endpoint meet in one node. */
export function endpointNodeId(endpoint: CashFlowEndpoint): string {
  // Yields and pension plans get prefixes of their own. `accountYield:a1` and `account:a1` thus
  // stay two nodes, and a yield paid into its own account does not become a loop.
  switch (endpoint.entityKind) {
    case 'householdCash':
    case 'employer':
    case 'unassignedCash':
      return endpoint.entityKind;
    case 'charity':
      // Gifts without a designation share one node.
      return endpoint.designationId ? `charity:${endpoint.designationId}` : 'charity';
    case 'accountYield':
      return `accountYield:${endpoint.accountId}`;
    case 'pensionPlan':
      return `pensionPlan:${endpoint.pensionAccountId}`;
    default:
      return identityKey(endpoint);
  }
}

/**
 * A goal g1 gives `goal:g1`. An action a1 with allocation x2 gives `action:a1:x2`, and `action:a1`
 * without one, so the parts of a divided action stay distinct.
 */
export function identityKey(ref: EntityRef): string {
  if (ref.entityKind === 'retirementAction') {
    return ['action', ref.actionId, ref.allocationId].filter(Boolean).join(':');
  }
  return `${KEY_PREFIXES[ref.entityKind]}:${rawId(ref)}`;
}

/**
 * The prefix keeps equal ids of different kinds apart. Some are shorter than the kind itself, so a
 * key cannot be rebuilt from `entityKind`.
 */
const KEY_PREFIXES: Readonly<Record<Exclude<EntityRef['entityKind'], 'retirementAction'>, string>> =
  {
    person: 'person',
    requiredDistributionPool: 'requiredDistributionPool',
    account: 'account',
    propertyAccount: 'property',
    annuityContract: 'annuity',
    incomeStream: 'incomeStream',
    goal: 'goal',
    insurancePolicy: 'policy',
    tipsLadder: 'ladder',
    careEvent: 'careEvent',
  };

/**
 * The bare id, without prefix or allocation, as needed for lookups and for marks that people read.
 */
function rawId(ref: EntityRef): string {
  switch (ref.entityKind) {
    case 'person':
    case 'requiredDistributionPool':
      return ref.personId;
    case 'account':
      return ref.accountId;
    case 'propertyAccount':
      return ref.propertyAccountId;
    case 'annuityContract':
      return ref.annuityAccountId;
    case 'incomeStream':
      return ref.incomeStreamId;
    case 'goal':
      return ref.goalId;
    case 'insurancePolicy':
      return ref.policyId;
    case 'tipsLadder':
      return ref.ladderId;
    case 'careEvent':
      return ref.careEventId;
    case 'retirementAction':
      return ref.actionId;
  }
}

/** What a line of the statement is called, after all that it is about. */
export function resolveLineLabel(
  index: PlanIndex,
  identities: readonly EntityRef[],
  fallbackLabel: string,
): ResolvedLineLabel {
  const entities = identities.map((ref) => ({ ref, ...resolveEntity(index, ref) }));
  // Prefers the first entity that the plan knows, so one missing id does not hide a good name. It
  // is undefined only if there are no references at all.
  const primary = entities.find(({ unresolved }) => !unresolved) ?? entities[0];
  if (primary === undefined) {
    return {
      ...HOUSEHOLD,
      label: fallbackLabel,
      entityLabels: [],
      unresolved: false,
      sourceRef: HOUSEHOLD.personKey,
    };
  }
  const payee = entities.find(({ ref }) => ref.entityKind === 'person');
  // The line counts under the person it names, even an unknown one; else under the first entity
  // that is not the household's; else under the primary entity.
  const { personKey, personLabel } =
    payee ?? entities.find((entity) => entity.personKey !== HOUSEHOLD.personKey) ?? primary;
  const missing = entities.filter(({ unresolved }) => unresolved);
  // The label starts from the paid instrument or the primary entity and gains a mark for each
  // missing reference. With a known "Ann · Savings (Cash)" and a missing goal g7 it becomes "Ann ·
  // Savings (Cash) · Unknown source (ID g7)". If g7 is the only reference, the label already is
  // that mark, and the `includes` check keeps it from being doubled.
  return {
    label: missing
      .map(({ ref }) => unknownLabel(rawId(ref)))
      .reduce(
        (label, mark) => (label.includes(mark) ? label : `${label} · ${mark}`),
        paidInstrument(index, identities, payee) ?? primary.label,
      ),
    entityLabels: entities.map(({ label }) => label),
    unresolved: missing.length > 0,
    personKey,
    personLabel,
    sourceRef: identities.map(identityKey).join(';'),
  };
}

/** An annuity or a pension is told by whom it pays, who may not be its owner. */
function paidInstrument(
  index: PlanIndex,
  identities: readonly EntityRef[],
  payee: ResolvedEntity | undefined,
): string | null {
  // Without a known payee the answer is null, and the caller keeps the primary label.
  if (!payee || payee.unresolved) return null;
  const instrument = identities.find(({ entityKind }) =>
    ['account', 'propertyAccount', 'annuityContract'].includes(entityKind),
  );
  // If Ann owns the pension and Ben is paid, the label names Ben. The account type is not checked,
  // so any account that appears together with a person is told by that person.
  const account = instrument && index.accounts.get(rawId(instrument));
  return account ? withPerson(payee.label, nameWithKind(account)) : null;
}
