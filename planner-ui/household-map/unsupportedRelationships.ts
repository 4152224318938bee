/**
 * Holds a fixed list of explanations for what the map leaves out, worded for the reader of the
 * map. The entries do not depend on the plan at hand, so they apply to every household alike. Each
 * one has to agree with what a plan can store: once the plan can express such a relationship, its
 * entry here becomes untrue.
 */
interface UnsupportedRelationship {
  /**
   * Differs for each entry and does not depend on the wording, so a label can be rephrased without
   * changing it.
   */
  readonly id: string;
  readonly label: string;
  readonly detail: string;
}

/**
 * Relationships that matter in a family but that a plan cannot express, so that no map can show
 * them.
 */
export const UNSUPPORTED_RELATIONSHIPS: readonly UnsupportedRelationship[] = [
  {
    id: 'named-heirs',
    label: 'Heirs by name',
    detail:
      'The plan knows a spouse, other heirs and charity, not which child or friend receives what.',
  },
  {
    id: 'trusts',
    label: 'Trusts and their beneficiaries',
    detail: 'An account that a trust owns is entered as if a person owned it.',
  },
  {
    id: 'joint-shares',
    label: 'Who owns which part of a joint account',
    detail: 'A joint account belongs to both people, without shares.',
  },
  {
    id: 'business-ownership',
    label: 'Ownership of a business',
    detail: 'A business is entered as a property or an income, without partners or agreements.',
  },
  {
    id: 'contingent-beneficiaries',
    label: 'Contingent beneficiaries',
    detail: 'The plan has no second in line, should the first beneficiary die before the owner.',
  },
];
