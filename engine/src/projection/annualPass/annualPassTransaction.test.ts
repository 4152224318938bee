import { expect, test } from 'vitest';
import { runtimeOccurrenceKey } from '../../journal/runtimeJournal.ts';
import { asUsdCents } from '../../model/fieldKinds.ts';
import {
  beginSimulatorAnnualPassTransaction,
  probeAnnualPassUnderTransaction,
} from './annualPassTransaction.ts';
import type { BalanceRow, PassState } from './passState.ts';
import { passState } from './testing/passState.ts';
import { NO_EXPENSES } from './yearExpenses.ts';

const filledState = (): PassState => {
  const account = { id: 'cash' } as BalanceRow['account'];
  return passState({
    balances: [{ account, balance: 0.1 + 0.2, costBasis: 3 }],
    allocationTrack: [
      null,
      { policy: { mode: 'static' } as never, weights: [0.25, 0.25, 0.25, 0.25] },
    ],
    propertyValues: new Map([
      ['house', 1],
      ['cabin', 2],
    ]),
    hecmStates: new Map([['house', { principalLimit: 9, loanBalance: 1 }]]),
    insuranceCashValues: new Map([['life', 5]]),
    iraBasisByOwner: new Map([['ann', 7]]),
    iraProRata: new Map([['ann', { basis: 7, nontaxableFraction: 0.5 }]]),
    rothBasis: new Map([['rothira:ann', { contributionBasis: 4, conversionLayers: [] }]]),
    rothAssumedContributionRemaining: new Map([['rothira:ann', 4]]),
    rothCounterfactualFreeCoverConsumed: new Map([['rothira:ann', 1]]),
    inheritedRothPools: new Map([['ann\0joe', { beneficiaryId: 'ann' } as never]]),
    seppAmortAmount: new Map([['ira', 2]]),
    deferredFirstRmdByApplicablePlan: new Map([['plan', { dueYear: 2030 } as never]]),
    namedQcdOffsetConsumedByDonor: new Map([['ann', asUsdCents(3)]]),
    namedQcdOffsetHistoryUnprovable: new Set(['ann']),
    magiHistory: new Map([[2026, 80_000]]),
    warnings: new Set(['first', 'second']),
  });
};

/** Changes something in every member of a state, and the order in its maps and sets. */
function spoil(state: PassState): void {
  for (const value of Object.values(state)) {
    if (value instanceof Map) {
      const [first] = value.entries();
      value.clear();
      value.set('new', {});
      if (first) value.set(...first);
    } else if (value instanceof Set) {
      const [first] = value;
      value.delete(first);
      value.add('new').add(first);
    }
  }
  for (const row of state.balances) row.balance += 1;
  for (const track of state.allocationTrack) if (track) track.weights = [1, 0, 0, 0];
  for (const name of Object.keys(state.scalars)) Object.assign(state.scalars, { [name]: 99 });
  for (const line of state.hecmStates.values()) line.loanBalance += 1;
  for (const pool of state.rothBasis.values()) pool.contributionBasis = -1;
  state.expenses = { ...NO_EXPENSES, total: 5 };
  state.retirementRuntimeOccurrences = [];
  state.retirementRuntimeApplications.push({} as never);
}

const inOrder = (state: PassState) =>
  Object.entries(state).map(([name, value]) => [
    name,
    value instanceof Map || value instanceof Set ? [...value] : value,
  ]);

test('a rollback brings all back into the same objects, with the order of their keys', () => {
  const state = filledState();
  state.retirementRuntimeOccurrences.push({
    producerOccurrenceKey: runtimeOccurrenceKey('ownedIraRmd', 'ira'),
  } as never);
  const objects = { ...state };
  const before = structuredClone(inOrder(state));
  const transaction = beginSimulatorAnnualPassTransaction(state);
  spoil(state);
  const inner = beginSimulatorAnnualPassTransaction(state);
  const between = structuredClone(inOrder(state));
  spoil(state);
  inner.rollback();
  expect(inOrder(state)).toEqual(between);
  transaction.rollback();
  expect(inOrder(state)).toEqual(before);
  for (const [name, object] of Object.entries(objects)) {
    expect(state[name as keyof PassState]).toBe(object);
  }
});

test('a commit keeps what was done and hands on what was put off, once', () => {
  const state = filledState();
  const transaction = beginSimulatorAnnualPassTransaction<string>(state);
  transaction.defer('one');
  transaction.defer('two');
  state.scalars.healthcare = 5;
  expect(transaction.commit()).toEqual(['one', 'two']);
  expect(state.scalars.healthcare).toBe(5);
  for (const again of [
    transaction.commit,
    transaction.rollback,
    () => transaction.defer('three'),
  ]) {
    expect(again).toThrow('committed');
  }
});

test('a probe leaves nothing behind, whether it answers or throws', () => {
  const state = filledState();
  const before = structuredClone(inOrder(state));
  const seen = probeAnnualPassUnderTransaction(state, () => {
    spoil(state);
    return state.scalars.healthcare;
  });
  expect(seen).toMatchObject({ status: 'annualPassProbeRead', observation: 99 });
  const refused = probeAnnualPassUnderTransaction(state, () => {
    spoil(state);
    throw new Error('broken');
  });
  expect(refused).toMatchObject({ status: 'annualPassProbeRefused', reason: 'annualPassThrew' });
  expect(inOrder(state)).toEqual(before);
});
