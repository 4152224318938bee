import { useEffect, useEffectEvent, useState } from 'react';
import { DialogActions, Modal } from '#planner-ui/dialogs/Modal.tsx';
import { CheckboxField } from '#planner-ui/form/CheckboxField.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { ScrollRegion } from '#planner-ui/kit/ScrollRegion.tsx';
import { useLatestRequest } from '#planner-ui/kit/useLatestRequest.ts';
import type { ConfigPreview, ConfigWritten } from '#window-bridge/aiConnectionsApi.ts';
import { addedLines } from './addedLines.ts';
import styles from './ConnectFlow.module.css';
import { type ConnectTarget, connectRefusalText, previewText } from './connectTexts.ts';
import type { AiConnectionsApi } from './useAiConnections.ts';

type Written = Extract<ConfigWritten, { ok: true }>;
type Preview = Extract<ConfigPreview, { ok: true }>;

interface ConnectFlowProps {
  readonly mcp: AiConnectionsApi;
  readonly target: ConnectTarget;
  readonly onWritten: (written: Written) => void;
  readonly onSetUpByHand: () => void;
  readonly onClose: () => void;
}

/**
 * Shows what would be written into the app's own settings, and writes it once the person agrees.
 */
export function ConnectFlow({ mcp, target, onWritten, onSetUpByHand, onClose }: ConnectFlowProps) {
  const { kind, id, title } = target;
  const isRepair = kind === 'repair';
  const requests = useLatestRequest();
  /**
   * The planned change to the app's settings, or why it cannot be made. Null while the settings are
   * being read.
   */
  const [preview, setPreview] = useState<ConfigPreview | null>(null);
  const [isAttested, setAttested] = useState(false);
  const [isWriting, setWriting] = useState(false);

  async function show(): Promise<void> {
    const isWanted = requests.begin();
    setPreview(null);
    setAttested(false);
    const read = await (isRepair ? mcp.previewRepair(id) : mcp.previewConnect(id)).catch(() =>
      refused('preview-failed'),
    );
    if (isWanted()) setPreview(read);
  }
  const showFirst = useEffectEvent(show);
  useEffect(() => {
    showFirst();
  }, []);

  async function write({ fingerprint: expectedFingerprint }: Preview): Promise<void> {
    const isWanted = requests.begin();
    setWriting(true);
    const consent = { attested: isAttested, expectedFingerprint };
    const written = await (isRepair
      ? mcp.performRepair(id, consent)
      : mcp.performConnect(id, consent)
    ).catch(() => refused('write-failed'));
    if (!isWanted()) return;
    setWriting(false);
    if (written.ok) onWritten(written);
    else setPreview(written);
  }

  const verb = isRepair ? 'Reconnect' : 'Connect';
  return (
    <Modal title={`${verb} ${title}`} width={720} onClose={onClose}>
      {!preview && <p role="status">Reading the settings of {title}…</p>}
      {preview?.ok && (
        <>
          <p>{previewText(preview.action)}</p>
          <SettingsPreview preview={preview} />
          <CheckboxField
            label={`Write this into the settings of ${title}`}
            value={isAttested}
            onCommit={setAttested}
          />
          <DialogActions>
            <Button onClick={onClose}>Cancel</Button>
            <Button
              kind="main"
              working={`${verb}ing…`}
              isWorking={isWriting}
              disabled={!isAttested}
              onClick={() => write(preview)}
            >
              {verb}
            </Button>
          </DialogActions>
        </>
      )}
      {preview?.ok === false && (
        <>
          <p role="alert">{connectRefusalText(preview.reason, title)}</p>
          <DialogActions>
            <Button onClick={onClose}>Close</Button>
            {preview.reason !== 'state-corrupt' && (
              <Button onClick={onSetUpByHand}>Set up by hand</Button>
            )}
            {preview.reason === 'changed-underneath' && (
              <Button kind="main" onClick={show}>
                Show again
              </Button>
            )}
          </DialogActions>
        </>
      )}
    </Modal>
  );
}

const refused = (reason: string) => ({ ok: false, reason }) as const;

function SettingsPreview({ preview }: { readonly preview: Preview }) {
  const { before, added, after } = addedLines(preview);
  return (
    <figure className={styles['preview']}>
      <figcaption>{preview.targetPath}</figcaption>
      <ScrollRegion label="The settings as they will be" className={styles['settings'] ?? ''}>
        <pre>
          {before}
          <mark ref={bringIntoSight}>{added}</mark>
          {after}
        </pre>
      </ScrollRegion>
    </figure>
  );
}

/**
 * Scrolls the region around `lines` so that they are in its middle, or begin at its top if they are
 * too long for it.
 */
function bringIntoSight(lines: HTMLElement | null): void {
  const region = lines?.offsetParent;
  if (!lines || !region) return;
  const space = Math.max(0, region.clientHeight - lines.offsetHeight);
  region.scrollTop = lines.offsetTop - space / 2;
}
