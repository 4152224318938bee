import { useId, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useDialogs } from '#planner-ui/dialogs/plannerDialogs.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Card } from '#planner-ui/kit/Card.tsx';
import { Fold } from '#planner-ui/kit/Fold.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import { NoticeBar } from '#planner-ui/kit/NoticeBar.tsx';
import { Switch } from '#planner-ui/kit/Switch.tsx';
import type { LibraryKind } from '#window-bridge/adviserApi.ts';
import type {
  AiClient,
  ConfigWritten,
  ConnectionsView,
  FirmUnlockState,
} from '#window-bridge/aiConnectionsApi.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { useAdviserState } from '../shell/useActingAdviser.ts';
import { AppRow } from './AppRow.tsx';
import { BridgeStatus } from './BridgeStatus.tsx';
import { ConnectFlow } from './ConnectFlow.tsx';
import { ConnectionCheck } from './ConnectionCheck.tsx';
import { ConnectionRow } from './ConnectionRow.tsx';
import styles from './ConnectYourAiPanel.module.css';
import { type AiConnection, STATE_CORRUPT } from './connectionTexts.ts';
import { type ConnectTarget, connectedText } from './connectTexts.ts';
import { FirmAccess, FirmLocked } from './FirmUnlock.tsx';
import { FoundApps } from './FoundApps.tsx';
import { ManualConnection } from './ManualConnection.tsx';
import { GroupedSessionRows } from './SessionRows.tsx';
import { type AiConnections, useAiConnections } from './useAiConnections.ts';
import { useConnectionChanges } from './useConnectionChanges.ts';

interface ConnectYourAiPanelProps {
  readonly desktop: Pick<DesktopApi, 'mcp' | 'adviser' | 'armSensitiveClipboardClear'>;
}

/** Shows which AI apps are connected, with their state and permissions, and connects others. */
export function ConnectYourAiPanel({ desktop }: ConnectYourAiPanelProps) {
  const connections = useAiConnections(desktop.mcp);
  const adviser = useAdviserState(desktop.adviser);
  const { view, apps, isUnreadable, refreshSurroundings } = connections;
  if (isUnreadable && !apps) {
    return (
      <Card title={TITLE}>
        <Notice
          kind="bad"
          action={
            <Button small onClick={refreshSurroundings}>
              Try again
            </Button>
          }
        >
          Settings could not be read on this machine.
        </Notice>
      </Card>
    );
  }
  if (!adviser || !view || !apps) return null;
  const libraryKind = adviser.ok ? adviser.value.libraryKind : 'personal';
  return (
    <Connections
      desktop={desktop}
      connections={connections}
      view={view}
      apps={apps}
      libraryKind={libraryKind}
    />
  );
}

const TITLE = 'Connect your AI';

interface ConnectionsProps extends ConnectYourAiPanelProps {
  readonly connections: AiConnections;
  readonly view: ConnectionsView;
  readonly apps: readonly AiClient[];
  readonly libraryKind: LibraryKind;
}

function Connections({ desktop, connections, view, apps, libraryKind }: ConnectionsProps) {
  const { unlock, bridge, refreshConnections, refreshSurroundings } = connections;
  const changes = useConnectionChanges(desktop.mcp, connections);
  const { tell } = changes;
  const { confirm, dialogs } = useDialogs();
  const [target, setTarget] = useState<ConnectTarget | null>(null);
  const [editedId, setEditedId] = useState<string | null>(null);
  /** The id of the connection that `ConnectFlow` made or repaired last. Null before the first. */
  const [newId, setNewId] = useState<string | null>(null);
  const news = useRef<HTMLDivElement>(null);
  const byHand = useRef<HTMLDivElement>(null);
  const offId = useId();

  const isDamaged = view.stateStatus === 'corrupt';
  const isOn = view.enabled && !isDamaged;
  const isConnected = view.connections.length > 0;
  const otherSessions = [...view.legacySessions, ...view.orphanSessions];
  const isFirm = libraryKind === 'firm';
  const found = apps.filter(
    ({ detected, displayName }) =>
      detected && !view.connections.some(({ label }) => label === displayName),
  );

  const isBridgeReported = changes.report?.findings.some(({ repair }) => repair === 'retry-bridge');

  /**
   * Waits for `change`, then focuses the notice, because the change may have removed the button
   * that had the focus.
   */
  async function thenFocusNotice(change: Promise<void>): Promise<void> {
    await change;
    news.current?.focus();
  }

  function setUpByHand(): void {
    // An open dialog closes first, because closing returns the focus to the button that opened it.
    flushSync(() => setTarget(null));
    const fold = byHand.current?.querySelector('details');
    if (!fold) return;
    fold.open = true;
    fold.querySelector('summary')?.focus();
    fold.scrollIntoView({ block: 'nearest' });
  }

  async function showWritten(shown: ConnectTarget, written: WrittenSettings): Promise<void> {
    setTarget(null);
    tell(connectedText(shown, written));
    await Promise.all([refreshConnections('full'), refreshSurroundings()]);
    setNewId(written.connectionId);
    // Checks again, because the report may still list findings about this app that are now out of
    // date.
    if (changes.report) await changes.check();
  }

  function rotate({ id, label: title, rotation }: AiConnection): void {
    if (rotation === 'config') {
      setTarget({ kind: 'repair', id, title });
    } else {
      setUpByHand();
      changes.generate();
    }
  }

  async function disconnect(connection: AiConnection): Promise<void> {
    const isSure = await confirm({
      title: `Disconnect ${connection.label}?`,
      body: 'It can no longer ask Corvanta anything. Other apps stay connected.',
      confirmLabel: 'Disconnect',
      danger: true,
    });
    if (isSure) await thenFocusNotice(changes.disconnect(connection));
  }

  function reconnect(id: string): void {
    const title = view.connections.find((one) => one.id === id)?.label ?? 'this connection';
    setTarget({ kind: 'repair', id, title });
  }

  function showUnlock(state: FirmUnlockState, sentence: string): void {
    connections.setUnlock(state);
    tell(sentence);
    thenFocusNotice(refreshConnections('full'));
  }

  return (
    <Card
      title={TITLE}
      action={
        <Switch
          small
          label="AI access"
          aria-describedby={isOn ? undefined : offId}
          checked={isOn}
          onChange={changes.switchAccess}
        />
      }
    >
      <div className={styles['panel']}>
        {isFirm && unlock?.unlocked === false && (
          <FirmLocked desktop={desktop} onChanged={showUnlock} />
        )}
        {isConnected && bridge && !isBridgeReported && (
          <BridgeStatus bridge={bridge} onRetry={changes.retryBridge} />
        )}
        <div ref={news} tabIndex={-1} className={styles['news']}>
          <NoticeBar notice={changes.notice} onDismiss={() => tell(null)} />
        </div>
        {!isOn && <p id={offId}>{isDamaged ? STATE_CORRUPT : 'No AI app can connect now.'}</p>}
        {isOn && !isConnected && (
          <p>
            Ask an AI app on this computer “What happens if I retire at 62?”, and it calculates with
            your plan. It sees a plan only when you allow it.
          </p>
        )}
        {!isConnected && found.length === 0 && (
          <p>No AI app was found on this computer. You can still set one up by hand.</p>
        )}
        <div className={styles['rows']} data-on={isOn}>
          {view.connections.map((connection) => (
            <ConnectionRow
              key={connection.id}
              connection={connection}
              isAccessOn={isOn}
              libraryKind={libraryKind}
              isLibraryLocked={isFirm && !unlock?.unlocked}
              isNew={connection.id === newId}
              isEdited={connection.id === editedId}
              onEdit={(isEdited) => setEditedId(isEdited ? connection.id : null)}
              onAllow={(key, isAllowed) => changes.allow(connection.id, key, isAllowed)}
              onDisconnect={() => disconnect(connection)}
              onRotate={() => rotate(connection)}
            />
          ))}
          <FoundApps
            apps={found}
            isAccessOn={isOn}
            onConnect={({ id, displayName: title, restartHint }) =>
              setTarget({ kind: 'connect', id, title, restartHint })
            }
            onSetUpByHand={setUpByHand}
          />
          {otherSessions.length > 0 && (
            <AppRow name="Other apps" details={<GroupedSessionRows sessions={otherSessions} />} />
          )}
        </div>
        {(isConnected || otherSessions.length > 0 || isDamaged) && (
          <ConnectionCheck
            changes={changes}
            onReconnect={reconnect}
            thenFocusNotice={thenFocusNotice}
          />
        )}
        {isFirm && unlock?.unlocked && (
          <FirmAccess desktop={desktop} unlock={unlock} onChanged={showUnlock} tell={tell} />
        )}
        {!isConnected && <p className={styles['small']}>{WHERE_IT_GOES}</p>}
        <div ref={byHand}>
          <Fold title="Set up another app by hand">
            {isConnected && <p className={styles['small']}>{WHERE_IT_GOES}</p>}
            <ManualConnection
              desktop={desktop}
              setup={connections.manual}
              isGenerating={changes.isGenerating}
              onGenerate={changes.generate}
              tell={tell}
            />
          </Fold>
        </div>
      </div>
      {target && (
        <ConnectFlow
          key={`${target.kind} ${target.id}`}
          mcp={desktop.mcp}
          target={target}
          onWritten={(written) => showWritten(target, written)}
          onSetUpByHand={setUpByHand}
          onClose={() => setTarget(null)}
        />
      )}
      {dialogs}
    </Card>
  );
}

type WrittenSettings = Extract<ConfigWritten, { ok: true }>;

const WHERE_IT_GOES =
  'What an AI app reads may leave this computer: it goes to the maker of that app. An app that may run commands here can read whatever you can.';
