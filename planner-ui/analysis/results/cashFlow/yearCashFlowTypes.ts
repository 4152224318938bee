import type {
  SourceRole,
  TaxCharacterEntry,
  UseLine,
} from '#engine/projection/cashFlow/cashFlowLines.ts';
import type {
  CashFlowDiagnostic,
  CashFlowReconciliation,
} from '#engine/projection/cashFlow/reconcile.ts';

// One year's cash flow, ready to be drawn and listed. All amounts are in the year's own dollars.

export type YearCashFlowModel =
  | {
      readonly kind: 'ready';
      readonly year: number;
      /** Whether small lines are shown one by one instead of grouped. */
      readonly showAll: boolean;
      readonly views: {
        readonly cashFlow: YearCashFlowView;
        readonly transfers: YearCashFlowView;
      };
      readonly table: readonly YearCashFlowTableRow[];
      readonly reconciliation: CashFlowReconciliation;
    }
  | UnavailableCashFlow;

export interface UnavailableCashFlow {
  readonly kind: 'unavailable';
  readonly year: number;
  readonly unavailableReason: 'notCaptured' | 'notReconciled';
  readonly reasonCodes: readonly string[];
  readonly diagnostics: readonly CashFlowDiagnostic[];
}

export interface YearCashFlowView {
  readonly nodes: readonly YearCashFlowNode[];
  readonly links: readonly YearCashFlowLink[];
}

export type ViewName = 'cashFlow' | 'transfers';
export type NodeSide =
  'source' | 'hub' | 'fundedUse' | 'unfundedOrigin' | 'unfundedUse' | 'transfer';

export interface YearCashFlowNode {
  readonly id: string;
  readonly view: ViewName;
  readonly side: NodeSide;
  readonly role:
    | Exclude<SourceRole, 'postSolveDeposit'>
    | 'householdCash'
    | 'fundedUse'
    | 'unfundedUse'
    | 'unfundedOrigin'
    | 'transferEndpoint';
  readonly kind: string;
  readonly kindLabel: string;
  readonly personKey: string;
  readonly personLabel: string;
  readonly label: string;
  readonly amountPlanDollars: number;
  /** What an endpoint of transfers received. `totalOutPlanDollars` is what it paid. */
  readonly totalInPlanDollars?: number;
  readonly totalOutPlanDollars?: number;
  readonly underlyingLineIds: readonly string[];
  /** Whether the label refers to something that the plan does not contain. */
  readonly unresolved: boolean;
  /** Whether the node stands for several small lines. */
  readonly collapsed: boolean;
  readonly flag: 'unresolved' | 'unfunded' | null;
}

export interface YearCashFlowLink {
  readonly id: string;
  readonly view: ViewName;
  readonly source: string;
  readonly target: string;
  readonly amountPlanDollars: number;
  readonly underlyingLineIds: readonly string[];
  readonly flag: 'unresolved' | 'unfunded' | null;
  readonly kind: string;
  readonly kindLabel: string;
  readonly lineLabel: string;
}

export interface YearCashFlowTableRow {
  readonly id: string;
  readonly view: ViewName | 'postSolve' | 'taxCharacter';
  readonly kind: string;
  readonly label: string;
  readonly entityLabels: readonly string[];
  readonly sourceRef: string;
  readonly targetRef: string;
  readonly sourceLabel: string;
  readonly targetLabel: string;
  readonly amountPlanDollars: number;
  /**
   * Only for uses of household cash, like `fundedPlanDollars` and `unfundedPlanDollars`. Null for
   * other lines.
   */
  readonly requestedPlanDollars: number | null;
  readonly fundedPlanDollars: number | null;
  readonly unfundedPlanDollars: number | null;
  /** Only for transfers, like `creditPlanDollars`. Null for other lines. */
  readonly debitPlanDollars: number | null;
  readonly creditPlanDollars: number | null;
  readonly penaltyClass: NonNullable<UseLine['penaltyClass']> | null;
  readonly taxCharacter: readonly TaxCharacterEntry[];
  readonly lineageNotes: readonly LineageNote[];
  readonly unresolved: boolean;
}

/** Refers to a related line of the same year. */
interface LineageNote {
  readonly relationship: string;
  readonly lineId: string;
  readonly lineLabel?: string;
}
