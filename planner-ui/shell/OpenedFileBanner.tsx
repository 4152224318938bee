import { useEffect, useState } from 'react';
import type { DesktopApi, OpenedFile } from '#window-bridge/desktopApi.ts';
import { Button } from '../kit/Button.tsx';
import { Notice } from '../kit/Notice.tsx';
import { subscribeToOpenFiles } from './subscribeToOpenFiles.ts';

interface OpenedFileBannerProps {
  readonly desktop: Pick<DesktopApi, 'getPendingOpenPlanFile' | 'onOpenPlanFileRequest'>;
  readonly onImport: (file: OpenedFile) => void;
}

/** Asks what to do with the plan file that the program was opened with. */
export function OpenedFileBanner({ desktop, onImport }: OpenedFileBannerProps) {
  const [file, setFile] = useState<OpenedFile | null>(null);
  useEffect(() => subscribeToOpenFiles(desktop, setFile), [desktop]);
  if (file === null) return null;
  return (
    <Notice
      kind="info"
      action={
        <>
          <Button
            small
            kind="main"
            onClick={() => {
              setFile(null);
              onImport(file);
            }}
          >
            Import
          </Button>
          <Button small onClick={() => setFile(null)}>
            Not now
          </Button>
        </>
      }
    >
      Import plans from {file.name} into your library?
    </Notice>
  );
}
