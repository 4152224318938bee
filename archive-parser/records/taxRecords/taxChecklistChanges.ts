/*
 * Computes the next body of a tax checklist when an item is added, its notes or status change, or
 * the whole checklist is superseded. The exported functions hand a rule to `changed`, which first
 * checks that the checklist is open and at the expected revision, then runs the rule and merges
 * its result under a new revision and stamp. A refusal is a plain string that passes up unchanged,
 * so a `typeof` test tells it from a result. Nothing is mutated: a change returns new objects that
 * share the untouched parts with the old body.
 */
import type { TaxOpportunityView } from '#engine/compare/taxStrategy/opportunityViewSchema.ts';
import type { RefusalReason } from '../answers.ts';
import type { ChangeStamp } from '../recordKinds.ts';
import { MAX_TAX_CHECKLIST_HISTORY, MAX_TAX_CHECKLIST_ITEMS } from '../recordLimits.ts';
import type { TaxChecklistBody } from './taxChecklistBody.ts';
import type {
  TaxChecklistAddItemInput,
  TaxChecklistSupersedeInput,
  TaxChecklistTransitionInput,
  TaxChecklistUpdateItemInput,
} from './taxChecklistInputs.ts';
import { buildTaxChecklistItemsFromView, type TaxChecklistItem } from './taxChecklistItems.ts';
import {
  isClosedTaxChecklistStatus,
  isLegalTaxChecklistTransition,
  type TaxChecklistStatus,
  taxYearEnded,
} from './taxChecklistStatus.ts';

/** The changed checklist, or the reason why it was not changed. */
type Change = TaxChecklistBody | RefusalReason;

export function applyTaxChecklistAddItem(
  body: TaxChecklistBody,
  { expectedRevision, actionId }: TaxChecklistAddItemInput,
  view: TaxOpportunityView,
  stamp: ChangeStamp,
): Change {
  return changed(body, expectedRevision, stamp, () => {
    // An item blocks its action whatever its status, so an action whose item is superseded cannot
    // be added again.
    if (body.items.some((item) => item.actionId === actionId)) return 'conflict';
    if (body.items.length >= MAX_TAX_CHECKLIST_ITEMS) return 'invalid_input';
    const added = buildTaxChecklistItemsFromView(view, [actionId], stamp.atIso);
    return typeof added === 'string' ? added : { items: [...body.items, ...added] };
  });
}

/** Changes the adviser's notes on an action. The engine's data about the action stays. */
export function applyTaxChecklistItemWorkflowUpdate(
  body: TaxChecklistBody,
  { expectedRevision, actionId, ...notes }: TaxChecklistUpdateItemInput,
  stamp: ChangeStamp,
): Change {
  // `notes` is the input without the two members named before it, so the spread replaces the notes
  // but not the status, the history or the engine's data.
  return changed(body, expectedRevision, stamp, () =>
    withItem(body, actionId, (item) =>
      isClosedTaxChecklistStatus(item.status) ? 'conflict' : { ...item, ...notes },
    ),
  );
}

export function applyTaxChecklistItemTransition(
  body: TaxChecklistBody,
  { expectedRevision, actionId, status, verification = '' }: TaxChecklistTransitionInput,
  stamp: ChangeStamp,
  calendarYear: number,
): Change {
  return changed(body, expectedRevision, stamp, () =>
    withItem(body, actionId, (item) => {
      if (!isLegalTaxChecklistTransition(item.status, status)) return 'invalid_transition';
      // Only approval depends on the year. With `calendarYear` 2025, an item of 2024 can no longer
      // be approved, but one already approved can still be executed.
      if (status === 'approved' && taxYearEnded(item.year, calendarYear)) return 'tax_year_ended';
      if (isHistoryFull(item)) return 'invalid_input';
      const moved = withStatus(item, status, stamp.atIso);
      // For other statuses the entered verification is dropped and the item keeps the one it has.
      return status === 'executed' ? { ...moved, verification } : moved;
    }),
  );
}

/** Supersedes a checklist for good, with all items that are still open. */
export function applyTaxChecklistSupersede(
  body: TaxChecklistBody,
  { expectedRevision, reason }: TaxChecklistSupersedeInput,
  stamp: ChangeStamp,
): Change {
  return changed(body, expectedRevision, stamp, () => {
    const isOpen = ({ status }: TaxChecklistItem) => !isClosedTaxChecklistStatus(status);
    // Superseding adds a history entry to each open item, so one open item without room refuses
    // the whole change. Closed items get no entry and may be full.
    if (body.items.some((item) => isOpen(item) && isHistoryFull(item))) return 'invalid_input';
    return {
      items: body.items.map((item) =>
        isOpen(item) ? withStatus(item, 'superseded', stamp.atIso) : item,
      ),
      superseded: true,
      supersedeReason: reason,
    };
  });
}

function changed(
  body: TaxChecklistBody,
  expectedRevision: number,
  { actor, atIso }: ChangeStamp,
  rule: () => Partial<TaxChecklistBody> | RefusalReason,
): Change {
  if (body.superseded) return 'conflict';
  if (body.revision !== expectedRevision) return 'revision_conflict';
  const change = rule();
  if (typeof change === 'string') return change;
  // The members after `...change` win over whatever a rule returns. An accepted change to an
  // imported checklist also marks it as reaffirmed.
  return {
    ...body,
    ...change,
    provenance: body.provenance === 'imported_unverified' ? 'reaffirmed' : body.provenance,
    actor,
    revision: body.revision + 1,
    updatedAtIso: atIso,
  };
}

function withItem(
  { items }: TaxChecklistBody,
  actionId: string,
  rule: (item: TaxChecklistItem) => TaxChecklistItem | RefusalReason,
): Pick<TaxChecklistBody, 'items'> | RefusalReason {
  const index = items.findIndex((item) => item.actionId === actionId);
  // If nothing was found, `index` is -1 and `items[-1]` is undefined, which leads to 'not_found'.
  const item = items[index];
  if (!item) return 'not_found';
  const next = rule(item);
  return typeof next === 'string' ? next : { items: items.with(index, next) };
}

function isHistoryFull({ statusHistory }: TaxChecklistItem): boolean {
  return statusHistory.length >= MAX_TAX_CHECKLIST_HISTORY;
}

function withStatus(
  item: TaxChecklistItem,
  status: TaxChecklistStatus,
  atIso: string,
): TaxChecklistItem {
  // Status and history change together, because the item schema requires the last entry to equal
  // the status.
  return { ...item, status, statusHistory: [...item.statusHistory, { status, atIso }] };
}
