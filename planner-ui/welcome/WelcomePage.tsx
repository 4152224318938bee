/*
 * Draws the first page of the program and opens plan files on it. A file comes from the desktop's
 * dialog, from a request that the desktop passes on, or from a drop on the window. Each way ends
 * in show, which loads the reading code when it is first needed, reads the file and stores the
 * outcome with the file's name for the report. If several files are being read, only the one
 * opened last is shown.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import type { DesktopApi, OpenedFile } from '#window-bridge/desktopApi.ts';
import { Button } from '../kit/Button.tsx';
import { Card } from '../kit/Card.tsx';
import { subscribeToOpenFiles } from '../shell/subscribeToOpenFiles.ts';
import { OpenedFileReport } from './OpenedFileReport.tsx';
import type { OpenedPlanFile } from './openedPlanFile.ts';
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

/** Most of the program is there to read plans. The window shows before that is loaded. */
type Reader = typeof import('./openedPlanFile.ts');

export function WelcomePage({ appVersion, desktop }: WelcomePageProps) {
  const [opened, setOpened] = useState<{ name: string | null; found: OpenedPlanFile } | null>(null);
  /** A large file that takes long to read must not replace one that was opened since. */
  const lastReading = useRef(0);

  // Has no dependencies and so stays the same function over all draws. That keeps open the same
  // too, and the effect below does not subscribe anew at each draw.
  const show = useCallback(
    async (
      name: string | null,
      read: (reader: Reader) => OpenedPlanFile | Promise<OpenedPlanFile>,
    ) => {
      lastReading.current += 1;
      // Taken before the first await, so the order of opening counts and not the order of
      // finishing. If a slow file is number 1 and a quick one number 2, the counter stands at 2
      // when the slow one is done, and its outcome is dropped.
      const reading = lastReading.current;
      const found = await read(await import('./openedPlanFile.ts'));
      if (reading === lastReading.current) setOpened({ name, found });
    },
    [],
  );
  const open = useCallback(
    ({ name, content }: OpenedFile) => show(name, ({ readPlanFile }) => readPlanFile(content)),
    [show],
  );

  // What subscribeToOpenFiles returns serves as the effect's cleanup.
  useEffect(() => (desktop ? subscribeToOpenFiles(desktop, open) : undefined), [desktop, open]);

  async function choose(from: NonNullable<typeof desktop>) {
    const answer = await from.openPlanFile();
    // A canceled dialog never reaches show, so the last report stays and a file still being read
    // is not overtaken.
    if (answer.ok) open(answer.file);
    else if (answer.reason !== 'canceled') {
      show(null, ({ unreachedFile }) => unreachedFile(answer.reason));
    }
  }

  const isFileHovering = useDroppedFile((file) =>
    show(file.name, ({ readDroppedFile }) => readDroppedFile(file)),
  );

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
