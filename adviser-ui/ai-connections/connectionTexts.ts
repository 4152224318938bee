import type {
  ConnectionChange,
  ConnectionHealth,
  ConnectionsView,
  DoctorReport,
  EndedSessions,
  FirmUnlockChange,
} from '#window-bridge/aiConnectionsApi.ts';

export type AiConnection = ConnectionsView['connections'][number];
export type AiSession = ConnectionsView['legacySessions'][number];
export type DoctorFinding = DoctorReport['findings'][number];

interface HealthText {
  readonly label: string;
  readonly tone: 'good' | 'warn' | 'bad';
}

/**
 * `health` is null for a `legacy` connection and for one that was set up by hand, because the
 * program does not know their settings files. It is also null for one that appeared since the last
 * full refresh.
 */
export const connectionHealthText = (health: ConnectionHealth | null): HealthText =>
  health ? HEALTH_TEXTS[health] : { label: 'Manual setup', tone: 'good' };

const HEALTH_TEXTS: Readonly<Record<ConnectionHealth, HealthText>> = {
  healthy: { label: 'Ready', tone: 'good' },
  'path-drift': { label: 'Needs reconnect — Corvanta moved after an update', tone: 'warn' },
  'credential-stale': {
    label: 'Needs reconnect — the saved credential is out of date',
    tone: 'warn',
  },
  'entry-missing': {
    label: 'Disconnected — the app no longer has the Corvanta entry',
    tone: 'bad',
  },
  'config-missing': { label: 'Disconnected — the app’s config file wasn’t found', tone: 'bad' },
  'divergent-copy': {
    label: 'Needs attention — another copy of this app’s config is out of sync',
    tone: 'warn',
  },
  'config-unreadable': {
    label: 'Can’t check — the app’s config file is unreadable',
    tone: 'bad',
  },
};

/**
 * Lists what an app may do without asking. `library` names the library, for example "your saved
 * library".
 */
export function permissionSummary(
  { allowActivePlanRead, allowLibraryRead }: AiConnection['permissions'],
  library: string,
): string {
  const parts = [
    'Calculations',
    ...(allowActivePlanRead ? ['the plan you have open'] : []),
    ...(allowLibraryRead ? [library] : []),
  ];
  return parts.join(', ');
}

export function lastActivity(sessions: readonly AiSession[]): string {
  if (sessions.length === 0) return 'no recent activity';
  if (sessions.some(({ connected }) => connected)) return 'connected now';
  return formatAge(Math.min(...sessions.map(({ ageMs }) => ageMs)));
}

export function formatAge(ageMs: number): string {
  const minutes = Math.floor(ageMs / 60_000);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  if (minutes < 1) return 'just now';
  if (hours < 1) return `${minutes} min ago`;
  if (days < 1) return `${hours} hr ago`;
  return `${days} day${days === 1 ? '' : 's'} ago`;
}

export function sessionClientLabel({
  clientName,
  clientVersion,
  protocolEra,
}: Pick<AiSession, 'clientName' | 'clientVersion' | 'protocolEra'>): string {
  const unnamed = protocolEra === 'modern' ? 'Modern MCP client' : 'Unknown app';
  return [clientName || unnamed, clientVersion].filter(Boolean).join(' ');
}

export interface SessionGroup {
  readonly label: string;
  readonly isSelfReported: boolean;
  readonly count: number;
  readonly connected: boolean;
  readonly ageMs: number;
}

/**
 * Combines the sessions of the same app and version into one group. The groups are in the order of
 * their first sessions.
 */
export function groupSessionsByApp(sessions: readonly AiSession[]): readonly SessionGroup[] {
  const groups = new Map<string, SessionGroup>();
  for (const session of sessions) {
    const label = sessionClientLabel(session);
    const isSelfReported = Boolean(session.clientName);
    const key = `${isSelfReported} ${label}`;
    const group = groups.get(key);
    groups.set(key, {
      label,
      isSelfReported,
      count: (group?.count ?? 0) + 1,
      connected: session.connected || group?.connected === true,
      ageMs: Math.min(session.ageMs, group?.ageMs ?? session.ageMs),
    });
  }
  return [...groups.values()];
}

/** The label of the button that repairs a finding. Null if it cannot be repaired here. */
export function doctorRepairLabel({
  repair,
  connectionId,
}: Pick<DoctorFinding, 'repair' | 'connectionId'>): string | null {
  switch (repair) {
    case 'reconnect':
      return connectionId === null ? null : 'Reconnect…';
    case 'retry-bridge':
      return 'Try again';
    case 'enable-connector':
      return 'Turn on';
    case 'reset-state':
      return 'Reset…';
    default:
      return null;
  }
}

export function endedSessionsText({ ended, failed }: EndedSessions): string {
  if (failed > 0) {
    const isEnding = ended === 1 ? ' connection is' : ' connections are';
    const others = ended > 0 ? ` ${ended} other${isEnding} ending.` : '';
    return `Could not end ${failed} connection${plural(failed)} — a session file is locked. Quit the AI app or try again.${others}`;
  }
  if (ended === 0) return 'No running connections to end.';
  return `Ending ${ended} running connection${plural(ended)} — each app disconnects at its next check-in, within about 30 seconds. Apps may reconnect on their next use unless you disconnect them or turn the connector off.`;
}

const plural = (count: number): string => (count === 1 ? '' : 's');

type CodeOf<Change> = Change extends { readonly error: infer Code extends string } ? Code : never;

export const STATE_CORRUPT =
  'Corvanta’s connection settings are damaged. Check connections to repair them.';

export const connectorMutationError = (code: CodeOf<ConnectionChange>): string =>
  MUTATION_ERRORS[code];

const NOT_FOR_GOOD = 'This permission is asked for each time, and cannot be given for good.';
const MUTATION_ERRORS: Readonly<Record<CodeOf<ConnectionChange>, string>> = {
  STATE_CORRUPT,
  NOT_FOUND: 'This connection is gone. Connect the app anew.',
  NOT_GRANTABLE: NOT_FOR_GOOD,
  NOT_SETTABLE: NOT_FOR_GOOD,
  FIRM_LOCKED: 'Your firm has not unlocked its client households for AI apps. Unlock them first.',
};

export const firmUnlockError = (code: CodeOf<FirmUnlockChange>): string => UNLOCK_ERRORS[code];

const UNLOCK_ERRORS: Readonly<Record<CodeOf<FirmUnlockChange>, string>> = {
  NOT_ATTESTED: 'Say who is working and that your firm agrees. Nothing was unlocked.',
  LEDGER_UNAVAILABLE:
    'Your firm’s audit ledger cannot be opened, and nothing is unlocked without it. Reopen Corvanta Kestrix and try again.',
  STATE_CORRUPT,
  ALREADY_UNLOCKED: 'Your firm has already unlocked its client households.',
};
