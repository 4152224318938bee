import type { Account } from '#engine/model/plan.ts';
import type { HouseholdMapEdge, HouseholdMapNode } from './householdMapNode.ts';
import type { EstateDestination } from './nodeIds.ts';

/** What one item of a plan brings to the map, before it has an id of its own there. */
export interface PlanItem {
  readonly node: Omit<HouseholdMapNode, 'id' | 'completeness'>;
  /** The id that it asks for. */
  readonly nodeId: string;
  /** What it is called where the plan has its id twice. */
  readonly entity: string;
  /** The id that the plan itself gives it. */
  readonly idInPlan: string;
  readonly missing: readonly string[];
  /** What is wrong with where it passes to. */
  readonly missingDestinations?: readonly string[];
  /** Whether its figure cannot even be estimated. */
  readonly isUnknown?: boolean;
  readonly links: readonly ItemLink[];
  /** The account that it is. */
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
        /** Where the plan says so. */
        readonly source: string;
      }
  );
