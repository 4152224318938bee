/*
 * Turns the ids in cash-flow lines and transfer ends into labels, person keys and references.
 * buildPlanIndex makes lookup maps from the plan; resolveLineLabel and resolveEndpoint then read
 * them without changing them. Both rest on resolveEntity, which picks a rule by the kind of
 * reference, and on identify, which finds the id in it. A missing id does not throw but yields a
 * label that shows the id. endpointNodeId needs no index, because it builds the node id from the
 * endpoint alone.
 */
import type { Account, IncomeStream, Plan } from '#engine/model/plan.ts';
import type { CashFlowEndpoint, EntityRef } from '#engine/projection/cashFlow/cashFlowLines.ts';
import { ACCOUNT_LABEL } from '#report-model/planLabels.ts';

// A cash-flow statement refers to people, accounts and other things by their ids. Here they get
// readable names. An id that is not in the plan is shown, and marked as unknown unless it belongs
// to a charity.

/** Finds what the ids of a plan stand for. */
export interface PlanIndex {
  /**
   * A person who is missing here makes every entity that belongs to them unresolved, even if the
   * entity itself is found.
   */
  readonly people: ReadonlyMap<string, string>;
  readonly accounts: ReadonlyMap<string, Account>;
  readonly incomes: ReadonlyMap<string, IncomeStream>;
  readonly goals: ReadonlyMap<string, string>;
  /**
   * personId is the owner of a long-term care policy and the insured person of any other.
   */
  readonly policies: ReadonlyMap<string, { readonly name: string; readonly personId: string }>;
  readonly ladders: ReadonlyMap<string, string>;
  /** Maps the id of a care event to the id of the person who needs care. */
  readonly careEvents: ReadonlyMap<string, string>;
  /**
   * personId is null for an action without a person, which then counts as the household's.
   */
  readonly actions: ReadonlyMap<
    string,
    { readonly kind: string; readonly personId: string | null }
  >;
  /**
   * Names by designation id. Gifts without an id or with a blank name are left out, so that
   * charityLabel falls back to the id.
   */
  readonly charities: ReadonlyMap<string, string>;
}

export interface ResolvedEntity {
  readonly label: string;
  /** Whether the label refers to something that the plan does not contain. */
  readonly unresolved: boolean;
  /**
   * A person's id, 'household', or 'unresolved:' before an id that the plan lacks. The prefix
   * keeps an unknown id apart from those of real people.
   */
  readonly personKey: string;
  readonly personLabel: string;
}

export interface ResolvedLineLabel extends ResolvedEntity {
  /**
   * One label for each entity of the line, in the order given, without the markers that are added
   * to label.
   */
  readonly entityLabels: readonly string[];
  /**
   * The keys of all entities joined by semicolons, such as account:pay;person:ann, or 'household'
   * for a line without any.
   */
  readonly sourceRef: string;
}

/**
 * An id that occurs twice keeps its last entry, as a Map does. This matters for charities, which
 * several gifts can name.
 */
export function buildPlanIndex(plan: Plan): PlanIndex {
  const { household, accounts, incomes, expenses, insurance, incomeFloor, careEvents } = plan;
  const { retirementActions } = plan.strategies;
  // The comparison also narrows the type, so that charity can be read below.
  const gifts = retirementActions.filter((action) => action.kind === 'qcd');
  return {
    people: new Map(household.people.map(({ id, name }) => [id, name])),
    accounts: new Map(accounts.map((account) => [account.id, account])),
    incomes: new Map(incomes.map((income) => [income.id, income])),
    goals: new Map(expenses.oneTimeGoals.map(({ id, label }) => [id, label])),
    policies: new Map(
      insurance.map((policy) => {
        const personId = policy.kind === 'ltc' ? policy.owner : policy.insured;
        return [policy.id, { name: policy.name, personId }];
      }),
    ),
    ladders: new Map(incomeFloor?.ladders.map(({ id, name }) => [id, name])),
    careEvents: new Map(careEvents.map(({ id, personId }) => [id, personId])),
    actions: new Map(
      retirementActions.map((action) => {
        // Some kinds of action have no personId. A gift names its person as donorPersonId, which
        // is taken below instead.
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
 * Gives the label of one entity and the person it belongs to. There are two ways to be unresolved:
 * the entity itself is not in the plan, or it is and its person is not. In the second case
 * accounts, policies, care events and actions keep their own name in the label.
 */
function resolveEntity(index: PlanIndex, ref: EntityRef): ResolvedEntity {
  const [, id] = identify(ref);
  switch (ref.entityKind) {
    case 'person': {
      const person = householdPerson(index, id);
      return { ...person, label: person.personLabel, unresolved: !isKnownPerson(index, id) };
    }
    case 'requiredDistributionPool':
      return ofKnownPerson(index, id, 'owned IRA RMD');
    case 'account':
    case 'propertyAccount':
    case 'annuityContract':
      return resolveAccount(index, id);
    case 'incomeStream': {
      const stream = index.incomes.get(id);
      return stream ? resolveIncome(index, stream) : unknownEntity(id);
    }
    case 'goal':
      return ofHousehold(index.goals.get(id), id);
    case 'tipsLadder':
      return ofHousehold(index.ladders.get(id), id);
    case 'insurancePolicy': {
      const policy = index.policies.get(id);
      return policy ? ofPerson(index, policy.personId, policy.name) : unknownEntity(id);
    }
    case 'careEvent': {
      const personId = index.careEvents.get(id);
      return personId === undefined
        ? unknownEntity(id)
        : ofPerson(index, personId, 'Long-term care');
    }
    case 'retirementAction': {
      const action = index.actions.get(id);
      // A kind without an entry in ACTION_LABELS is shown as it is, such as legacyOther.
      return action
        ? ofPerson(index, action.personId, ACTION_LABELS.get(action.kind) ?? action.kind)
        : unknownEntity(id);
    }
  }
}

const ACTION_LABELS: ReadonlyMap<string, string> = new Map([
  ['ordinaryWithdrawal', 'Ordinary withdrawal'],
  ['rothConversion', 'Roth conversion'],
  ['qcd', 'IRA-to-charity distribution'],
]);

/** A `personId` of null stands for the whole household. */
function householdPerson(
  { people }: PlanIndex,
  personId: string | null,
): Pick<ResolvedEntity, 'personKey' | 'personLabel'> {
  if (!personId) return HOUSEHOLD;
  const name = people.get(personId);
  if (name !== undefined) return { personKey: personId, personLabel: name };
  return { personKey: unresolvedKey(personId), personLabel: unknownLabel(personId) };
}

/**
 * No id means the household, which cannot be missing.
 */
const isKnownPerson = ({ people }: PlanIndex, personId: string | null) =>
  !personId || people.has(personId);

const unknownLabel = (id: string) => `Unknown source (ID ${id})`;
const unresolvedKey = (id: string) => `unresolved:${id}`;

/**
 * Uses the marker as the person's name too, since without the entity its person cannot be known.
 */
function unknownEntity(id: string): ResolvedEntity {
  const label = unknownLabel(id);
  return { label, unresolved: true, personKey: unresolvedKey(id), personLabel: label };
}

/**
 * Goals and ladders have no person. If one is missing, the key stays 'household', unlike that of
 * unknownEntity.
 */
function ofHousehold(name: string | undefined, id: string): ResolvedEntity {
  return { ...HOUSEHOLD, label: name ?? unknownLabel(id), unresolved: name === undefined };
}

/** "Ann · Long-term care" */
function ofPerson(index: PlanIndex, personId: string | null, text: string): ResolvedEntity {
  const person = householdPerson(index, personId);
  return {
    ...person,
    label: withPerson(person.personLabel, text),
    unresolved: !isKnownPerson(index, personId),
  };
}

/**
 * A person with an empty name adds no leading separator.
 */
const withPerson = (person: string, text: string) => (person === '' ? text : `${person} · ${text}`);

/**
 * Like `ofPerson`, but leaves out the text if the person is not in the plan, because a text such as
 * "Wages" would say nothing then.
 */
function ofKnownPerson(index: PlanIndex, personId: string, text: string): ResolvedEntity {
  return isKnownPerson(index, personId) ? ofPerson(index, personId, text) : unknownEntity(personId);
}

function resolveIncome(index: PlanIndex, stream: IncomeStream): ResolvedEntity {
  // A stream without a person, such as rent, brings a label that can be used as it is.
  if (!('personId' in stream)) return { ...HOUSEHOLD, label: stream.label, unresolved: false };
  // Relies on wages and Social Security being the only streams that have a person.
  const text = stream.type === 'wages' ? 'Wages' : 'Social Security';
  return ofKnownPerson(index, stream.personId, text);
}

function resolveAccount(index: PlanIndex, accountId: string): ResolvedEntity {
  const account = index.accounts.get(accountId);
  if (!account) return unknownEntity(accountId);
  const label = nameWithKind(account);
  // An account without an owner belongs to the household. Otherwise the owner's name goes first:
  // 'IRA' of Ann gives Ann · IRA (IRA).
  return account.ownerPersonId === null
    ? { ...HOUSEHOLD, label, unresolved: false }
    : ofPerson(index, account.ownerPersonId, label);
}

const nameWithKind = (account: Account) => `${account.name} (${accountKindTag(account)})`;

function accountKindTag(account: Account): string {
  // An account may have no kind at all, hence the test with in. The result matters only for
  // traditional and Roth accounts.
  const isWorkplace = 'kind' in account && account.kind === 'employer';
  if (account.type === 'traditional') return isWorkplace ? '401(k)' : 'IRA';
  if (account.type === 'roth') return isWorkplace ? 'Roth 401(k)' : 'Roth IRA';
  return ACCOUNT_LABEL[account.type];
}

/**
 * Handles the ends that only transfers have and passes the rest to resolveEntity. The cash,
 * employer and charity ends count as the household's and are never unresolved.
 */
export function resolveEndpoint(index: PlanIndex, endpoint: CashFlowEndpoint): ResolvedEntity {
  const ofTheHousehold = (label: string) => ({ ...HOUSEHOLD, label, unresolved: false });
  switch (endpoint.entityKind) {
    case 'householdCash':
      return ofTheHousehold('Household cash');
    case 'employer':
      return ofTheHousehold('Employer');
    case 'unassignedCash':
      return ofTheHousehold('Unassigned cash');
    case 'charity':
      return ofTheHousehold(charityLabel(index, endpoint.designationId));
    case 'accountYield': {
      const account = resolveAccount(index, endpoint.accountId);
      // Asks the index and not account.unresolved, because an account whose owner is missing is
      // unresolved too but still has a name. An HSA named LOST of the missing person 'gone' gives
      // Unknown source (ID gone) · LOST (HSA) yield.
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

/** Returns the id of the chart node for an endpoint, which all transfers from or to it share. */
export function endpointNodeId(endpoint: CashFlowEndpoint): string {
  // The yield of an account, the pension plan behind it and the account itself get different
  // prefixes, so they are separate nodes even if they share an account id.
  switch (endpoint.entityKind) {
    case 'householdCash':
    case 'employer':
    case 'unassignedCash':
      return endpoint.entityKind;
    case 'charity':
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
 * Puts the kind before the id, so that equal ids of different kinds do not collide.
 */
function identityKey(ref: EntityRef): string {
  const key = identify(ref).join(':');
  // False for other kinds and empty for an action without an allocation; both leave the key
  // without a third part.
  const allocationId = ref.entityKind === 'retirementAction' && ref.allocationId;
  return allocationId ? `${key}:${allocationId}` : key;
}

/** Returns the kind of thing that `ref` refers to, and its id in the plan. */
function identify(ref: EntityRef): readonly [kind: string, id: string] {
  // The kind is a short name here and not always entityKind. It becomes part of node ids and of
  // sourceRef, so changing one changes those.
  switch (ref.entityKind) {
    case 'person':
    case 'requiredDistributionPool':
      return [ref.entityKind, ref.personId];
    case 'account':
      return ['account', ref.accountId];
    case 'propertyAccount':
      return ['property', ref.propertyAccountId];
    case 'annuityContract':
      return ['annuity', ref.annuityAccountId];
    case 'incomeStream':
      return ['incomeStream', ref.incomeStreamId];
    case 'goal':
      return ['goal', ref.goalId];
    case 'insurancePolicy':
      return ['policy', ref.policyId];
    case 'tipsLadder':
      return ['ladder', ref.ladderId];
    case 'careEvent':
      return ['careEvent', ref.careEventId];
    case 'retirementAction':
      return ['action', ref.actionId];
  }
}

/** Names a line of the statement after the accounts, people and other things that it is about. */
export function resolveLineLabel(
  index: PlanIndex,
  identities: readonly EntityRef[],
  fallbackLabel: string,
): ResolvedLineLabel {
  const entities = identities.map((ref) => ({ ref, ...resolveEntity(index, ref) }));
  // An entity found in the plan is preferred for naming the line; an unknown one is used only if
  // there is nothing else.
  const known = entities.filter(({ unresolved }) => !unresolved);
  // The name of a person alone would not say what the money was for.
  const primary = known.find(({ ref }) => ref.entityKind !== 'person') ?? known[0] ?? entities[0];
  // Happens only without identities, since otherwise entities[0] is there.
  if (primary === undefined) {
    return {
      ...HOUSEHOLD,
      label: fallbackLabel,
      entityLabels: [],
      unresolved: false,
      sourceRef: HOUSEHOLD.personKey,
    };
  }
  // A person among the entities decides whose line it is, even if the plan lacks that person.
  // Without one, the first entity that does not belong to the household decides, and failing that
  // the primary one.
  const payee = entities.find(({ ref }) => ref.entityKind === 'person');
  const { personKey, personLabel } =
    payee ?? entities.find((entity) => entity.personKey !== HOUSEHOLD.personKey) ?? primary;
  // Without the first choice, a pension of Bob that is paid to Ann would be named after Bob, its
  // owner.
  const label = paidInstrument(index, identities, payee) ?? primary.label;
  const missing = entities.filter(({ unresolved }) => unresolved).map(({ ref }) => ref);
  return {
    label: appendUnresolvedMarkers(label, missing),
    entityLabels: entities.map((entity) => entity.label),
    unresolved: missing.length > 0,
    personKey,
    personLabel,
    sourceRef: identities.map(identityKey).join(';'),
  };
}

/** Names an account, such as a pension, with the person it pays, who may not be its owner. */
function paidInstrument(
  index: PlanIndex,
  identities: readonly EntityRef[],
  payee: ResolvedEntity | undefined,
): string | null {
  if (!payee || payee.unresolved) return null;
  // These three kinds carry an account id, so identify gives a key for index.accounts. Only the
  // first such entity is considered.
  const instrument = identities.find(({ entityKind }) =>
    ['account', 'propertyAccount', 'annuityContract'].includes(entityKind),
  );
  const account = instrument && index.accounts.get(identify(instrument)[1]);
  return account ? withPerson(payee.label, nameWithKind(account)) : null;
}

/**
 * Adds a marker for each missing entity that the label does not show yet. A missing account 'none'
 * on its own is already labelled with its marker, so nothing is added. If an account is found but
 * its owner is not, the label shows the owner's id, and the marker with the account's id follows.
 * The Set drops a marker that two entities share.
 */
function appendUnresolvedMarkers(label: string, missing: readonly EntityRef[]): string {
  const markers = missing.map((ref) => unknownLabel(identify(ref)[1]));
  return [label, ...new Set(markers.filter((marker) => !label.includes(marker)))].join(' · ');
}
