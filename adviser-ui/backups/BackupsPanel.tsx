import { useRef } from 'react';
import type { BackupSettings } from '#archive-parser/records/firm/backupSettingsRules.ts';
import {
  BACKUP_RETENTION_MAX,
  BACKUP_RETENTION_MIN,
} from '#archive-parser/records/recordLimits.ts';
import { CheckboxField } from '#planner-ui/form/CheckboxField.tsx';
import { SelectField } from '#planner-ui/form/SelectField.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { Card } from '#planner-ui/kit/Card.tsx';
import { FieldShell } from '#planner-ui/kit/FieldShell.tsx';
import { Fields } from '#planner-ui/kit/Fields.tsx';
import { Notice } from '#planner-ui/kit/Notice.tsx';
import { NoticeBar } from '#planner-ui/kit/NoticeBar.tsx';
import { Progress } from '#planner-ui/kit/Progress.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { clientLibrary } from '../library/clientLibrary.ts';
import styles from './BackupsPanel.module.css';
import { type BackupState, backupStates, LIBRARY_CLOSED } from './backupTexts.ts';
import { ConfigBackups } from './ConfigBackups.tsx';
import { LibraryBackups } from './LibraryBackups.tsx';
import { CompleteBackupReceiptDialog } from './ReceiptDialog.tsx';
import { RestorePreview } from './RestorePreview.tsx';
import { RestoringDialog } from './RestoringDialog.tsx';
import { type Backups, useBackups } from './useBackups.ts';

interface BackupsPanelProps {
  readonly desktop: Pick<DesktopApi, 'openPlanFile' | 'savePlanFile'>;
  /** Called after a successful restore, because the page may still show the old library. */
  readonly onRestored: () => void;
}

/**
 * Shows the state of the backups, and lets the user make, check and restore them. While the library
 * is closed, backups can only be checked.
 */
export function BackupsPanel({ desktop, onRestored }: BackupsPanelProps) {
  const backups = useBackups(onRestored);
  /** Receives the focus when the preview closes, because the buttons of the preview disappear. */
  const previewButton = useRef<HTMLButtonElement>(null);
  const { read, work, preview, receipt } = backups;
  if (!read) return null;
  const { settings, status } = read;
  const isWorking = work !== null;
  return (
    <Card
      title="Backups"
      action={
        settings && (
          <Button kind="main" isWorking={isWorking} onClick={backups.backUpNow}>
            Back up now
          </Button>
        )
      }
    >
      <div className={styles['panel']}>
        {statesOf(read).map(({ kind, sentence }) =>
          kind === 'plain' ? (
            <p key={sentence}>{sentence}</p>
          ) : (
            <Notice key={sentence} kind={kind}>
              {sentence}
            </Notice>
          ),
        )}
        <p>Backups are not encrypted. Whoever has the file can read every client.</p>
        {!settings && status && (
          <p>
            Automatic backups are in <code>{status.folder}</code>, unless you chose another folder.
            Their names end in “.zqcomplete”.
          </p>
        )}
        <NoticeBar
          className={styles['notice'] ?? ''}
          notice={backups.notice}
          onDismiss={() => backups.setNotice(null)}
        />
        <div className={styles['actions']}>
          <Button isWorking={isWorking} onClick={backups.verify}>
            Check a backup
          </Button>
          {settings && (
            <Button ref={previewButton} isWorking={isWorking} onClick={backups.previewRestore}>
              Preview and restore
            </Button>
          )}
        </div>
        {work === 'export' && <Progress>Writing and checking the backup…</Progress>}
        {work === 'verification' && <Progress>Reading the backup…</Progress>}
        {work === 'preview' && (
          <Progress onStop={() => clientLibrary().cancelCompleteRestore()}>
            Comparing it with your library…
          </Progress>
        )}
        {preview && (
          <RestorePreview
            key={preview.previewToken}
            preview={preview}
            isWorking={isWorking}
            onRestore={(replaced) => {
              previewButton.current?.focus();
              backups.restore(replaced);
            }}
            onCancel={() => {
              previewButton.current?.focus();
              backups.dropPreview();
            }}
          />
        )}
        {settings && (
          <>
            <SettingsFields
              settings={settings}
              folder={settings.customDir ?? status?.folder ?? ''}
              backups={backups}
            />
            <LibraryBackups desktop={desktop} backups={backups} />
          </>
        )}
        <ConfigBackups tell={backups.setNotice} />
      </div>
      {work === 'restore' && <RestoringDialog />}
      {receipt && <CompleteBackupReceiptDialog shown={receipt} onClose={backups.closeReceipt} />}
    </Card>
  );
}

function statesOf({ settings, status }: NonNullable<Backups['read']>): readonly BackupState[] {
  if (!settings) return [LIBRARY_CLOSED];
  if (status) return backupStates(status, settings);
  return [{ kind: 'warn', sentence: 'How your backups stand could not be read.' }];
}

interface SettingsFieldsProps {
  readonly settings: BackupSettings;
  readonly folder: string;
  readonly backups: Backups;
}

function SettingsFields({ settings, folder, backups }: SettingsFieldsProps) {
  const { autoBackup, retentionCount } = settings;
  const counts = new Set([...RETENTION_COUNTS, retentionCount]);
  return (
    <Fields>
      <FieldShell
        wide
        label="Folder"
        action={
          <button type="button" onClick={backups.chooseFolder}>
            Change
          </button>
        }
      >
        {(control) => <input {...control} readOnly value={folder} title={folder} />}
      </FieldShell>
      <SelectField
        label="Backups to keep"
        options={[...counts]
          .toSorted((a, b) => a - b)
          .map((count) => ({ value: String(count), label: String(count) }))}
        value={String(retentionCount)}
        onCommit={(count) => backups.changeSettings({ retentionCount: Number(count) })}
      />
      <CheckboxField
        label="Back up after changes"
        value={autoBackup}
        onCommit={(isOn) => backups.changeSettings({ autoBackup: isOn })}
      />
    </Fields>
  );
}

const RETENTION_COUNTS = [BACKUP_RETENTION_MIN, 5, 10, 20, 50, BACKUP_RETENTION_MAX];
