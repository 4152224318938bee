import { useEffect, useRef, useState } from 'react';
import { useLocation } from 'react-router';
import { formatKestrixDateTimeLong } from '#planner-ui/explain/times.ts';
import { Card } from '#planner-ui/kit/Card.tsx';
import { Fold } from '#planner-ui/kit/Fold.tsx';
import { ScrollRegion } from '#planner-ui/kit/ScrollRegion.tsx';
import type { LedgerEntry } from '#window-bridge/aiConnectionsApi.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { useAdviserState } from '../shell/useActingAdviser.ts';
import styles from './AuditLedgerSection.module.css';
import { AUDIT_LEDGER_ANCHOR } from './auditLedgerAddress.ts';
import { GovernanceRecordWarning } from './GovernanceRecordWarning.tsx';
import { useGovernanceRecordFailures } from './useGovernanceRecordFailures.ts';

type Ledger = 'loading' | 'unreadable' | readonly LedgerEntry[];

/** The audit ledger: how AI apps got access to the firm's clients, and what they looked at. */
export function AuditLedgerSection({ desktop }: { readonly desktop: DesktopApi }) {
  const ledger = useAuditLedger(desktop);
  const isRead = ledger !== 'loading';
  const section = useRef<HTMLDivElement>(null);
  const isWanted = useLocation().hash === `#${AUDIT_LEDGER_ANCHOR}`;
  useEffect(() => {
    if (isRead && isWanted) section.current?.scrollIntoView();
  }, [isRead, isWanted]);
  return (
    <div ref={section} id={AUDIT_LEDGER_ANCHOR} className={styles['section']}>
      <Card
        title="Firm audit ledger"
        hint="A local, encrypted record of governance events — grants, the firm unlock, revocations, and credential rotations. It’s the one place a client household name may appear, and nothing here leaves this machine."
      >
        <GovernanceRecordWarning count={useGovernanceRecordFailures(desktop.mcp)} />
        {ledger === 'loading' && <p>Loading…</p>}
        {ledger === 'unreadable' && (
          <p>
            The firm audit ledger could not be read. Entries already recorded are still stored —
            reopen Corvanta Kestrix and try again.
          </p>
        )}
        {Array.isArray(ledger) && <Entries entries={ledger} />}
      </Card>
    </div>
  );
}

/** The entries of the audit ledger, newest first. */
function useAuditLedger({ adviser, mcp }: Pick<DesktopApi, 'adviser' | 'mcp'>): Ledger {
  const [ledger, setLedger] = useState<Ledger>('loading');
  const state = useAdviserState(adviser);
  const kind = state?.ok ? state.value.libraryKind : null;
  const isKindRead = state !== null;
  useEffect(() => {
    if (!isKindRead) return;
    // A personal library has no audit ledger.
    if (kind === 'personal') return setLedger([]);
    mcp.listLedger().then(
      (answer) => setLedger(answer.ok ? answer.entries.toReversed() : 'unreadable'),
      () => setLedger('unreadable'),
    );
  }, [mcp, isKindRead, kind]);
  return ledger;
}

function Entries({ entries }: { readonly entries: readonly LedgerEntry[] }) {
  if (entries.length === 0) return <p>No governance events recorded yet.</p>;
  return (
    <ScrollRegion label="Entries of the audit ledger">
      <ul className={styles['entries']}>
        {entries.map((entry) => (
          <li key={entry.id}>
            <strong>{ledgerEventLabel(entry)}</strong>
            <span>{entry.connectionLabel}</span>
            {isOfFirm(entry) ? (
              <span>{entry.note}</span>
            ) : (
              <Households names={entry.householdNames} />
            )}
            <span>{entry.toolName ?? entry.permissionKey}</span>
            <time dateTime={entry.occurredAtIso}>
              {formatKestrixDateTimeLong(entry.occurredAtIso)}
            </time>
          </li>
        ))}
      </ul>
    </ScrollRegion>
  );
}

/**
 * Whether an event concerns the whole firm. Its row shows a note instead of the names of
 * households.
 */
const isOfFirm = ({ eventType }: LedgerEntry) => eventType === 'unlock' || eventType === 'revoke';

/** Folds long lists: when an AI app lists all clients, the entry names every household. */
function Households({ names }: { readonly names: readonly string[] }) {
  const all = names.join(', ');
  if (names.length <= SHOWN_HOUSEHOLDS) return <span>{all}</span>;
  return (
    <Fold small isLate title={`${names.length} households`}>
      {all}
    </Fold>
  );
}

const SHOWN_HOUSEHOLDS = 5;

export function ledgerEventLabel({
  eventType,
  corrupted,
}: Pick<LedgerEntry, 'eventType' | 'corrupted'>): string {
  return corrupted ? 'Unreadable entry' : (EVENT_LABELS[eventType] ?? eventType);
}

const EVENT_LABELS: Readonly<Partial<Record<LedgerEntry['eventType'], string>>> = {
  grant: 'Library grant',
  access: 'Library access',
  unlock: 'Firm unlock',
  revoke: 'Unlock revoked',
  rotation: 'Credential rotation',
};
