import type { ConnectorFieldGroup } from '#window-bridge/connectorFields.ts';
import type {
  ActionableError,
  ConnectionHealth,
  FieldsMoved,
  GroupHealth,
  HealthState,
  RunDirection,
  RunOutcome,
} from '#window-bridge/connectorHealth.ts';

// Stored in the clear, and exported for support: no token, no client, nothing that a CRM has said.

/** How a connection stands, and how its last runs went. */
export interface ConnectorHealthHistoryRecord {
  readonly connectorId: string;
  readonly connectionId: string;
  readonly updatedAtIso: string;
  readonly current: Omit<ConnectionHealth, 'connectorId' | 'connectionId'>;
  /** The oldest first; those that are under way stand last. */
  readonly runs: readonly ConnectorRunRecord[];
}

export interface ConnectorRunRecord {
  readonly attemptId: string;
  readonly direction: RunDirection;
  /** None stands for all that the connector moves this way. */
  readonly requestedGroups: readonly ConnectorFieldGroup[];
  readonly startedAtIso: string;
  readonly finishedAtIso: string | null;
  readonly outcome: RunOutcome;
  readonly state: HealthState;
  readonly sourceAsOfIso: string | null;
  readonly fieldsMoved: readonly FieldsMoved[];
  /** As they stood after the run. */
  readonly groups: readonly GroupHealth[];
  readonly error: ActionableError | null;
}

/** Of which connection a record tells. */
export type ConnectionPlace = Pick<ConnectorHealthHistoryRecord, 'connectorId' | 'connectionId'>;

export type BegunRun = ConnectionPlace &
  Pick<ConnectorRunRecord, 'attemptId' | 'direction' | 'requestedGroups'>;

export type FinishedRun = ConnectionPlace & Omit<ConnectorRunRecord, 'finishedAtIso'>;
