/*
 * Tests which combinations of outcome, amounts and reasons the disposition schema accepts. Reasons
 * are made once with `createActionReason`, and a helper builds dispositions around a request of
 * 100 cents. Refused cases list every issue in full and in order, so they also pin that issues of
 * the shape come before those of the rules, and amounts before reasons.
 */
import { expect, it } from 'vitest';
import { actionExecutionDispositionSchema } from './actionDisposition.ts';
import { createActionReason } from './actionReasons.ts';

const trimmed = createActionReason('qcd-balance-trimmed');
/**
 * Shares its code with the next reason and differs only in `allocationId`, to show that repeats
 * are judged by code alone.
 */
const limited = createActionReason('qcd-person-limit-trimmed', { allocationId: 'first' });
const limitedAgain = createActionReason('qcd-person-limit-trimmed', { allocationId: 'second' });
const afterTax = createActionReason('qcd-taxable-amount-trimmed');
const refused = createActionReason('person-not-found');
const unsupported = createActionReason('required-facts-missing');

/** A disposition of 100 cents. */
function disposition(
  outcome: string,
  executedAmount: number,
  reasons: unknown[],
  unexecutedAmount = 100 - executedAmount,
) {
  // Derived from the outcome, so no case here fails because of a mismatched readiness.
  const readiness =
    outcome === 'executed' || outcome === 'partial' ? 'actionable' : 'nonActionable';
  // The unexecuted amount defaults to what is left of the 100 cents. A case breaks that balance
  // only by passing its own amount, as 5 after 100 executed cents.
  return { outcome, readiness, requestedAmount: 100, executedAmount, unexecutedAmount, reasons };
}

// An executed action may have no reasons, or adjustments in canonical order. Refusals may repeat,
// and refusals may follow an unsupported reason; only adjustments are held to an order and to one
// mention each.
it.each([
  disposition('executed', 100, []),
  disposition('executed', 100, [limited, afterTax]),
  disposition('partial', 40, [trimmed, limited]),
  disposition('refused', 0, [refused, refused]),
  disposition('unsupported', 0, [unsupported, refused, unsupported]),
])('accepts what an executor may report (%#)', (sound) => {
  expect(actionExecutionDispositionSchema.parse(sound)).toEqual(sound);
});

// Many cases break both the shape and a rule, and expect a message from each. With 40 of 100 cents
// executed, 60 remain, so the amounts balance and only the rules for `executed` object. The list
// with a repeated person limit is also out of order at its third place, but must be reported as a
// repeat only.
it.each([
  [
    disposition('executed', 100, [], 5),
    [
      'unexecutedAmount: Executed and unexecuted cents must exactly conserve the requested amount',
      'unexecutedAmount: An executed action cannot leave an unexecuted remainder',
    ],
  ],
  [
    disposition('executed', 40, [trimmed]),
    [
      'reasons.0: Expected an adjusted action reason',
      'executedAmount: An executed action must move the full requested amount',
      'unexecutedAmount: An executed action cannot leave an unexecuted remainder',
      'reasons.0: Executed actions may contain only adjusted reasons',
    ],
  ],
  [
    disposition('executed', 100, [afterTax, limited]),
    ['reasons.1: QCD adjustment reasons must use canonical order'],
  ],
  [
    disposition('executed', 100, [limited, afterTax, limitedAgain]),
    ['reasons.2: QCD adjustment reasons may appear at most once'],
  ],
  [
    disposition('partial', 0, [trimmed, refused]),
    [
      'reasons.1: Expected an adjusted action reason',
      'executedAmount: A partial action must move a positive amount',
      'reasons.1: Reasons after a physical trim may only be adjustments',
    ],
  ],
  [
    disposition('partial', 100, []),
    [
      'reasons: Too small: expected array to have >=1 items',
      'unexecutedAmount: A partial action must leave a positive remainder',
      'reasons: A partial action requires a physical trim reason first',
    ],
  ],
  [
    disposition('refused', 100, [unsupported]),
    [
      'reasons.0: Expected a refused action reason',
      'executedAmount: A non-actionable action cannot move money',
      'unexecutedAmount: A non-actionable action must retain the full requested amount',
      'reasons.0: Refused actions may contain only refused reasons',
    ],
  ],
  [
    disposition('unsupported', 0, [refused, unsupported]),
    [
      'reasons.0: Expected an unsupported action reason',
      'reasons.0: The first unsupported-action reason must be unsupported',
    ],
  ],
  [
    disposition('unsupported', 0, [unsupported, trimmed]),
    [
      'reasons.1: Expected an unsupported or refused action reason',
      'reasons.1: Unsupported actions may retain only unsupported or refused reasons',
    ],
  ],
])('refuses amounts and reasons that contradict the outcome (%#)', (wrong, expected) => {
  const { error } = actionExecutionDispositionSchema.safeParse(wrong);
  // Joins path and message into one line, such as `reasons.0: ...`, so that a message at the wrong
  // place in the list fails as well.
  expect(error?.issues.map(({ path, message }) => `${path.join('.')}: ${message}`)).toEqual(
    expected,
  );
});
