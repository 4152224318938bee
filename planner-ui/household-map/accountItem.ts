/*
 * Turns one account into a node and the lines that start or end there. `chosenDestination` settles
 * which of two fields names the heir, and both the lines and the facts about an absent spouse
 * build on its answer. A link leaves out the end that is the account itself, and `edgeOf` in the
 * graph fills it in once the node has its final id. Whether the plan has exactly two people
 * decides if a destination of the spouse becomes a line or a missing fact.
 */
import type { Account } from '#engine/model/plan.ts';
import { accountMissingFacts } from './accountFacts.ts';
import type { HouseholdMapNode, HouseholdMapNodeKind } from './householdMapNode.ts';
import { accountNodeId, personNodeId } from './nodeIds.ts';
import type { ItemLink, PlanItem } from './planItem.ts';

/**
 * An account, pension, annuity, property or debt. Its lines lead to its owners, to whoever it
 * passes to, and to the accounts that it pays into or is bought from.
 */
export function accountItem(
  account: Account,
  index: number,
  peopleIds: readonly string[],
): PlanItem {
  const { id, name, type, ownerPersonId } = account;
  const source = `accounts[${index}]`;
  const hasSpouse = peopleIds.length === 2;
  // Without an owner, an account belongs to everyone in the household. In a plan of one person
  // this gives a single owner, so `isJoint` also needs more than one person.
  const personIds = ownerPersonId === null ? peopleIds : [ownerPersonId];
  const isJoint = ownerPersonId === null && peopleIds.length > 1;
  return {
    nodeId: accountNodeId(id),
    entity: 'account',
    idInPlan: id,
    node: {
      kind: accountKind(type),
      subtype: type,
      label: name,
      ...accountAmount(account),
      personIds,
      source,
      editSurface: 'accounts',
      notes:
        account.type === 'property' && account.hecm
          ? [`HECM line of credit (opened ${account.hecm.openYear})`]
          : [],
    },
    missing: accountMissingFacts(account, peopleIds.length),
    missingDestinations: hasSpouse ? [] : spouseWhoIsNotThere(account),
    links: [
      ...personIds.map(
        (person) => ({ kind: 'owns', from: personNodeId(person), isJoint }) as const,
      ),
      ...bequests(account, source, hasSpouse),
      ...survivorPayments(account, source, hasSpouse),
      ...transfers(account),
    ],
    account,
  };
}

function accountKind(type: Account['type']): HouseholdMapNodeKind {
  switch (type) {
    case 'pension':
    case 'annuity':
      return 'guaranteedIncome';
    case 'property':
    case 'debt':
      return type;
    default:
      return 'account';
  }
}

function accountAmount(account: Account): Pick<HouseholdMapNode, 'amount' | 'amountKind'> {
  switch (account.type) {
    case 'pension':
    case 'annuity':
      return { amount: account.monthlyAmount, amountKind: 'monthlyBenefit' };
    case 'property':
      return { amount: account.value, amountKind: 'value' };
    case 'debt':
      return { amount: account.balance, amountKind: 'owed' };
    default:
      return { amount: account.balance, amountKind: 'balance' };
  }
}

/**
 * These facts are kept apart from `missing` because the graph puts the one about a duplicate id
 * between the two lists. Both sentences can apply to one account.
 */
function spouseWhoIsNotThere(account: Account): readonly string[] {
  return [
    chosenDestination(account)?.destination === 'spouse' &&
      'Estate destination is the surviving spouse, but the plan has no second person',
    isForSpouseAlone(account) &&
      'Marked spouse-as-sole-beneficiary, but the plan has no second person',
  ].filter((fact) => fact !== false);
}

function bequests(account: Account, source: string, hasSpouse: boolean): readonly ItemLink[] {
  const chosen = chosenDestination(account);
  // Without a spouse there must be no link to one, since the graph adds a node for each
  // destination that a link names.
  const isSole = hasSpouse && isForSpouseAlone(account);
  const toSpouse = {
    kind: 'beneficiary',
    passesTo: 'spouse',
    label: isSole ? 'sole beneficiary' : undefined,
  } as const;
  // If nothing was chosen, this path ends in "undefined", but then no link uses it: the first two
  // cases below need a choice, and the sole beneficiary has a path of its own.
  const at = { kind: 'beneficiary', source: `${source}.${chosen?.member}` } as const;
  // The mark as sole beneficiary changes just the label here. A second link to the spouse would
  // get the same edge id, which consists of kind and ends.
  if (chosen?.destination === 'spouse') return hasSpouse ? [{ ...toSpouse, ...at }] : [];
  return [
    ...(chosen?.destination === 'nonSpouse' ? [{ ...at, passesTo: 'heir' } as const] : []),
    ...(chosen?.destination === 'charity' ? charityLinks(account, at) : []),
    // An account can name the spouse as sole beneficiary and also another destination. The map
    // shows both as entered.
    ...(isSole ? [{ ...toSpouse, source: `${source}.spouseSoleBeneficiary` }] : []),
  ];
}

function chosenDestination(account: Account) {
  // The general field wins over the HSA's own one if both are filled in. `member` is the name of
  // the field that was used, and becomes the end of the link's source.
  if (account.estateBeneficiary) {
    return { destination: account.estateBeneficiary.destination, member: 'estateBeneficiary' };
  }
  return account.type === 'hsa' && account.beneficiary
    ? { destination: account.beneficiary, member: 'beneficiary' }
    : null;
}

function charityLinks(
  { estateBeneficiary }: Account,
  at: { readonly kind: 'beneficiary'; readonly source: string },
): readonly ItemLink[] {
  // A missing percentage counts as 0, so the charity is still shown, as "0%", beside heirs who get
  // the remainder.
  const share = estateBeneficiary?.charityPct ?? 0;
  const toCharity = { ...at, passesTo: 'charity', label: `${share}%` } as const;
  // With 12.5 the charity is labelled "12.5%" and the heirs "remainder". With 100 nothing remains,
  // so there is no line to heirs.
  return share < 100 ? [toCharity, { ...at, passesTo: 'heir', label: 'remainder' }] : [toCharity];
}

function isForSpouseAlone(account: Account): boolean {
  return account.type === 'traditional' && account.spouseSoleBeneficiary === true;
}

function survivorPayments(
  account: Account,
  source: string,
  hasSpouse: boolean,
): readonly ItemLink[] {
  const toSpouse = { kind: 'survivor', passesTo: 'spouse' } as const;
  // A pension with 50% at index 6 gives the label "50%" and the source `accounts[6].survivorPct`.
  // One with 0% gives no line.
  if (account.type === 'pension' && account.survivorPct > 0 && hasSpouse) {
    return [{ ...toSpouse, source: `${source}.survivorPct`, label: `${account.survivorPct}%` }];
  }
  if (account.type === 'annuity' && account.payoutForm?.kind === 'jointSurvivor') {
    const { survivorPct } = account.payoutForm;
    return [{ ...toSpouse, source: `${source}.payoutForm`, label: `${survivorPct}%` }];
  }
  return [];
}

function transfers(account: Account): readonly ItemLink[] {
  // The direction differs: a purchase leads from the funding account to the annuity, a lump sum
  // from the pension to the account that it is rolled over to.
  if (account.type === 'annuity' && account.purchase) return [purchaseLink(account.purchase)];
  if (account.type !== 'pension' || !account.lumpSumElection) return [];
  return [
    {
      kind: 'funds',
      to: accountNodeId(account.lumpSumElection.rolloverAccountId),
      label: ['lump sum', account.lumpSumOffer?.electionYear].filter(Boolean).join(' '),
    },
  ];
}

/**
 * The link has no `to`, so its money leads to whichever item holds the link.
 */
export function purchaseLink(purchase: {
  readonly year: number;
  readonly fundingAccountId: string;
}): ItemLink {
  const { year, fundingAccountId } = purchase;
  return { kind: 'funds', from: accountNodeId(fundingAccountId), label: `${year}` };
}
