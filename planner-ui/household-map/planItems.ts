/*
 * Translates a plan into a uniform list of items, from which the nodes and lines of the map can be
 * made. Each kind of entry has its own function, which states the item's amount, owners, place in
 * the plan, missing facts and links. Links name their other end by node id, built with the same id
 * functions as the items themselves, so both sides match without a lookup. The ids wanted here may
 * still collide, and nothing in this step makes them unique.
 */
import type { FormerSpouse, IncomeStream, InsurancePolicy, Plan } from '#engine/model/plan.ts';
import { incomeLabel } from '#report-model/planLabels.ts';
import { accountItem, purchaseLink } from './accountItem.ts';
import type { HouseholdMapNode } from './householdMapNode.ts';
import {
  formerSpouseNodeId,
  incomeNodeId,
  insuranceNodeId,
  ladderNodeId,
  personNodeId,
} from './nodeIds.ts';
import type { ItemLink, PlanItem } from './planItem.ts';

/**
 * The items of a plan that the map shows. Heirs are not among them, because they follow from the
 * `links` of these items.
 */
export function planItems(plan: Plan): readonly PlanItem[] {
  // Passed on for entries that belong to nobody in particular and so concern everyone in the
  // household.
  const peopleIds = plan.household.people.map(({ id }) => id);
  return [
    ...personItems(plan),
    ...formerSpouseItems(plan),
    ...incomeItems(plan, peopleIds),
    ...plan.accounts.map((account, index) => accountItem(account, index, peopleIds)),
    ...plan.insurance.map(policyItem),
    ...ladderItems(plan),
  ];
}

/**
 * A person has no links of their own: the other items point to them.
 */
function personItems({ household, incomes }: Plan): readonly PlanItem[] {
  return household.people.map(({ id, name, retirementAge }, index) => {
    // The record counts as entered if the stream exists, even without a benefit or earnings.
    // `isBenefitUnknown` reports that gap on the income item instead.
    const hasRecord = incomes.some(
      (stream) => stream.type === 'socialSecurity' && stream.personId === id,
    );
    // An open end is reported only if the person has no retirement age either, since one of the
    // two is enough to say when the wages stop.
    const worksWithoutEnd = incomes.some(
      (stream) => stream.type === 'wages' && stream.personId === id && stream.endAge === null,
    );
    // Each check under `missing` yields either a sentence or false, and the filter then removes
    // the false ones.
    return {
      nodeId: personNodeId(id),
      entity: 'person',
      idInPlan: id,
      node: {
        kind: 'person',
        subtype: 'person',
        label: name,
        ...NO_AMOUNT,
        personIds: [id],
        source: `household.people[${index}]`,
        editSurface: 'household',
        notes: [],
      },
      missing: [
        !hasRecord && 'No Social Security record entered',
        retirementAge === null &&
          worksWithoutEnd &&
          'Wages have no end age and no retirement age is set',
      ].filter((fact) => fact !== false),
      links: [],
    };
  });
}

/**
 * Amount and kind are null together, so that no item claims a kind of amount without having one.
 */
const NO_AMOUNT = { amount: null, amountKind: null } as const;

function formerSpouseItems({ incomes }: Plan): readonly PlanItem[] {
  // The index counts all income streams, not just those of Social Security, because `source` has
  // to point to the right place in `incomes`.
  return incomes.flatMap((stream, streamIndex) => {
    const formerSpouses = stream.type === 'socialSecurity' ? (stream.formerSpouses ?? []) : [];
    // The node id joins the ids of stream and record, so the same record id under two people's
    // benefits gives two boxes. A marriage of 12 years labels its line "12-yr marriage".
    return formerSpouses.map(
      ({ id, relationship, piaMonthly, marriageYears }, index): PlanItem => ({
        nodeId: formerSpouseNodeId(stream.id, id),
        entity: 'former-spouse record',
        idInPlan: id,
        node: {
          kind: 'formerSpouse',
          subtype: relationship,
          label: FORMER_SPOUSE_LABEL[relationship],
          amount: piaMonthly,
          amountKind: 'monthlyBenefit',
          personIds: peopleOf(stream),
          source: `incomes[${streamIndex}].formerSpouses[${index}]`,
          editSurface: 'socialSecurity',
          notes: [],
        },
        missing: [],
        links: peopleOf(stream).map((person) => ({
          kind: 'formerSpouseOf',
          to: personNodeId(person),
          label: `${marriageYears}-yr marriage`,
        })),
      }),
    );
  });
}

const FORMER_SPOUSE_LABEL: Readonly<Record<FormerSpouse['relationship'], string>> = {
  divorced: 'Former spouse (living)',
  'surviving-divorced': 'Deceased divorced ex (survivor)',
  deceased: 'Former spouse (deceased)',
};

function incomeItems(plan: Plan, peopleIds: readonly string[]): readonly PlanItem[] {
  return plan.incomes.map((stream, index) => {
    const personIds = peopleOf(stream);
    const isUnknown = isBenefitUnknown(stream);
    // Joint means that the stream names no person and the household has more than one. A person
    // living alone gets the same line without the mark.
    const isJoint = personIds.length === 0 && peopleIds.length > 1;
    return {
      nodeId: incomeNodeId(stream.id),
      entity: 'income stream',
      idInPlan: stream.id,
      node: {
        kind: 'income',
        subtype: stream.type,
        label: incomeLabel(plan, stream),
        ...incomeAmount(stream),
        personIds,
        source: `incomes[${index}]`,
        editSurface: stream.type === 'socialSecurity' ? 'socialSecurity' : 'income',
        notes: [],
      },
      missing: isUnknown ? ['No PIA or earnings record. The benefit cannot be estimated'] : [],
      isUnknown,
      links: (personIds.length === 0 ? peopleIds : personIds).map((person) => ({
        kind: 'receives',
        from: personNodeId(person),
        isJoint,
      })),
    };
  });
}

/** The ids of the people who receive the income. Empty if it belongs to the whole household. */
function peopleOf(stream: IncomeStream): readonly string[] {
  // Tests for the property and not for a list of types, so a new type of stream with a `personId`
  // is assigned to its person without a change here.
  return 'personId' in stream ? [stream.personId] : [];
}

function isBenefitUnknown(stream: IncomeStream): boolean {
  // Missing earnings and an empty list count the same. An entered benefit of 0 is not null and so
  // is known.
  return stream.type === 'socialSecurity' && stream.piaMonthly === null && !stream.earnings?.length;
}

/**
 * The kind decides whether the text ends in "/ mo" or "/ yr", so amounts stay in the period in
 * which they were entered: 2,000 a month is not turned into 24,000 a year. With earnings but no
 * `piaMonthly` there is no amount, yet the benefit is not reported as unknown.
 */
function incomeAmount(stream: IncomeStream): Pick<HouseholdMapNode, 'amount' | 'amountKind'> {
  switch (stream.type) {
    case 'wages':
      return { amount: stream.annualGross, amountKind: 'annualIncome' };
    case 'socialSecurity':
      return stream.piaMonthly === null
        ? NO_AMOUNT
        : { amount: stream.piaMonthly, amountKind: 'monthlyBenefit' };
    case 'recurring':
      return { amount: stream.annualAmount, amountKind: 'annualIncome' };
    case 'oneTime':
      return { amount: stream.amount, amountKind: 'oneTimeAmount' };
  }
}

/**
 * Covers both kinds of policy, which name the insured person differently and pay either by the
 * month or once at death.
 */
function policyItem(policy: InsurancePolicy, index: number): PlanItem {
  const source = `insurance[${index}]`;
  const isCare = policy.kind === 'ltc';
  // A care policy covers its owner, whereas life insurance has a separate insured person. The map
  // shows the latter and leaves out who owns the policy if that is someone else.
  const insured = isCare ? policy.owner : policy.insured;
  return {
    nodeId: insuranceNodeId(policy.id),
    entity: 'insurance policy',
    idInPlan: policy.id,
    node: {
      kind: 'insurance',
      subtype: policy.kind,
      label: policy.name,
      ...(isCare
        ? { amount: policy.benefitMonthly, amountKind: 'monthlyBenefit' }
        : { amount: policy.deathBenefit, amountKind: 'deathBenefit' }),
      personIds: [insured],
      source,
      editSurface: 'insurance',
      notes: [],
    },
    missing: [],
    links: [
      { kind: 'covers', to: personNodeId(insured) },
      ...(isCare ? [] : [deathBenefitLink(policy.beneficiary, `${source}.beneficiary`)]),
    ],
  };
}

/**
 * Any value other than `estate` is taken as a person's id. The estate is not an item of the plan,
 * so that link gives a destination and the place that names it instead of a node id.
 */
function deathBenefitLink(beneficiary: string, source: string): ItemLink {
  return beneficiary === 'estate'
    ? { kind: 'beneficiary', passesTo: 'estate', source }
    : { kind: 'beneficiary', to: personNodeId(beneficiary) };
}

/**
 * A plan without an income floor gives no items. A ladder names no people, so its only link is to
 * the account that pays for it, and without a purchase it has none.
 */
function ladderItems({ incomeFloor }: Plan): readonly PlanItem[] {
  return (incomeFloor?.ladders ?? []).map(
    ({ id, name, purpose, annualRealAmount, purchase }, index) => ({
      nodeId: ladderNodeId(id),
      entity: 'ladder',
      idInPlan: id,
      node: {
        kind: 'ladder',
        subtype: purpose,
        label: name,
        amount: annualRealAmount,
        amountKind: 'annualIncome',
        personIds: [],
        source: `incomeFloor.ladders[${index}]`,
        editSurface: 'incomeFloor',
        notes: [],
      },
      missing: [],
      links: purchase ? [purchaseLink(purchase)] : [],
    }),
  );
}
