import type { AiConnectionsStatus } from '#window-bridge/aiConnectionsApi.ts';
import { errorCodeOf } from '../files/errorCode.ts';
import type { LogCrashEvent } from '../log/crashLog.ts';
import type { ActivePlanHost } from './activePlanServer.ts';

type BridgeStatus = AiConnectionsStatus['activePlanBridge'];

export interface ActivePlanSupervisor {
  start(): void;
  status(): BridgeStatus;
  /**
   * Starts the host at once, even after the supervisor has given up. Does nothing while the host
   * runs, or once the supervisor is closed.
   */
  retryNow(): void;
  close(): void;
}

/** The pause before each retry after a failure. After the last retry the supervisor gives up. */
export const ACTIVE_PLAN_RETRY_DELAYS_MS: readonly number[] = [1_000, 5_000, 15_000];
export const MAX_RUNTIME_RESTARTS = 3;

/**
 * Starts the host through which AI applications see the open plan, and starts it again after a
 * failure, a limited number of times.
 */
export function createActivePlanSupervisor({
  start: startHost,
  log,
}: {
  start(onRuntimeError: (error: unknown) => void): Promise<ActivePlanHost>;
  readonly log: LogCrashEvent;
}): ActivePlanSupervisor {
  let state: BridgeStatus['state'] = 'starting';
  let attempts = 0;
  let restarts = 0;
  let lastErrorCode: string | null = null;
  let host: ActivePlanHost | null = null;
  let retry: NodeJS.Timeout | undefined;
  let isClosed = false;
  /**
   * Counts starts, breakdowns of a running host, and closings. If the number has changed when a
   * start completes, that start came too late, and its host is closed.
   */
  let turn = 0;

  async function attempt(): Promise<void> {
    turn += 1;
    const ownTurn = turn;
    attempts += 1;
    state = 'starting';
    try {
      const started = await startHost((error) => {
        if (turn === ownTurn) runtimeFailed(error);
      });
      if (turn !== ownTurn) return started.close();
      host = started;
      state = 'running';
      lastErrorCode = null;
      if (attempts > 1) log('active-plan-bridge-recovered', { attempts, restarts });
    } catch (error) {
      if (turn !== ownTurn) return;
      lastErrorCode = bridgeErrorCode(error);
      log('active-plan-bridge-start-failed', { attempt: attempts });
      scheduleRetry(attempts - 1);
    }
  }

  /** Called after the host has failed and closed itself. */
  function runtimeFailed(error: unknown): void {
    turn += 1;
    host = null;
    lastErrorCode = bridgeErrorCode(error);
    log('active-plan-bridge-runtime-error', { restarts });
    if (restarts < MAX_RUNTIME_RESTARTS) {
      restarts += 1;
      attempts = 0;
      scheduleRetry(0);
    } else {
      giveUp('restart-cap');
    }
  }

  function scheduleRetry(position: number): void {
    const delay = ACTIVE_PLAN_RETRY_DELAYS_MS[position];
    if (delay === undefined) {
      giveUp('retries-exhausted');
    } else {
      state = 'starting';
      retry = setTimeout(attempt, delay);
    }
  }

  function giveUp(reason: 'retries-exhausted' | 'restart-cap'): void {
    state = 'failed';
    log('active-plan-bridge-unavailable', { reason, attempts, restarts });
  }

  return {
    start() {
      if (turn === 0) attempt();
    },
    status: () => ({ state, attempts, ...(lastErrorCode !== null && { lastErrorCode }) }),
    retryNow() {
      if (isClosed || state === 'running') return;
      clearTimeout(retry);
      attempts = 0;
      restarts = 0;
      attempt();
    },
    close() {
      isClosed = true;
      turn += 1;
      clearTimeout(retry);
      host?.close();
      host = null;
    },
  };
}

const bridgeErrorCode = (error: unknown): string => String(errorCodeOf(error) ?? 'unknown');
