import type { Account } from '#engine/model/plan.ts';
import type { HouseholdMapEdge, HouseholdMapNode } from './householdMapNode.ts';
import type { EstateDestination } from './nodeIds.ts';

/** An item of a plan before it becomes a node of the map with a unique id. */
export interface PlanItem {
  readonly node: Omit<HouseholdMapNode, 'id' | 'completeness'>;
  /** The node id that the item should get. It may not be unique yet. */
  readonly nodeId: string;
  /** The kind of item, for the message about a duplicate id: "account". */
  readonly entity: string;
  /** The item's id in the plan. */
  readonly idInPlan: string;
  readonly missing: readonly string[];
  /** Sentences on errors in the entries about who inherits the item. */
  readonly missingDestinations?: readonly string[];
  /** Whether the item's amount cannot even be estimated. */
  readonly isUnknown?: boolean;
  readonly links: readonly ItemLink[];
  /** The account that the item stands for, if it is one. */
  readonly account?: Account;
}

/** A line between the item and something else. */
export type ItemLink = Pick<HouseholdMapEdge, 'kind'> & {
  readonly label?: string | undefined;
  readonly isJoint?: boolean;
} & (
    | { readonly from: string }
    | { readonly to: string }
    | {
        readonly passesTo: EstateDestination;
        /** The place in the plan that names the heir. */
        readonly source: string;
      }
  );
