/*
 * Defines the report on a planned action and checks that its outcome, amounts and reasons tell the
 * same story. The schema first picks a shape by `outcome`, which fixes the readiness and the kinds
 * of reasons, and then `checkDisposition` compares the members with one another. Amounts are
 * checked before reasons, and the checks go on after an issue, so one parse can report several.
 * What each outcome demands of its reasons is kept in the table `REASON_RULES`.
 */
import * as z from 'zod';
import {
  type ActionReason,
  type ActionReasonCode,
  type ActionReasonOutcome,
  type actionReasonSchema,
  adjustedActionReasonSchema,
  blockingActionReasonSchema,
  partialActionReasonSchema,
  refusedActionReasonSchema,
  unsupportedActionReasonSchema,
} from './actionReasons.ts';
import { positiveUsdCentsSchema, usdCentsSchema, variants, withRules } from './fieldKinds.ts';
import type { AddIssue } from './planIssue.ts';

/**
 * Whole reports are about a positive request, while either part of it may be zero.
 */
const amounts = {
  requestedAmount: positiveUsdCentsSchema,
  executedAmount: usdCentsSchema,
  unexecutedAmount: usdCentsSchema,
};

/** The result of a planned action: how much money moved, how much did not, and why. */
export const actionExecutionDispositionSchema = withRules(
  variants('outcome', [
    z.strictObject({
      outcome: z.literal('executed'),
      readiness: z.literal('actionable'),
      ...amounts,
      reasons: z.array(adjustedActionReasonSchema),
    }),
    z.strictObject({
      outcome: z.literal('partial'),
      readiness: z.literal('actionable'),
      ...amounts,
      reasons: reasonsLedBy(partialActionReasonSchema, adjustedActionReasonSchema),
    }),
    z.strictObject({
      outcome: z.literal('refused'),
      readiness: z.literal('nonActionable'),
      ...amounts,
      reasons: reasonsLedBy(refusedActionReasonSchema, refusedActionReasonSchema),
    }),
    z.strictObject({
      outcome: z.literal('unsupported'),
      readiness: z.literal('nonActionable'),
      ...amounts,
      reasons: reasonsLedBy(unsupportedActionReasonSchema, blockingActionReasonSchema),
    }),
  ]),
  checkDisposition,
);

export type ActionExecutionDisposition = z.output<typeof actionExecutionDispositionSchema>;

/** The order in which the adjustments of a charitable distribution are listed. */
export const ADJUSTED_REASON_CANONICAL_ORDER: readonly ActionReasonCode[] = [
  'qcd-person-limit-trimmed',
  'qcd-contribution-offset-applied',
  'qcd-taxable-amount-trimmed',
];

/**
 * A list of reasons, with a schema for the first and one for all others. `min(1)` comes first
 * because the tuple would report an empty list as a wrong shape, and `withRules` would then skip
 * its rules.
 */
function reasonsLedBy(first: typeof actionReasonSchema, further: typeof actionReasonSchema) {
  // The members stay unknown at this step, so that the tuple alone judges them and each wrong
  // reason is reported only once by the shape.
  return z
    .array(z.unknown())
    .min(1)
    .pipe(z.tuple([first], further));
}

/**
 * A wider form of the four variants. It allows any reason with any outcome, because the rules can
 * still run on a list in which the shape has already refused a reason.
 */
interface Disposition {
  readonly outcome: 'executed' | 'partial' | 'refused' | 'unsupported';
  readonly requestedAmount: number;
  readonly executedAmount: number;
  readonly unexecutedAmount: number;
  readonly reasons: readonly ActionReason[];
}

function checkDisposition(disposition: Disposition, addIssue: AddIssue): void {
  checkAmounts(disposition, addIssue);
  // Undefined for `executed`, the one outcome that needs no explanation. For the others an empty
  // list gets this message in addition to the one from `min(1)`.
  const { noneRefusal } = REASON_RULES[disposition.outcome];
  if (disposition.reasons.length === 0 && noneRefusal !== undefined) {
    addIssue(['reasons'], noneRefusal);
  }
  checkReasons(disposition, addIssue);
}

/**
 * Tests the balance of the three amounts first and then what the outcome demands. Both tests run,
 * so an executed 100 of 100 with 5 left over gets two issues on `unexecutedAmount`.
 */
function checkAmounts(
  { outcome, requestedAmount, executedAmount, unexecutedAmount }: Disposition,
  addIssue: AddIssue,
): void {
  const refuseExecuted = (message: string) => addIssue(['executedAmount'], message);
  const refuseUnexecuted = (message: string) => addIssue(['unexecutedAmount'], message);
  // Compared as a difference, because a sum of cents could exceed `Number.MAX_SAFE_INTEGER`.
  if (requestedAmount - executedAmount !== unexecutedAmount) {
    refuseUnexecuted('Executed and unexecuted cents must exactly conserve the requested amount');
  }
  switch (outcome) {
    case 'executed':
      if (executedAmount !== requestedAmount) {
        refuseExecuted('An executed action must move the full requested amount');
      }
      if (unexecutedAmount !== 0) {
        refuseUnexecuted('An executed action cannot leave an unexecuted remainder');
      }
      break;
    // Only zero has to be ruled out on either side. The balance above ties the two amounts
    // together, so 40 executed of 100 must leave 60.
    case 'partial':
      if (executedAmount === 0) refuseExecuted('A partial action must move a positive amount');
      if (unexecutedAmount === 0) {
        refuseUnexecuted('A partial action must leave a positive remainder');
      }
      break;
    // Both outcomes mean that nothing happened: 0 executed, and the request left whole.
    case 'refused':
    case 'unsupported':
      if (executedAmount !== 0) refuseExecuted('A non-actionable action cannot move money');
      if (unexecutedAmount !== requestedAmount) {
        refuseUnexecuted('A non-actionable action must retain the full requested amount');
      }
  }
}

/**
 * The outcomes that a reason may have at some place in the list, and the message if it has
 * another.
 */
interface ReasonRule {
  readonly outcomes: readonly ActionReasonOutcome[];
  readonly refusal: string;
}

const onlyAdjusted: ReasonRule = {
  outcomes: ['adjusted'],
  refusal: 'Executed actions may contain only adjusted reasons',
};
const onlyRefused: ReasonRule = {
  outcomes: ['refused'],
  refusal: 'Refused actions may contain only refused reasons',
};

/**
 * `first` applies to the reason at index 0 and `further` to all after it. The record type makes
 * the compiler demand an entry for every outcome. These rules repeat in part what the reason
 * schemas accept, so a change to one has to be made in the other.
 */
const REASON_RULES: Record<
  Disposition['outcome'],
  { readonly first: ReasonRule; readonly further: ReasonRule; readonly noneRefusal?: string }
> = {
  executed: { first: onlyAdjusted, further: onlyAdjusted },
  partial: {
    first: {
      outcomes: ['partial'],
      refusal: 'The first partial-action reason must be a physical trim',
    },
    further: {
      outcomes: ['adjusted'],
      refusal: 'Reasons after a physical trim may only be adjustments',
    },
    noneRefusal: 'A partial action requires a physical trim reason first',
  },
  refused: {
    first: onlyRefused,
    further: onlyRefused,
    noneRefusal: 'A refused action requires at least one reason',
  },
  unsupported: {
    first: {
      outcomes: ['unsupported'],
      refusal: 'The first unsupported-action reason must be unsupported',
    },
    further: {
      outcomes: ['unsupported', 'refused'],
      refusal: 'Unsupported actions may retain only unsupported or refused reasons',
    },
    noneRefusal: 'A unsupported action requires at least one reason',
  },
};

/**
 * Checks that the outcome of each reason fits the action's outcome and the reason's place in the
 * list. Adjustments must be in the order of `ADJUSTED_REASON_CANONICAL_ORDER`, each at most once.
 */
export function checkReasons(
  { outcome, reasons }: Pick<Disposition, 'outcome' | 'reasons'>,
  addIssue: AddIssue,
): void {
  // Needs no amounts, which is why the parameter is only a part of `Disposition`. Each misplaced
  // reason gets its own issue, at its index.
  const { first, further } = REASON_RULES[outcome];
  for (const [index, reason] of reasons.entries()) {
    const { outcomes, refusal } = index === 0 ? first : further;
    if (!outcomes.includes(reason.outcome)) addIssue(['reasons', index], refusal);
  }
  // An executed action lists adjustments from the start, a partial one only after its leading
  // trim. The other two outcomes permit no adjustments, so there is no order to check.
  if (outcome === 'executed') checkAdjustmentOrder(reasons, 0, addIssue);
  if (outcome === 'partial') checkAdjustmentOrder(reasons, 1, addIssue);
}

/**
 * Walks the list once, remembering the codes seen and the highest place in the canonical order so
 * far. Indexes in the issues count from the start of the whole list, not from `start`.
 */
function checkAdjustmentOrder(
  reasons: readonly ActionReason[],
  start: number,
  addIssue: AddIssue,
): void {
  const seen = new Set<ActionReasonCode>();
  let highestRank = -1;
  for (const [index, { code, outcome }] of reasons.entries()) {
    // A reason that is not an adjustment has been reported by `checkReasons` already and must not
    // affect the order.
    if (index < start || outcome !== 'adjusted') continue;
    // A code missing from the canonical list gets -1, which counts as out of order after any
    // listed code. A new adjustment therefore needs a place in that list.
    const rank = ADJUSTED_REASON_CANONICAL_ORDER.indexOf(code);
    // Tested before the order, so that a repeat after a later code is reported once, as a repeat.
    if (seen.has(code)) {
      addIssue(['reasons', index], 'QCD adjustment reasons may appear at most once');
    } else if (rank < highestRank) {
      addIssue(['reasons', index], 'QCD adjustment reasons must use canonical order');
    }
    seen.add(code);
    // The maximum keeps an early code from lowering the bar. With ranks 2, 0, 1 both the second
    // and the third reason are reported, because the highest rank stays 2.
    highestRank = Math.max(highestRank, rank);
  }
}
