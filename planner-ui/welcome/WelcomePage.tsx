import { useCallback, useEffect, useRef, useState } from 'react';
import type { DesktopApi, OpenedFile } from '#window-bridge/desktopApi.ts';
import { Button } from '../kit/Button.tsx';
import { Card } from '../kit/Card.tsx';
import { subscribeToOpenFiles } from '../shell/subscribeToOpenFiles.ts';
import { OpenedFileReport } from './OpenedFileReport.tsx';
import {
  type OpenedPlanFile,
  readDroppedFile,
  readPlanFile,
  unreachedFile,
} from './openedPlanFile.ts';
import { useDroppedFile } from './useDroppedFile.ts';
import styles from './WelcomePage.module.css';

interface WelcomePageProps {
  readonly appVersion: string;
  /** Null in a plain browser, which has no dialog for plan files: there they can only be dropped. */
  readonly desktop: Pick<
    DesktopApi,
    'openPlanFile' | 'getPendingOpenPlanFile' | 'onOpenPlanFileRequest'
  > | null;
}

export function WelcomePage({ appVersion, desktop }: WelcomePageProps) {
  const [opened, setOpened] = useState<{ name: string | null; found: OpenedPlanFile } | null>(null);
  /** A large file that takes long to read must not replace one that was opened since. */
  const lastFile = useRef<File | OpenedFile>(null);

  const open = useCallback((file: OpenedFile) => {
    lastFile.current = file;
    setOpened({ name: file.name, found: readPlanFile(file.content) });
  }, []);

  useEffect(() => (desktop ? subscribeToOpenFiles(desktop, open) : undefined), [desktop, open]);

  async function choose(from: NonNullable<typeof desktop>) {
    const answer = await from.openPlanFile();
    if (answer.ok) open(answer.file);
    else if (answer.reason !== 'canceled') {
      lastFile.current = null;
      setOpened({ name: null, found: unreachedFile(answer.reason) });
    }
  }

  const isFileHovering = useDroppedFile(async (file) => {
    lastFile.current = file;
    const found = await readDroppedFile(file);
    if (lastFile.current === file) setOpened({ name: file.name, found });
  });

  return (
    <main className={styles['page']}>
      <h1>Corvanta Kestrix</h1>
      <p className={styles['version']}>Version {appVersion}</p>
      <Card
        title="Open a plan"
        action={
          desktop && (
            <Button kind="main" onClick={() => choose(desktop)}>
              Choose a plan file
            </Button>
          )
        }
      >
        <p>
          Choose a file that holds one plan, or a backup of several. You can also drop the file
          anywhere on this window. It stays on this computer.
        </p>
        <div role="status" className={styles['report']}>
          {opened && <OpenedFileReport {...opened} />}
        </div>
      </Card>
      {isFileHovering && (
        <div className={styles['dropSign']}>
          <p>Drop the file to open it</p>
        </div>
      )}
    </main>
  );
}
