import { useEffect, useRef, useState } from 'react';
import type { DesktopApi, OpenedFile } from '#window-bridge/desktopApi.ts';
import { Button } from '../kit/Button.tsx';
import { Card } from '../kit/Card.tsx';
import { Notice } from '../kit/Notice.tsx';
import { subscribeToOpenFiles } from '../shell/subscribeToOpenFiles.ts';
import { OpenedPlanReport } from './OpenedPlanReport.tsx';
import { type OpenedPlanFile, readChosenFile, readPlanFile } from './openedPlanFile.ts';
import styles from './WelcomePage.module.css';

interface WelcomePageProps {
  readonly appVersion: string;
  readonly desktop: DesktopApi | null;
}

export function WelcomePage({ appVersion, desktop }: WelcomePageProps) {
  const [opened, setOpened] = useState<{ name: string; found: OpenedPlanFile } | null>(null);
  const fileInput = useRef<HTMLInputElement>(null);
  /** A large file that takes long to read must not replace one that was opened since. */
  const lastFile = useRef<File | OpenedFile>(null);

  useEffect(() => {
    if (!desktop) return undefined;
    return subscribeToOpenFiles(desktop, (file) => {
      lastFile.current = file;
      setOpened({ name: file.name, found: readPlanFile(file.content) });
    });
  }, [desktop]);

  async function open(file: File | undefined) {
    if (!file) return;
    lastFile.current = file;
    const found = await readChosenFile(file);
    if (lastFile.current === file) setOpened({ name: file.name, found });
  }

  return (
    <main
      className={styles['page']}
      onDragOver={(event) => event.preventDefault()}
      onDrop={(event) => {
        event.preventDefault();
        open(event.dataTransfer.files[0]);
      }}
    >
      <h1>Corvanta Kestrix</h1>
      <p className={styles['version']}>Version {appVersion}</p>
      <Card
        title="Open a plan"
        action={
          <Button kind="main" onClick={() => fileInput.current?.click()}>
            Choose a plan file
          </Button>
        }
      >
        <input
          ref={fileInput}
          type="file"
          accept=".json"
          hidden
          aria-label="Plan file"
          onChange={(event) => {
            open(event.target.files?.[0]);
            // So that the same file can be chosen again once it is mended.
            event.target.value = '';
          }}
        />
        <p>
          Choose a file that holds one plan, or a backup of several. You can also drop the file
          here. It stays on this computer.
        </p>
        <div role="status" className={styles['report']}>
          {opened && <OpenedFileReport {...opened} />}
        </div>
      </Card>
    </main>
  );
}

function OpenedFileReport({ name, found }: { name: string; found: OpenedPlanFile }) {
  if (!found.ok) {
    return (
      <Notice kind="bad">
        <p>
          “{name}” could not be opened. {found.sentence}
        </p>
        <IssueList issues={found.issues} />
      </Notice>
    );
  }
  const { plans, issues } = found;
  return (
    <>
      <Notice kind="good">
        “{name}” holds {plans.length === 1 ? 'one plan' : `${plans.length} plans`}.
      </Notice>
      {issues.length > 0 && (
        <Notice kind="warn">
          <p>Some plans in it could not be read and are left out.</p>
          <IssueList issues={issues} />
        </Notice>
      )}
      {plans.map((opened, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a backup may hold a plan twice
        <OpenedPlanReport key={index} {...opened} />
      ))}
    </>
  );
}

function IssueList({ issues }: { issues: readonly string[] }) {
  if (issues.length === 0) return null;
  return (
    <>
      <p>These details help whoever looks into it:</p>
      <ul>
        {issues.map((issue) => (
          <li key={issue}>{issue}</li>
        ))}
      </ul>
    </>
  );
}
