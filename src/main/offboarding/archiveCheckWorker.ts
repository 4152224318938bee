import { verifyArchiveFromSource } from '#archive-parser/archive/archiveVerification.ts';
import { fileSeekable } from '#archive-parser/archive/seekableSource.ts';
import { answerTask } from '../export/ownThread.ts';

export interface ArchiveCheck {
  /** The descriptor of the open archive. All threads share it, so this thread must not close it. */
  readonly file: number;
}

answerTask(({ file }: ArchiveCheck) => verifyArchiveFromSource(fileSeekable(file)).manifestSha256);
