import { mapRestorer, setRestorer } from './containerRestorers.ts';
import type { PassState } from './passState.ts';
import { cloneHecmLineStateForRollback } from './property/hecmLine.ts';

/**
 * Allows the second half of a year's calculation to be tried: its changes stay when the transaction
 * is committed, and are undone to the last digit when it is rolled back. Transactions can be
 * nested.
 */
export function beginSimulatorAnnualPassTransaction<Effect = never>(
  state: PassState,
): AnnualPassTransaction<Effect> {
  const restore = captureSimulatorAnnualPassState(state);
  let status: AnnualPassTransaction<Effect>['status'] = 'open';
  let deferred: Effect[] = [];
  const settle = (as: 'committed' | 'rolledBack') => {
    requireOpen(status);
    status = as;
    const effects = deferred;
    deferred = [];
    return effects;
  };
  return {
    get status() {
      return status;
    },
    defer(effect) {
      requireOpen(status);
      deferred.push(effect);
    },
    commit: () => settle('committed'),
    rollback() {
      settle('rolledBack');
      restore();
    },
  };
}

export interface AnnualPassTransaction<Effect> {
  readonly status: 'open' | 'committed' | 'rolledBack';
  /** Keeps `effect` until `commit` returns it. A rollback discards it. */
  defer(effect: Effect): void;
  /** Returns the deferred effects in the order in which they were added. */
  commit(): readonly Effect[];
  rollback(): void;
}

export class SimulatorAnnualPassTransactionSettledError extends Error {
  override readonly name = 'SimulatorAnnualPassTransactionSettledError';
  readonly status: 'committed' | 'rolledBack';

  constructor(status: 'committed' | 'rolledBack') {
    super(`The annual-pass transaction is settled already: ${status}`);
    this.status = status;
  }
}

function requireOpen(status: AnnualPassTransaction<never>['status']): void {
  if (status !== 'open') throw new SimulatorAnnualPassTransactionSettledError(status);
}

export type AnnualPassProbe<Observation> =
  | {
      readonly status: 'annualPassProbeRead';
      readonly restoration: 'checkpointRestored';
      readonly observation: Observation;
    }
  | {
      readonly status: 'annualPassProbeRefused';
      readonly restoration: 'checkpointRestored';
      readonly reason: 'annualPassThrew';
      readonly detail: string;
    };

/** Runs a pass only to see what it does: whatever it changed is undone. */
export function probeAnnualPassUnderTransaction<Observation>(
  state: PassState,
  runProbe: () => Observation,
): AnnualPassProbe<Observation> {
  const transaction = beginSimulatorAnnualPassTransaction(state);
  try {
    const observation = runProbe();
    return { status: 'annualPassProbeRead', restoration: 'checkpointRestored', observation };
  } catch {
    return {
      status: 'annualPassProbeRefused',
      restoration: 'checkpointRestored',
      reason: 'annualPassThrew',
      detail: 'The staging annual pass threw; its mutations were rolled back.',
    };
  } finally {
    transaction.rollback();
  }
}

/** Copies everything that a pass may change. Returns a function that restores it. */
function captureSimulatorAnnualPassState(state: PassState): () => void {
  const { expenses, retirementRuntimeOccurrences, retirementRuntimeApplications } = state;
  const records: object[] = [...state.balances, expenses, state.scalars];
  for (const track of state.allocationTrack) if (track !== null) records.push(track);
  const copies = records.map((record) => ({ ...record }));
  const maps = PLAIN_MAPS.map((name) => mapRestorer(state[name] as Map<unknown, unknown>));
  const restorers = [
    ...maps,
    mapRestorer(state.rothBasis, (pool) => ({ ...pool })),
    mapRestorer(state.hecmStates, cloneHecmLineStateForRollback),
    setRestorer(state.namedQcdOffsetHistoryUnprovable),
    setRestorer(state.warnings),
    listRestorer(retirementRuntimeOccurrences),
    listRestorer(retirementRuntimeApplications),
  ];
  return () => {
    Object.assign(state, { expenses, retirementRuntimeOccurrences, retirementRuntimeApplications });
    for (const [index, record] of records.entries()) Object.assign(record, copies[index]);
    for (const restore of restorers) restore();
  };
}

/**
 * Maps whose values are numbers, or records that are never changed in place. Copying the map is
 * enough for them.
 */
const PLAIN_MAPS = [
  'propertyValues',
  'insuranceCashValues',
  'iraBasisByOwner',
  'iraProRata',
  'rothAssumedContributionRemaining',
  'rothCounterfactualFreeCoverConsumed',
  'inheritedRothPools',
  'seppAmortAmount',
  'deferredFirstRmdByApplicablePlan',
  'namedQcdOffsetConsumedByDonor',
  'magiHistory',
] as const satisfies readonly (keyof PassState)[];

function listRestorer(list: unknown[]): () => void {
  const captured = [...list];
  return () => {
    list.splice(0, list.length, ...captured);
  };
}
