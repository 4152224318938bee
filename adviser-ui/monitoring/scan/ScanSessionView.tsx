import { useEffect, useEffectEvent, useState } from 'react';
import { Link, useNavigate } from 'react-router';
import type { RefusalReason } from '#archive-parser/records/answers.ts';
import type { ScanSession } from '#archive-parser/records/monitoring/scanRecords.ts';
import { useDialogs } from '#planner-ui/dialogs/plannerDialogs.tsx';
import { countOf } from '#planner-ui/explain/countOf.ts';
import { formatUpdated } from '#planner-ui/explain/times.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { EmptyState } from '#planner-ui/kit/EmptyState.tsx';
import { NoticeBar } from '#planner-ui/kit/NoticeBar.tsx';
import { FootLine, PaneFoot } from '#planner-ui/kit/PaneFoot.tsx';
import { Pane, Workbench } from '#planner-ui/kit/Workbench.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import {
  cancelFleetScan,
  type FleetScanRun,
  markFleetScanSeen,
  startFleetScan,
  useFleetScanRun,
} from './fleetScanRun.ts';
import { scanErrorNotice } from './fleetScanTexts.ts';
import { listScanClients } from './listScanClients.ts';
import styles from './Scan.module.css';
import { ScannedHouseholds } from './ScannedHouseholds.tsx';
import { ScanProgress } from './ScanProgress.tsx';
import { useNewScan } from './useNewScan.ts';

interface ScanSessionViewProps {
  readonly sessionId: string;
  readonly desktop: DesktopApi;
}

/** Shows how far a scan is, and the result for each household. */
export function ScanSessionView({ sessionId, desktop }: ScanSessionViewProps) {
  const { scans } = desktop;
  const navigate = useNavigate();
  const { confirm, dialogs } = useDialogs();
  const lastRun = useFleetScanRun();
  const run = lastRun?.session.id === sessionId ? lastRun : null;
  const [stored, setStored] = useState<ScanSession | null>(null);
  const [refusal, setRefusal] = useState<RefusalReason | null>(null);
  const [names, setNames] = useState<ReadonlyMap<string, string>>(new Map());
  const [notice, setNotice] = useState<string | null>(null);

  const read = useEffectEvent(async () => {
    const [loaded, roster] = await Promise.all([scans.load(sessionId), listScanClients()]);
    if (roster.ok) setNames(new Map(roster.value.map(({ id, name }) => [id, name])));
    else setNotice(scanErrorNotice(roster.reason, 'list client households'));
    if (loaded.ok) return setStored(loaded.value);
    setRefusal(loaded.reason);
    setNotice(scanErrorNotice(loaded.reason, 'load the scan session'));
  });
  useEffect(() => {
    read();
  }, []);

  const session = newerOf(stored, run);
  const isRunning = run?.isRunning ?? false;
  const nameOf = (clientId: string) => names.get(clientId) || clientId;

  const cancel = async () => {
    const isSure = await confirm({
      title: 'Cancel this scan?',
      body: 'It ends for good. What was screened stays, and the rest waits for a new scan.',
      confirmLabel: 'Cancel scan',
      cancelLabel: 'Go on',
      danger: true,
    });
    if (isSure) cancelFleetScan();
  };
  const again = useNewScan(desktop, setNotice);
  const remove = async () => {
    const isSure = await confirm({
      title: 'Delete this scan?',
      body: 'Its results go with it, and so do its findings that are resolved or dismissed.',
      confirmLabel: 'Delete scan',
      danger: true,
    });
    if (!isSure) return;
    const deleted = await scans.delete(sessionId);
    if (deleted.ok) navigate('/scan');
    else setNotice(scanErrorNotice(deleted.reason, 'delete the scan session'));
  };

  const toGo = session?.status === 'running' ? session.selection.length - session.entryCount : 0;
  return (
    <Workbench left="rows">
      <Pane
        label="Households"
        head={
          <div className={styles['title']}>
            <Link to="/scan">Scans</Link>
            <h1>{session ? formatUpdated(session.createdAtIso) : 'Scan'}</h1>
          </div>
        }
        foot={session && countOf(session.selection.length, 'household')}
      >
        {session ? (
          <ScannedHouseholds session={session} nameOf={nameOf} />
        ) : (
          refusal && <EmptyState>{scanErrorNotice(refusal, 'load the scan session')}</EmptyState>
        )}
      </Pane>
      {(session || refusal) && (
        <Pane
          label="Scan"
          isCard
          foot={
            <PaneFoot>
              <NoticeBar
                notice={notice ?? run?.notice ?? null}
                onDismiss={() => {
                  setNotice(null);
                  if (run) markFleetScanSeen();
                }}
              />
              <FootLine says={toGo > 0 && `${toGo} to go`}>
                {isRunning ? (
                  <Button onClick={cancel}>Cancel scan…</Button>
                ) : (
                  <>
                    {refusal !== 'not_found' && <Button onClick={remove}>Delete…</Button>}
                    {session?.status === 'running' && (
                      <Button
                        kind="main"
                        disabled={lastRun?.isRunning}
                        onClick={() => startFleetScan(session, desktop)}
                      >
                        Resume
                      </Button>
                    )}
                    {session && session.status !== 'running' && (
                      <Button
                        kind="main"
                        isWorking={again.isStarting}
                        disabled={lastRun?.isRunning || session.selection.length === 0}
                        onClick={() => again.start(session.selection)}
                      >
                        Scan these again
                      </Button>
                    )}
                  </>
                )}
              </FootLine>
            </PaneFoot>
          }
        >
          {session && <ScanProgress session={session} run={run} nameOf={nameOf} />}
        </Pane>
      )}
      {dialogs}
    </Workbench>
  );
}

/**
 * Returns the later state of a scan: the library may have been read before the last change of the
 * run, or after it.
 */
function newerOf(stored: ScanSession | null, run: FleetScanRun | null): ScanSession | null {
  if (!run || !stored) return run?.session ?? stored;
  return stored.updatedAtIso > run.session.updatedAtIso ? stored : run.session;
}
