import type { MigrationBatch } from '#archive-parser/records/intake/migrationBatchBody.ts';
import { useDialogs } from '#planner-ui/dialogs/plannerDialogs.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import type { OpenBatch } from './useMigrationBatch.ts';

interface BatchReportsProps {
  readonly batch: MigrationBatch;
  readonly open: OpenBatch;
}

/** Buttons that save the completion record and the error report of a batch as files. */
export function BatchReports({ batch, open }: BatchReportsProps) {
  const { confirm, dialogs } = useDialogs();
  const save = async (kind: 'complete' | 'errors', title: string) => {
    const isSure = await confirm({
      title,
      body: 'The file names the households and where their data came from. Outside the library, whoever has the file can read it.',
      confirmLabel: 'Save…',
    });
    if (isSure) await open.saveReport(kind);
  };
  return (
    <>
      {batch.completedAtIso !== undefined && (
        <Button kind="quiet" small onClick={() => save('complete', 'Save the completion record?')}>
          Save completion record…
        </Button>
      )}
      <Button kind="quiet" small onClick={() => save('errors', 'Save the error report?')}>
        Save error report…
      </Button>
      {dialogs}
    </>
  );
}
