import { answerTask } from './ownThread.ts';
import {
  type BackupVerdicts,
  pruneRollingBackups,
  type RetentionOutcome,
} from './rollingRetention.ts';

export interface RetentionTask {
  readonly folder: string;
  readonly keep: number;
  readonly newName: string;
  readonly verdicts: BackupVerdicts;
}

/** Includes the verdicts, because the thread adds to its own copy of them. */
export type RetentionAnswer = RetentionOutcome & Pick<RetentionTask, 'verdicts'>;

answerTask(
  ({ folder, keep, newName, verdicts }: RetentionTask): RetentionAnswer => ({
    ...pruneRollingBackups(folder, keep, newName, verdicts),
    verdicts,
  }),
);
