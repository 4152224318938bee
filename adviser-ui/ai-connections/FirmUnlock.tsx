import { type ReactNode, useState } from 'react';
import { KestrixModal } from '#planner-ui/dialogs/adviserDialogs.tsx';
import { DialogActions } from '#planner-ui/dialogs/Modal.tsx';
import { useDialogs } from '#planner-ui/dialogs/plannerDialogs.tsx';
import { dateLabel } from '#planner-ui/explain/times.ts';
import { CheckboxField } from '#planner-ui/form/CheckboxField.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import { TakesFocus } from '#planner-ui/kit/TakesFocus.tsx';
import type { FirmUnlockState } from '#window-bridge/aiConnectionsApi.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { AdviserPanel } from '../settings/AdviserPanel.tsx';
import { useAdviserState } from '../shell/useActingAdviser.ts';
import { AppRow } from './AppRow.tsx';
import { firmUnlockError } from './connectionTexts.ts';
import styles from './FirmUnlock.module.css';

interface FirmUnlockProps {
  readonly desktop: Pick<DesktopApi, 'mcp' | 'adviser'>;
  readonly onChanged: (state: FirmUnlockState, sentence: string) => void;
}

/**
 * Warns that the firm has not unlocked its client households for AI apps, and lets the user unlock
 * them.
 */
export function FirmLocked(props: FirmUnlockProps) {
  const [isAsked, setAsked] = useState(false);
  return (
    <>
      <Notice
        kind="warn"
        action={
          <Button small onClick={() => setAsked(true)}>
            Unlock…
          </Button>
        }
      >
        <strong>Your firm has not unlocked its client households for AI apps.</strong> Until then
        they can calculate and read the plan you have open.
      </Notice>
      {isAsked && <UnlockDialog {...props} onClose={() => setAsked(false)} />}
    </>
  );
}

interface UnlockDialogProps extends FirmUnlockProps {
  readonly onClose: () => void;
}

/**
 * Unlocks the client households for AI apps. The audit ledger records who agreed for the firm, so
 * the dialog first asks who is working, unless that is known.
 */
function UnlockDialog({ desktop, onChanged, onClose }: UnlockDialogProps) {
  const { mcp, adviser } = desktop;
  const state = useAdviserState(adviser);
  const acting = state?.ok ? state.value.acting : null;
  /** Whether the user has just said in this dialog who is working. */
  const [isAnswered, setAnswered] = useState(false);
  const [isAttested, setAttested] = useState(false);
  const [isUnlocking, setUnlocking] = useState(false);
  const [refusal, setRefusal] = useState<string | null>(null);

  async function unlock(): Promise<void> {
    setUnlocking(true);
    const changed = await mcp.performUnlock({ attested: isAttested }).catch(() => null);
    setUnlocking(false);
    if (changed?.ok) onChanged(changed.state, UNLOCKED);
    else setRefusal(changed ? firmUnlockError(changed.error) : UNLOCK_FAILED);
  }

  return (
    <KestrixModal label="Unlock client households" onClose={onClose}>
      <h2>Unlock client households for AI apps</h2>
      {acting && (
        <TakesFocus isWanted={isAnswered}>
          <div className={styles['attestation']}>
            <p>
              This is done once for the whole firm. Each app still needs your permission, and what
              it reads of the library is recorded in the firm’s audit ledger.
            </p>
            <CheckboxField
              label="My firm agrees that AI apps may read client households"
              value={isAttested}
              onCommit={setAttested}
            />
            <p>The ledger will name {acting.displayName}.</p>
          </div>
        </TakesFocus>
      )}
      {state && !acting && (
        <div className={styles['adviser']}>
          <AdviserPanel adviser={adviser} onActing={() => setAnswered(true)} />
        </div>
      )}
      <div role="alert">{refusal && <Notice kind="bad">{refusal}</Notice>}</div>
      <DialogActions>
        <Button onClick={onClose}>Cancel</Button>
        <Button
          kind="main"
          working="Unlocking…"
          isWorking={isUnlocking}
          disabled={!isAttested}
          onClick={unlock}
        >
          Unlock
        </Button>
      </DialogActions>
    </KestrixModal>
  );
}

const UNLOCKED =
  'Library access unlocked for your firm. You can now grant a connection access to your client households; revoke this any time.';
const UNLOCK_FAILED = 'Could not unlock library access — try again.';

interface FirmAccessProps extends FirmUnlockProps {
  readonly unlock: FirmUnlockState;
  readonly tell: (notice: ReactNode) => void;
}

/**
 * Shows who unlocked the client households for AI apps and when, and lets the user revoke the
 * unlock.
 */
export function FirmAccess({ desktop, unlock, onChanged, tell }: FirmAccessProps) {
  const { confirm, dialogs } = useDialogs();

  async function revoke(): Promise<void> {
    const isSure = await confirm({
      title: 'Revoke your firm’s unlock?',
      body: 'Every app loses its access to client households, until your firm unlocks them again.',
      confirmLabel: 'Revoke',
      danger: true,
    });
    if (!isSure) return;
    const changed = await desktop.mcp.revokeUnlock().catch(() => null);
    if (changed?.ok) onChanged(changed.state, REVOKED);
    else tell(changed ? firmUnlockError(changed.error) : REVOKE_FAILED);
  }

  const { unlockedAtIso, unlockedByAccount } = unlock;
  return (
    <AppRow
      name="Library access of your firm"
      verbs={
        <Button small kind="quiet" onClick={revoke}>
          Revoke…
        </Button>
      }
      details={dialogs}
    >
      Unlocked{unlockedAtIso && ` on ${dateLabel(unlockedAtIso)}`}
      {unlockedByAccount && ` by ${unlockedByAccount}`}. What apps read of the library is recorded
      under Firm.
    </AppRow>
  );
}

const REVOKED =
  'Firm unlock revoked. Every connection’s library access was dropped, and library access is gated again until you unlock.';
const REVOKE_FAILED = 'Could not revoke the firm unlock — try again.';
