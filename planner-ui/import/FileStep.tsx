import { Card } from '../kit/Card.tsx';
import { FileButton } from '../kit/FileButton.tsx';
import {
  IMPORT_PENDING_MESSAGE,
  IMPORT_UNAVAILABLE_MESSAGE,
  useImportAvailability,
} from '../plans/PlanStoreProvider.tsx';
import styles from './ImportPage.module.css';
import type { FileSourceId } from './importDraft.ts';
import { StepMessage } from './StepMessage.tsx';

const FILES: Readonly<Record<FileSourceId, { title: string; hint: string; accept: string }>> = {
  broker: {
    title: 'A file from your broker',
    hint: 'On your broker’s web site, open the positions or holdings of all your accounts and download them as a CSV file.',
    accept: '.csv,text/csv',
  },
  projectionlab: {
    title: 'Your ProjectionLab data',
    hint: 'In ProjectionLab, export your data as a JSON file.',
    accept: '.json,application/json',
  },
  generic: {
    title: 'Your spreadsheet',
    hint: 'Save the sheet as a CSV file, with one row for each account and a row of headings above them.',
    accept: '.csv,text/csv',
  },
};

interface FileChoice {
  readonly sourceId: FileSourceId;
  readonly onFile: (file: File) => void;
}

interface FileStepProps extends FileChoice {
  readonly message: string | null;
}

/** Asks for the file that a plan is made of. */
export function FileStep({ sourceId, onFile, message }: FileStepProps) {
  const { enabled, resolved } = useImportAvailability();
  const { title, hint, accept } = FILES[sourceId];
  return (
    <Card title={title} hint={`${hint} It is read on this device only.`}>
      <div className={styles['steps']}>
        <StepMessage message={message} />
        {enabled ? (
          <div>
            <FileButton kind="main" accept={accept} onFile={onFile}>
              Choose a file…
            </FileButton>
          </div>
        ) : (
          <p>{resolved ? IMPORT_UNAVAILABLE_MESSAGE : IMPORT_PENDING_MESSAGE}</p>
        )}
      </div>
    </Card>
  );
}

/** Lets people choose another file if they notice that the first one was wrong. */
export function AnotherFile({ sourceId, onFile }: FileChoice) {
  return (
    <FileButton kind="link" accept={FILES[sourceId].accept} onFile={onFile}>
      Choose another file
    </FileButton>
  );
}
