/** A person, an account or anything else that a household's map shows. */
export interface HouseholdMapNode {
  readonly id: string;
  readonly kind: HouseholdMapNodeKind;
  /** A more exact kind, such as an account's type or the relationship to a former spouse. */
  readonly subtype: string;
  readonly label: string;
  /** As entered, never projected. */
  readonly amount: number | null;
  /** What the amount means. Null exactly if there is no amount. */
  readonly amountKind: NodeAmountKind | null;
  readonly personIds: readonly string[];
  /**
   * Where the item stands in the plan: "incomes[0].formerSpouses[1]". For heirs, the first place
   * that names them.
   */
  readonly source: string;
  readonly editSurface: EditSurface;
  readonly completeness: NodeCompleteness;
  readonly notes: readonly string[];
}

export type HouseholdMapNodeKind =
  | 'person'
  | 'formerSpouse'
  | 'income'
  | 'account'
  | 'guaranteedIncome'
  | 'property'
  | 'debt'
  | 'insurance'
  | 'ladder'
  | 'estate';

export type NodeAmountKind =
  | 'balance'
  | 'value'
  | 'owed'
  | 'monthlyBenefit'
  | 'annualIncome'
  | 'oneTimeAmount'
  | 'deathBenefit';

/** The part of the plan in which an item is edited. */
export type EditSurface =
  'household' | 'socialSecurity' | 'income' | 'accounts' | 'insurance' | 'incomeFloor';

export interface NodeCompleteness {
  /** `unknown` if too little was entered even to estimate the amount. */
  readonly state: 'complete' | 'partial' | 'unknown';
  /** One text for each missing or contradictory fact. */
  readonly missing: readonly string[];
}

export interface HouseholdMapEdge {
  readonly id: string;
  readonly kind: HouseholdMapEdgeKind;
  /**
   * The id of a node. The node may be missing, because a plan can refer to an item that it does not
   * contain.
   */
  readonly from: string;
  readonly to: string;
  readonly label?: string;
  /** Present only if two people own or receive something together. */
  readonly joint?: true;
}

export type HouseholdMapEdgeKind =
  'owns' | 'receives' | 'formerSpouseOf' | 'beneficiary' | 'survivor' | 'funds' | 'covers';
