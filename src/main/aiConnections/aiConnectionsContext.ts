import type { AiConnectionsStatus } from '#window-bridge/aiConnectionsApi.ts';
import type { LiveLedger } from '../auditLedger/liveLedger.ts';

/** What all operations on the AI connections stand on. */
export interface AiConnectionsContext {
  readonly userDataFolder: string;
  /**
   * Knows what a firm has agreed to, and keeps what became of it. Nobody can tell before the library
   * has started, so that it resolves then.
   */
  startedLedger(): Promise<LiveLedger>;
  activePlanBridgeStatus(): AiConnectionsStatus['activePlanBridge'];
}
