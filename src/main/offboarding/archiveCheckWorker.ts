import { verifyArchiveFromSource } from '#archive-parser/archive/archiveVerification.ts';
import { fileSeekable } from '#archive-parser/archive/seekableSource.ts';
import { answerTask } from '../export/ownThread.ts';

export interface ArchiveCheck {
  /** Open, and stays so: all threads share it. */
  readonly file: number;
}

answerTask(({ file }: ArchiveCheck) => verifyArchiveFromSource(fileSeekable(file)).manifestSha256);
