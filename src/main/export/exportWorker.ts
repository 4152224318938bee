import { type ExportTask, exportLibrary } from './exportLibrary.ts';
import { answerTask } from './ownThread.ts';

answerTask((task: ExportTask) => {
  try {
    return exportLibrary(task);
  } finally {
    task.key.fill(0);
  }
});
