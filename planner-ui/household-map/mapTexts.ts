import { fmtMoney } from '#report-model/moneyFormats.ts';
import { ACCOUNT_LABEL } from '#report-model/planLabels.ts';
import type {
  HouseholdMapEdge,
  HouseholdMapEdgeKind,
  HouseholdMapNode,
  NodeAmountKind,
  NodeCompleteness,
} from './householdMapNode.ts';

/** The kind of a node in a word or two, so that an amount fits beside it. */
export function subtypeLabel({
  kind,
  subtype,
}: Pick<HouseholdMapNode, 'kind' | 'subtype'>): string {
  switch (kind) {
    case 'person':
      return 'Person';
    case 'formerSpouse':
      return 'Record';
    case 'ladder':
      return 'TIPS';
    case 'estate':
      return 'Passes on';
    default:
      return TYPE_LABEL[subtype] ?? subtype;
  }
}

const TYPE_LABEL: Readonly<Record<string, string>> = {
  ...ACCOUNT_LABEL,
  wages: 'Wages',
  socialSecurity: 'Benefit',
  recurring: 'Income',
  oneTime: 'Once',
  ltc: 'Care',
  permanentLife: 'Life',
};

export function amountText({
  amount,
  amountKind,
}: Pick<HouseholdMapNode, 'amount' | 'amountKind'>): string | null {
  if (amount === null || amountKind === null) return null;
  return fmtMoney(amount) + AMOUNT_MARK[amountKind];
}

/** The non-breaking spaces keep an amount and "/ mo" or "/ yr" on one line. */
const AMOUNT_MARK: Readonly<Record<NodeAmountKind, string>> = {
  balance: '',
  value: '',
  owed: ' owed',
  monthlyBenefit: '\u00a0/\u00a0mo',
  annualIncome: '\u00a0/\u00a0yr',
  oneTimeAmount: '',
  deathBenefit: '',
};

/** The text on a line of the map. Null if it has none. */
export function edgeNote({ label, joint }: HouseholdMapEdge): string | null {
  return [label, joint && 'joint'].filter(Boolean).join(' · ') || null;
}

/** Describes a line from the side of one of its two nodes: "Owned by Ann (joint)". */
export function relationText(edge: HouseholdMapEdge, nodeId: string, otherLabel: string): string {
  const note = edgeNote(edge);
  const [ofFrom, ofTo] = RELATION[edge.kind];
  const relation = edge.from === nodeId ? ofFrom : ofTo;
  return `${relation} ${otherLabel}${note === null ? '' : ` (${note})`}`;
}

const RELATION: Readonly<Record<HouseholdMapEdgeKind, readonly [ofFrom: string, ofTo: string]>> = {
  owns: ['Owns', 'Owned by'],
  receives: ['Receives', 'Received by'],
  covers: ['Covers', 'Covered by'],
  beneficiary: ['Passes to', 'Beneficiary of'],
  survivor: ['Survivor continuation to', 'Survivor continuation from'],
  funds: ['Funds', 'Funded by'],
  formerSpouseOf: ['Benefit source for', 'Has former-spouse record:'],
};

/** Says how complete the facts about a node are, in a word or two. */
export function completenessCaption(state: NodeCompleteness['state']): string {
  return COMPLETENESS_CAPTION[state];
}

const COMPLETENESS_CAPTION: Readonly<Record<NodeCompleteness['state'], string>> = {
  complete: 'complete',
  partial: 'facts missing',
  unknown: 'not known',
};

/** The name of a box for screen readers. */
export function boxName(
  node: Pick<HouseholdMapNode, 'kind' | 'subtype' | 'label' | 'notes' | 'completeness' | 'amount'>,
  shownAmount: string | null,
): string {
  const { label, notes, completeness, amount } = node;
  const hiddenAmount = amount === null ? null : 'amount hidden';
  return [label, subtypeLabel(node), shownAmount ?? hiddenAmount, notes.join('; ')]
    .filter(Boolean)
    .concat(missingWords(completeness) ?? [])
    .join(', ');
}

/** "needs attention: …" or "cannot be estimated: …". Null if nothing is missing. */
export function missingWords({ state, missing }: NodeCompleteness): string | null {
  if (state === 'complete') return null;
  const what = state === 'partial' ? 'needs attention' : 'cannot be estimated';
  return `${what}: ${missing.join('; ')}`;
}
