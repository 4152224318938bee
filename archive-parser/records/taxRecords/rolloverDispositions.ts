import * as z from 'zod';
import type { EvaluationAction } from '#engine/compare/taxStrategy/actionShape.ts';
import type { TaxOpportunityView } from '#engine/compare/taxStrategy/opportunityViewSchema.ts';
import { same } from '#engine/foundation/plainData.ts';
import { usdCentsSchema } from '#engine/model/fieldKinds.ts';
import { retirementActionKindSchema } from '#engine/model/retirementActions.ts';
import { parseJson } from '../recordKinds.ts';
import { MAX_ROLLOVER_DISPOSITIONS } from '../recordLimits.ts';
import type { TaxChecklistItem } from './taxChecklistItems.ts';
import { TAX_CHECKLIST_STATUSES, type TaxChecklistStatus } from './taxChecklistStatus.ts';
import { actionId, readAs } from './taxRecordFields.ts';

const identifier = z.exactOptional(z.string());

const reasonSchema = z.object({
  code: z.string(),
  predicate: z.string(),
  outcome: z.enum(['adjusted', 'partial', 'refused', 'unsupported']),
  message: z.string(),
  personId: identifier,
  accountId: identifier,
  allocationId: identifier,
});

const readiness = z.enum(['actionable', 'nonActionable']).nullable();
const cents = usdCentsSchema.nullable();

const rowSchema = z
  .object({
    actionId,
    kind: retirementActionKindSchema,
    year: z.int(),
    personId: z.string().nullable(),
    /** The item's status when the review was created. */
    priorStatus: z.enum(TAX_CHECKLIST_STATUSES).nullable(),
    priorReadiness: readiness,
    priorRequestedAmountCents: cents,
    freshReadiness: readiness,
    freshRequestedAmountCents: cents,
    freshOutcome: z.enum(['executed', 'partial', 'refused', 'unsupported']).nullable(),
    /** Why the action can no longer be carried out. */
    freshReasons: z.array(reasonSchema).nullable(),
    disposition: z.enum([
      'unchanged',
      'amountsChanged',
      'readinessChanged',
      'invalidated',
      'missing',
      'new',
    ]),
  })
  .refine(({ disposition, ...row }) => {
    const prior = [row.priorStatus, row.priorReadiness, row.priorRequestedAmountCents];
    const fresh = [row.freshReadiness, row.freshRequestedAmountCents, row.freshOutcome];
    const isNull = (value: unknown) => value === null;
    if (disposition === 'new') return prior.every(isNull);
    if (disposition === 'missing') return fresh.every(isNull);
    return disposition !== 'invalidated' || row.freshReasons !== null;
  });

const rowsSchema = z.array(rowSchema).max(MAX_ROLLOVER_DISPOSITIONS);

/** What has become of one action since a checklist was adopted. */
export type RolloverDispositionRow = z.output<typeof rowSchema>;

/** Null if the text is invalid. */
export function parseDispositionsJson(json: string): readonly RolloverDispositionRow[] | null {
  return readAs(rowsSchema, parseJson(json));
}

/**
 * An item of the prior checklist: its status, and its action as the checklist's stored view
 * contains it.
 */
interface PriorSide {
  readonly priorStatus: TaxChecklistStatus;
  readonly sealed: EvaluationAction;
}

/**
 * Compares the actions of a checklist with a fresh view. Returns the rows in the checklist's order,
 * then a row for each action of the fresh view that matches none of them. Null if the checklist's
 * own view lacks one of its actions.
 */
export function deriveRolloverDispositions(
  items: readonly Pick<TaxChecklistItem, 'actionId' | 'status'>[],
  priorView: TaxOpportunityView,
  freshView: TaxOpportunityView,
): RolloverDispositionRow[] | null {
  const sides: PriorSide[] = [];
  for (const { actionId: id, status: priorStatus } of items) {
    const sealed = priorView.actions.find((action) => action.actionId === id);
    if (!sealed) return null;
    sides.push({ priorStatus, sealed });
  }
  const { counterparts, unclaimed } = matchActions(
    sides.map(({ sealed }) => sealed),
    freshView,
  );
  return [
    ...sides.map((side, index) => classifyPriorVsFresh(side, counterparts[index])),
    ...unclaimed.map(newDispositionRowFromFresh),
  ];
}

type Named = Pick<EvaluationAction, 'actionId' | 'kind' | 'year' | 'personId'>;

/**
 * Pairs each earlier action with the new one that has the same id. If there is none, pairs it with
 * the first unpaired action of the same kind, year and person.
 */
function matchActions(priors: readonly Named[], { actions }: TaxOpportunityView) {
  const unclaimed = new Map(actions.map((action) => [action.actionId, action]));
  const claim = (action: EvaluationAction | undefined) => {
    if (action) unclaimed.delete(action.actionId);
    return action;
  };
  const exact = priors.map((prior) => claim(unclaimed.get(prior.actionId)));
  const counterparts = priors.map(
    (prior, index) =>
      exact[index] ?? claim([...unclaimed.values()].find((action) => isAlike(prior, action))),
  );
  return { counterparts, unclaimed: [...unclaimed.values()] };
}

function isAlike(one: Named, other: Named): boolean {
  return (
    one.kind === other.kind &&
    one.year === other.year &&
    (one.personId || null) === (other.personId || null)
  );
}

function classifyPriorVsFresh(
  { priorStatus, sealed }: PriorSide,
  fresh: EvaluationAction | undefined,
): RolloverDispositionRow {
  const disposition = dispositionOf(sealed, fresh);
  return {
    ...namesOf(sealed),
    priorStatus,
    priorReadiness: sealed.readiness,
    priorRequestedAmountCents: sealed.requestedAmountCents,
    freshReadiness: fresh?.readiness ?? null,
    freshRequestedAmountCents: fresh?.requestedAmountCents ?? null,
    freshOutcome: fresh?.outcome ?? null,
    freshReasons: disposition === 'invalidated' ? (fresh?.reasons ?? null) : null,
    disposition,
  };
}

function dispositionOf(
  sealed: EvaluationAction,
  fresh: EvaluationAction | undefined,
): RolloverDispositionRow['disposition'] {
  if (!fresh) return 'missing';
  if (sealed.readiness !== fresh.readiness) {
    return sealed.readiness === 'actionable' ? 'invalidated' : 'readinessChanged';
  }
  return haveSameAmounts(sealed, fresh) && haveSameSources(sealed, fresh)
    ? 'unchanged'
    : 'amountsChanged';
}

type Amounts = Pick<
  EvaluationAction,
  'requestedAmountCents' | 'executedAmountCents' | 'unexecutedAmountCents'
>;

function haveSameAmounts(one: Amounts, other: Amounts): boolean {
  return (
    one.requestedAmountCents === other.requestedAmountCents &&
    one.executedAmountCents === other.executedAmountCents &&
    one.unexecutedAmountCents === other.unexecutedAmountCents
  );
}

/** An allocation whose id occurs twice counts as different. */
function haveSameSources(
  { sourceAllocations }: EvaluationAction,
  { sourceAllocations: others }: EvaluationAction,
): boolean {
  const left = new Map(others.map((allocation) => [allocation.allocationId, allocation]));
  return (
    sourceAllocations.length === others.length &&
    sourceAllocations.every((allocation) => {
      const other = left.get(allocation.allocationId);
      left.delete(allocation.allocationId);
      return (
        other?.sourceAccountId === allocation.sourceAccountId && haveSameAmounts(allocation, other)
      );
    })
  );
}

function newDispositionRowFromFresh(fresh: EvaluationAction): RolloverDispositionRow {
  return {
    ...namesOf(fresh),
    priorStatus: null,
    priorReadiness: null,
    priorRequestedAmountCents: null,
    freshReadiness: fresh.readiness,
    freshRequestedAmountCents: fresh.requestedAmountCents,
    freshOutcome: fresh.outcome,
    freshReasons: null,
    disposition: 'new',
  };
}

function namesOf({ actionId: id, kind, year, personId }: Named) {
  return { actionId: id, kind, year, personId: personId || null };
}

/**
 * Whether the rows result from comparing the two stored views, for the actions that the checklist
 * had at `createdAtIso`. `priorStatus` is taken from the rows, because the checklist may have
 * changed since.
 */
export function followFromChecklist(
  rows: readonly RolloverDispositionRow[],
  checklist: { readonly items: readonly TaxChecklistItem[]; readonly view: TaxOpportunityView },
  freshView: TaxOpportunityView,
  createdAtIso: string,
): boolean {
  const recorded = rows.flatMap(({ actionId: id, priorStatus: status, disposition }) =>
    disposition === 'new' || status === null ? [] : [{ actionId: id, status }],
  );
  const members = checklist.items
    .filter(({ statusHistory: [first] }) => first !== undefined && first.atIso <= createdAtIso)
    .map((item) => item.actionId);
  const isOfChecklist = same(recorded.map((row) => row.actionId).sort(), members.sort());
  const derived = isOfChecklist
    ? deriveRolloverDispositions(recorded, checklist.view, freshView)
    : null;
  return derived !== null && same(rows, derived);
}

/**
 * Checks the rows as far as possible without the checklist: the `new` ones must be exactly those
 * actions of the fresh view that no other row claims.
 */
export function verifyStandaloneDispositionsCompleteness(
  rows: readonly RolloverDispositionRow[],
  freshView: TaxOpportunityView,
): boolean {
  const prior = rows.filter(({ disposition }) => disposition !== 'new');
  const { unclaimed } = matchActions(prior, freshView);
  return same(rows, [...prior, ...unclaimed.map(newDispositionRowFromFresh)]);
}
