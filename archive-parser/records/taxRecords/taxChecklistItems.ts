import * as z from 'zod';
import type { EvaluationAction, Limitation } from '#engine/compare/taxStrategy/actionShape.ts';
import type { TaxOpportunityView } from '#engine/compare/taxStrategy/opportunityViewSchema.ts';
import type { ActionReason } from '#engine/model/actionReasons.ts';
import { positiveUsdCentsSchema, usdCentsSchema } from '#engine/model/fieldKinds.ts';
import { retirementActionKindSchema } from '#engine/model/retirementActions.ts';
import { areDistinct, isIsoCivilDate } from '../recordKinds.ts';
import {
  MAX_TAX_CHECKLIST_HISTORY,
  MAX_TAX_CHECKLIST_ITEMS,
  MAX_TAX_CHECKLIST_TEXT_CHARS,
} from '../recordLimits.ts';
import { isLegalTaxChecklistTransition, TAX_CHECKLIST_STATUSES } from './taxChecklistStatus.ts';
import { actionId, instant, readAs, storedText } from './taxRecordFields.ts';

const amounts = {
  requestedAmountCents: positiveUsdCentsSchema,
  executedAmountCents: usdCentsSchema,
  unexecutedAmountCents: usdCentsSchema,
};

/** An adviser's notes on an action. `text` is the schema for their texts. */
export const workflowFields = <Text extends z.ZodType<string>>(text: Text) => ({
  plannedAmountCents: usdCentsSchema.nullable(),
  plannedAmountRangeCents: z
    .strictObject({ minCents: usdCentsSchema, maxCents: usdCentsSchema })
    .refine(({ minCents, maxCents }) => minCents <= maxCents)
    .nullable(),
  deadlineIso: z.custom<string>(isIsoCivilDate).nullable(),
  responsibleParty: text,
  /** The evidence that the action was carried out. */
  verification: text,
  followUp: text,
  note: text,
});

const itemSchema = z
  .object({
    // The engine's data about the action, as the stored view contains it.
    actionId,
    kind: retirementActionKindSchema,
    year: z.int(),
    personId: z.string().nullable(),
    destinationAccountId: z.string().nullable(),
    charityDesignationId: z.string().nullable(),
    ...amounts,
    readiness: z.literal('actionable'),
    outcome: z.enum(['executed', 'partial', 'refused', 'unsupported']),
    sourceAllocations: z.array(
      z.object({
        allocationId: actionId,
        sourceAccountId: actionId,
        resolution: z.enum(['resolved', 'unresolved']),
        ...amounts,
      }),
    ),
    reasons: z.custom<readonly ActionReason[]>(Array.isArray),
    limitations: z.custom<readonly Limitation[]>(Array.isArray),

    status: z.enum(TAX_CHECKLIST_STATUSES),
    ...workflowFields(storedText(MAX_TAX_CHECKLIST_TEXT_CHARS)),
    /** Oldest first. The first entry tells when the action was adopted. */
    statusHistory: z
      .array(z.object({ status: z.enum(TAX_CHECKLIST_STATUSES), atIso: instant }))
      .min(1)
      .max(MAX_TAX_CHECKLIST_HISTORY),
  })
  .refine(
    ({ status, statusHistory, verification }) =>
      statusHistory[0]?.status === 'proposed' &&
      statusHistory.at(-1)?.status === status &&
      statusHistory.every((entry, index) => {
        const before = statusHistory[index - 1];
        return !before || isLegalTaxChecklistTransition(before.status, entry.status);
      }) &&
      (status !== 'executed' || verification !== ''),
  );

/** An action that a household has adopted, and its progress. */
export type TaxChecklistItem = z.output<typeof itemSchema>;

export const itemListSchema = z
  .array(itemSchema)
  .min(1)
  .refine((items) => areDistinct(items.map((item) => item.actionId)));

export const checklistItemsSchema = itemListSchema.max(MAX_TAX_CHECKLIST_ITEMS);

/** Adopts actions of a view, in the order of `actionIds`. */
export function buildTaxChecklistItemsFromView(
  { actions }: TaxOpportunityView,
  actionIds: readonly string[],
  atIso: string,
): readonly TaxChecklistItem[] | 'invalid_input' | 'non_actionable' {
  const items: TaxChecklistItem[] = [];
  for (const id of actionIds) {
    const action = actions.find((row) => row.actionId === id);
    if (!action) return 'invalid_input';
    const item = itemFromActionRow(action, atIso);
    if (!item) return 'non_actionable';
    items.push(item);
  }
  return items;
}

/** Null if the action cannot be carried out. */
function itemFromActionRow(
  { readiness, ...action }: EvaluationAction,
  atIso: string,
): TaxChecklistItem | null {
  if (readiness !== 'actionable') return null;
  return {
    ...action,
    readiness,
    status: 'proposed',
    plannedAmountCents: null,
    plannedAmountRangeCents: null,
    deadlineIso: null,
    responsibleParty: '',
    verification: '',
    followUp: '',
    note: '',
    statusHistory: [{ status: 'proposed', atIso }],
  };
}

/**
 * Replaces the engine's data in imported items by that of the stored view, so that only status and
 * notes come from the backup. Null if one of the actions is missing in the view or cannot be
 * carried out.
 */
export function rebuildTaxChecklistItemsFromSealedView(
  view: TaxOpportunityView,
  imported: readonly TaxChecklistItem[],
): TaxChecklistItem[] | null {
  const rebuilt = imported.map((item) => {
    const action = view.actions.find((row) => row.actionId === item.actionId);
    return action && { ...item, ...action };
  });
  return readAs(itemListSchema, rebuilt);
}
