import type { UsdCents } from '../../model/fieldKinds.ts';
import type { RetirementActionRequest } from '../../model/retirementActions.ts';
import { isReleasedGroup } from '../linkedWithdrawals/linkedGroups.ts';
import { evaluateRetirementActionSchedule, type ScheduleIssue } from '../schedule/schedule.ts';
import type { OrdinaryWithdrawalEvidence } from './withdrawalEvidence.ts';
import { type OrdinaryWithdrawalBatch, WithdrawalRun } from './withdrawalRun.ts';

export interface OrdinaryWithdrawalExecution {
  /** Whether `scheduleIssues` is empty, so that each request was judged. */
  readonly committed: boolean;
  readonly requests: readonly RetirementActionRequest[];
  readonly scheduleIssues: readonly ScheduleIssue[];
  readonly balances: readonly {
    readonly accountId: string;
    readonly openingBalance: UsdCents;
    readonly closingBalance: UsdCents;
  }[];
  readonly taxableBases: readonly {
    readonly accountId: string;
    readonly openingCostBasis: UsdCents;
    readonly closingCostBasis: UsdCents;
  }[];
  readonly evidence: readonly OrdinaryWithdrawalEvidence[];
}

/**
 * Carries out a year's withdrawals as far as their sources can pay, and gives the reasons where
 * that is not possible. Withdrawals that pay the tax of conversions move whole, or none of them
 * moves. If the schedule has a conflict, nothing moves, and `evidence` is empty.
 */
export function executeOrdinaryWithdrawals(
  batch: OrdinaryWithdrawalBatch,
): OrdinaryWithdrawalExecution {
  const { requests, scheduleIssues } = evaluateRetirementActionSchedule(batch.year, batch.requests);
  if (scheduleIssues.length > 0) {
    return { committed: false, requests, scheduleIssues, ...balancesOf(batch, null), evidence: [] };
  }
  const linked = new Set(
    batch.linkedGroups.filter(isReleasedGroup).map(({ withdrawalActionId }) => withdrawalActionId),
  );
  let run = new WithdrawalRun(batch, false);
  let evidence = requests.map((request) => run.execute(request));
  if (evidence.some(({ actionId, outcome }) => linked.has(actionId) && outcome !== 'executed')) {
    // If one withdrawal does not pay its conversion's tax, the shares of the others are unknown, so
    // all linked withdrawals are refused.
    run = new WithdrawalRun(batch, true);
    evidence = requests.map((request) => run.execute(request));
  }
  return { committed: true, requests, scheduleIssues, ...balancesOf(batch, run), evidence };
}

function balancesOf(
  { openingBalances, taxableAccountSnapshots }: OrdinaryWithdrawalBatch,
  run: WithdrawalRun | null,
): Pick<OrdinaryWithdrawalExecution, 'balances' | 'taxableBases'> {
  return {
    balances: Array.from(openingBalances, ([accountId, openingBalance]) => ({
      accountId,
      openingBalance,
      closingBalance: run?.balances.get(accountId) ?? openingBalance,
    })),
    taxableBases: Array.from(taxableAccountSnapshots, ([accountId, { openingCostBasis }]) => ({
      accountId,
      openingCostBasis,
      closingCostBasis: run?.costBases.get(accountId) ?? openingCostBasis,
    })),
  };
}
