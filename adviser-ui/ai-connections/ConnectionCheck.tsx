import { useDialogs } from '#planner-ui/dialogs/plannerDialogs.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { momentText } from '../backups/backupTexts.ts';
import styles from './ConnectionCheck.module.css';
import type { DoctorFinding } from './connectionTexts.ts';
import { DoctorFindings } from './DoctorFindings.tsx';
import type { ConnectionChanges } from './useConnectionChanges.ts';

interface ConnectionCheckProps {
  readonly changes: ConnectionChanges;
  readonly onReconnect: (connectionId: string) => void;
  /**
   * Waits for `change`, then focuses the notice, because the change may have removed the button
   * that had the focus.
   */
  readonly thenFocusNotice: (change: Promise<void>) => void;
}

/**
 * Checks the connections for problems, lists what the last check found, and ends running sessions.
 */
export function ConnectionCheck({ changes, onReconnect, thenFocusNotice }: ConnectionCheckProps) {
  const { confirm, dialogs } = useDialogs();
  const { report, isChecking } = changes;

  async function endSessions(): Promise<void> {
    const isSure = await confirm({
      title: 'End all running sessions?',
      body: 'Every AI app that is at work now has to connect again. No permission changes.',
      confirmLabel: 'End sessions',
      danger: true,
    });
    if (isSure) await changes.endSessions();
  }

  async function reset(): Promise<void> {
    const isSure = await confirm({
      title: 'Reset all connection settings?',
      body: 'Every connection and permission is forgotten, and AI access is off until you turn it on. Then connect each app anew.',
      confirmLabel: 'Reset',
      danger: true,
    });
    if (isSure) thenFocusNotice(changes.reset());
  }

  function repair({ repair: way, connectionId }: DoctorFinding): void {
    if (way === 'retry-bridge') changes.retryBridge();
    if (way === 'enable-connector') thenFocusNotice(changes.switchAccess(true));
    if (way === 'reset-state') reset();
    if (way === 'reconnect' && connectionId !== null) onReconnect(connectionId);
  }

  return (
    <>
      <div role="status" className={styles['report']}>
        {report && (
          <>
            <DoctorFindings findings={report.findings} onRepair={repair} />
            <p>Checked {momentText(report.checkedAtIso)}.</p>
          </>
        )}
      </div>
      <div className={styles['actions']}>
        <Button small working="Checking…" isWorking={isChecking} onClick={changes.check}>
          Check connections
        </Button>
        <Button small kind="quiet" onClick={endSessions}>
          End running sessions…
        </Button>
      </div>
      {dialogs}
    </>
  );
}
