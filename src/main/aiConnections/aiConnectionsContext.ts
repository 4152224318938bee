import type { AiConnectionsStatus } from '#window-bridge/aiConnectionsApi.ts';
import type { LiveLedger } from '../auditLedger/liveLedger.ts';

/** What the operations on the AI connections need. */
export interface AiConnectionsContext {
  readonly userDataFolder: string;
  /**
   * The ledger that holds a firm's consent to AI access and records that access. Resolves once the
   * library has started, because the consent is unknown before.
   */
  startedLedger(): Promise<LiveLedger>;
  activePlanBridgeStatus(): AiConnectionsStatus['activePlanBridge'];
}
