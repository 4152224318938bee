/*
 * Answers an import task and overwrites its staging key, even if the import throws.
 */
import { answerTask } from '../export/ownThread.ts';
import { type ImportTask, importAdmitted } from './importAdmitted.ts';

answerTask((task: ImportTask) => {
  try {
    return importAdmitted(task);
  } finally {
    task.staging.key.fill(0);
  }
});
