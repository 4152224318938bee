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

// These rows are stored unencrypted, and exported for support. They must contain no token, no
// client and no text from a CRM.

/** The state of a connection, and the results of its last runs. */
export interface ConnectorHealthHistoryRecord {
  readonly connectorId: string;
  readonly connectionId: string;
  readonly updatedAtIso: string;
  readonly current: Omit<ConnectionHealth, 'connectorId' | 'connectionId'>;
  /** The oldest first. Runs that are under way come last. */
  readonly runs: readonly ConnectorRunRecord[];
}

export interface ConnectorRunRecord {
  readonly attemptId: string;
  readonly direction: RunDirection;
  /** An empty list means all groups that the connector moves in this direction. */
  readonly requestedGroups: readonly ConnectorFieldGroup[];
  readonly startedAtIso: string;
  readonly finishedAtIso: string | null;
  readonly outcome: RunOutcome;
  readonly state: HealthState;
  readonly sourceAsOfIso: string | null;
  readonly fieldsMoved: readonly FieldsMoved[];
  /** The state of each group after the run, or before it while the run is under way. */
  readonly groups: readonly GroupHealth[];
  readonly error: ActionableError | null;
}

/** Identifies the connection that a record is about. */
export type ConnectionPlace = Pick<ConnectorHealthHistoryRecord, 'connectorId' | 'connectionId'>;

export type BegunRun = ConnectionPlace &
  Pick<ConnectorRunRecord, 'attemptId' | 'direction' | 'requestedGroups'>;

export type FinishedRun = ConnectionPlace & Omit<ConnectorRunRecord, 'finishedAtIso'>;
