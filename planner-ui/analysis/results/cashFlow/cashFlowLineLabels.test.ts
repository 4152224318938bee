/*
 * Checks the names, person keys and references that cash-flow lines and transfer ends get, all
 * against one small plan index. The plan holds ids that lead nowhere: 'gone' is the owner of an
 * account and the person of an income, but no such person exists. Three tables cover lines whose
 * ids are all found, lines with something missing, and the ends of transfers.
 */
import { expect, test } from 'vitest';
import type { Plan } from '#engine/model/plan.ts';
import type { CashFlowEndpoint, EntityRef } from '#engine/projection/cashFlow/cashFlowLines.ts';
import {
  buildPlanIndex,
  endpointNodeId,
  resolveEndpoint,
  resolveLineLabel,
} from './cashFlowLineLabels.ts';

/**
 * The name is the id in capitals, so WORK in an expected label is the name of the account 'work'
 * and cannot be confused with its id.
 */
const account = (id: string, type: string, ownerPersonId: string | null, kind?: string) => ({
  id,
  type,
  ownerPersonId,
  kind,
  name: id.toUpperCase(),
});
/**
 * The index takes the names of charities from gifts like these, which share a designation id when
 * they go to the same charity.
 */
const gift = (actionId: string, designationId: string, name: string) => ({
  actionId,
  kind: 'qcd',
  donorPersonId: 'ann',
  charity: { designationId, name },
});

/**
 * The cast allows a plan with just the fields that the index and the labels read.
 */
const index = buildPlanIndex({
  household: {
    people: [
      { id: 'ann', name: 'Ann' },
      { id: 'bob', name: 'Bob' },
    ],
  },
  accounts: [
    account('work', 'traditional', 'ann', 'employer'),
    account('ira', 'traditional', 'ann', 'ira'),
    account('roth', 'roth', 'bob', 'employer'),
    account('joint', 'taxable', null),
    account('pay', 'pension', 'bob'),
    account('lost', 'hsa', 'gone'),
  ],
  incomes: [
    { id: 'job', type: 'wages', personId: 'ann' },
    { id: 'benefit', type: 'socialSecurity', personId: 'gone' },
    { id: 'rent', type: 'recurring', label: 'Rent' },
  ],
  expenses: { oneTimeGoals: [{ id: 'roof', label: 'New roof' }] },
  insurance: [
    { id: 'care', kind: 'ltc', name: 'Care policy', owner: 'bob' },
    { id: 'life', kind: 'permanentLife', name: 'Whole life', insured: 'ann' },
  ],
  incomeFloor: { ladders: [{ id: 'bonds', name: 'Bonds to 80' }] },
  careEvents: [{ id: 'event', personId: 'bob' }],
  strategies: {
    retirementActions: [
      gift('give', 'church', ' First name '),
      gift('give-again', 'church', 'St. Mary '),
      gift('give-unnamed', 'museum', ' '),
      { actionId: 'convert', kind: 'rothConversion', personId: 'bob' },
      { actionId: 'old', kind: 'legacyOther' },
    ],
  },
} as unknown as Plan);

const person = (personId: string): EntityRef => ({ entityKind: 'person', personId });
const ofAccount = (accountId: string): EntityRef => ({ entityKind: 'account', accountId });
/**
 * An empty allocationId adds nothing to the reference: 'convert' gives action:convert, while
 * 'give' with 'part' gives action:give:part.
 */
const action = (actionId: string, allocationId = ''): EntityRef => ({
  entityKind: 'retirementAction',
  actionId,
  allocationId,
});
const unknown = (id: string) => `Unknown source (ID ${id})`;

// The columns are the entities of the line, its label, the key of its person and its reference.
// The reference keeps the order of the entities, whereas the label passes over a person in first
// place: in the row for care, the care event after the person gives the text.
test.each<[EntityRef[], string, string, string]>([
  [[], 'Settled tax', 'household', 'household'],
  [[ofAccount('work'), person('ann')], 'Ann · WORK (401(k))', 'ann', 'account:work;person:ann'],
  [[ofAccount('ira')], 'Ann · IRA (IRA)', 'ann', 'account:ira'],
  [[ofAccount('roth')], 'Bob · ROTH (Roth 401(k))', 'bob', 'account:roth'],
  [[ofAccount('joint')], 'JOINT (Brokerage)', 'household', 'account:joint'],
  // A pension that is paid to the survivor of its owner.
  [[ofAccount('pay'), person('ann')], 'Ann · PAY (Pension)', 'ann', 'account:pay;person:ann'],
  [
    [{ entityKind: 'incomeStream', incomeStreamId: 'job' }],
    'Ann · Wages',
    'ann',
    'incomeStream:job',
  ],
  [
    [{ entityKind: 'incomeStream', incomeStreamId: 'rent' }],
    'Rent',
    'household',
    'incomeStream:rent',
  ],
  [[{ entityKind: 'goal', goalId: 'roof' }], 'New roof', 'household', 'goal:roof'],
  [[{ entityKind: 'tipsLadder', ladderId: 'bonds' }], 'Bonds to 80', 'household', 'ladder:bonds'],
  [[{ entityKind: 'insurancePolicy', policyId: 'life' }], 'Ann · Whole life', 'ann', 'policy:life'],
  [
    [{ entityKind: 'requiredDistributionPool', personId: 'bob' }],
    'Bob · owned IRA RMD',
    'bob',
    'requiredDistributionPool:bob',
  ],
  [
    [
      person('bob'),
      { entityKind: 'careEvent', careEventId: 'event' },
      { entityKind: 'insurancePolicy', policyId: 'care' },
    ],
    'Bob · Long-term care',
    'bob',
    'person:bob;careEvent:event;policy:care',
  ],
  [[action('give', 'part')], 'Ann · IRA-to-charity distribution', 'ann', 'action:give:part'],
  [[action('convert')], 'Bob · Roth conversion', 'bob', 'action:convert'],
  [[action('old')], 'Household · legacyOther', 'household', 'action:old'],
])('names the line of %j', (identities, label, personKey, sourceRef) => {
  // toMatchObject leaves the fields that are not listed here, entityLabels and personLabel,
  // unchecked.
  expect(resolveLineLabel(index, identities, 'Settled tax')).toMatchObject({
    label,
    personKey,
    sourceRef,
    unresolved: false,
  });
});

// A missing goal still belongs to the household, since goals have no person, while a missing
// account gets a key of its own. In the row with 'none' and 'ann', the unknown account only adds a
// marker, as the known person gives the label.
test.each<[EntityRef[], string, string]>([
  [[ofAccount('none')], unknown('none'), 'unresolved:none'],
  [[person('gone')], unknown('gone'), 'unresolved:gone'],
  [[{ entityKind: 'goal', goalId: 'none' }], unknown('none'), 'household'],
  [
    [{ entityKind: 'incomeStream', incomeStreamId: 'benefit' }],
    `${unknown('gone')} · ${unknown('benefit')}`,
    'unresolved:gone',
  ],
  // The account's owner is missing in the plan. The label marks both owner and account, each once.
  [[ofAccount('lost')], `${unknown('gone')} · LOST (HSA) · ${unknown('lost')}`, 'unresolved:gone'],
  [[ofAccount('none'), person('ann')], `Ann · ${unknown('none')}`, 'ann'],
  [[person('gone'), ofAccount('ira')], `Ann · IRA (IRA) · ${unknown('gone')}`, 'unresolved:gone'],
])('marks what the plan lacks of %j', (identities, label, personKey) => {
  // The fallback label is empty here because it is used only for a line without entities.
  expect(resolveLineLabel(index, identities, '')).toMatchObject({
    label,
    personKey,
    unresolved: true,
  });
});

// 'church' has two gifts. The later name counts, without the spaces around it: 'St. Mary ' gives
// St. Mary. 'museum' has only a blank name, so its id is shown. An account that is not found gets
// no 'yield' after its marker.
test.each<[CashFlowEndpoint, string, string]>([
  [{ entityKind: 'householdCash' }, 'householdCash', 'Household cash'],
  [{ entityKind: 'employer' }, 'employer', 'Employer'],
  [{ entityKind: 'unassignedCash' }, 'unassignedCash', 'Unassigned cash'],
  [{ entityKind: 'charity' }, 'charity', 'Charity'],
  [{ entityKind: 'charity', designationId: 'church' }, 'charity:church', 'St. Mary'],
  [{ entityKind: 'charity', designationId: 'museum' }, 'charity:museum', 'Charity (museum)'],
  [
    { entityKind: 'accountYield', accountId: 'joint' },
    'accountYield:joint',
    'JOINT (Brokerage) yield',
  ],
  [{ entityKind: 'accountYield', accountId: 'none' }, 'accountYield:none', unknown('none')],
  [
    { entityKind: 'pensionPlan', pensionAccountId: 'pay' },
    'pensionPlan:pay',
    'Bob · PAY (Pension)',
  ],
  [{ entityKind: 'annuityContract', annuityAccountId: 'none' }, 'annuity:none', unknown('none')],
  [{ entityKind: 'propertyAccount', propertyAccountId: 'none' }, 'property:none', unknown('none')],
])('names the end of a transfer %j', (endpoint, nodeId, label) => {
  // Node ids are made without the index, so a missing account still has a node of its own.
  expect(endpointNodeId(endpoint)).toBe(nodeId);
  expect(resolveEndpoint(index, endpoint).label).toBe(label);
});
