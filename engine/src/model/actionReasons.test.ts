/*
 * Checks the table of action reasons as a whole, by outcome and by message, and then single
 * reasons, either built by `createActionReason` or parsed by `actionReasonSchema`. The tests of
 * single reasons cover member order, refused input and agreement with the table.
 */
import { describe, expect, it, test } from 'vitest';
import {
  ACTION_REASON_REGISTRY,
  type ActionReasonCode,
  actionReasonCodes,
  actionReasonSchema,
  createActionReason,
} from './actionReasons.ts';

test('the outcomes that executors count on', () => {
  const codesOf = (outcome: string) =>
    actionReasonCodes.filter((code) => ACTION_REASON_REGISTRY[code].outcome === outcome);
  // The adjusted and partial lists are exact and in registry order, so a further code of either
  // outcome fails here. The refused and unsupported lists below need only contain the codes named.
  expect(codesOf('adjusted')).toEqual([
    'qcd-person-limit-trimmed',
    'qcd-contribution-offset-applied',
    'qcd-taxable-amount-trimmed',
  ]);
  expect(codesOf('partial')).toEqual(['source-balance-trimmed', 'qcd-balance-trimmed']);
  expect(codesOf('refused')).toEqual(
    expect.arrayContaining([
      'action-sequence-conflict',
      'action-batch-schedule-conflict',
      'qcd-balance-unavailable',
    ]),
  );
  expect(codesOf('unsupported')).toEqual(
    expect.arrayContaining([
      'required-facts-missing',
      'withdrawal-aggregate-unallocated',
      'conversion-aggregate-unallocated',
      'qcd-aggregate-unallocated',
    ]),
  );
});

test('every message is a sentence of its own', () => {
  const messages = Object.values(ACTION_REASON_REGISTRY).map(({ message }) => message);
  expect(new Set(messages).size).toBe(messages.length);
  // The only period allowed is the last character, so an abbreviation such as "U.S." inside a
  // message fails.
  for (const message of messages) expect(message).toMatch(/^[A-Z][^.]*\.$/);
});

describe('a reason', () => {
  it('names its rule, then whom and what it is about', () => {
    const ids = { allocationId: 'part', accountId: 'ira', personId: 'ann' };
    const reason = createActionReason('source-owner-mismatch', ids);
    expect(reason).toEqual({
      code: 'source-owner-mismatch',
      ...ACTION_REASON_REGISTRY['source-owner-mismatch'],
      ...ids,
    });
    // `toEqual` ignores the order of keys, so it is checked apart: the ids go in as allocation,
    // account, person and come out in schema order.
    expect(Object.keys(reason).join()).toBe(
      'code,predicate,outcome,message,personId,accountId,allocationId',
    );
    expect(actionReasonSchema.parse(reason)).toEqual(reason);
  });

  it('is not made of an unknown code, a blank id or another member', () => {
    // The registry object inherits a member called `constructor`, so a bare lookup would find
    // something. The code has to be refused before the lookup.
    expect(() => createActionReason('constructor' as ActionReasonCode)).toThrow('Invalid option');
    expect(() => createActionReason('person-not-found', { personId: ' ' })).toThrow(
      'Identifier must not be blank',
    );
    // Typed as `object` to get past the compiler, which leaves the strict schema to refuse the
    // member at run time.
    const ids: object = { planId: 'plan' };
    expect(() => createActionReason('person-not-found', ids)).toThrow('planId');
  });

  it('agrees with the registry', () => {
    // Each member is well formed by itself, and `partial` is a real outcome, so only the
    // comparison with the registry can refuse them.
    const { error } = actionReasonSchema.safeParse({
      code: 'person-not-found',
      predicate: 'x',
      outcome: 'partial',
      message: 'x',
    });
    expect(error?.issues.map(({ path, message }) => `${path.join('.')}: ${message}`)).toEqual([
      'predicate: predicate must match the registry entry for person-not-found',
      'outcome: outcome must match the registry entry for person-not-found',
      'message: message must match the registry entry for person-not-found',
    ]);
  });
});
