import { useState } from 'react';
import type { MigrationBatch } from '#archive-parser/records/intake/migrationBatchBody.ts';
import { useDialogs } from '#planner-ui/dialogs/plannerDialogs.tsx';
import { Button } from '#planner-ui/kit/Button.tsx';
import { FootLine } from '#planner-ui/kit/PaneFoot.tsx';
import { StatusPill } from '#planner-ui/kit/StatusPill.tsx';
import { TakesFocus } from '#planner-ui/kit/TakesFocus.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { shortDay } from '../../monitoring/shortDay.ts';
import { whatIsMissing } from './migrationTexts.ts';
import type { OpenBatch } from './useMigrationBatch.ts';

interface CompleteBatchProps {
  readonly batch: MigrationBatch;
  readonly open: OpenBatch;
  readonly desktop: DesktopApi;
}

/** Completes a batch, or says what is still missing for that. */
export function CompleteBatch({ batch, open, desktop }: CompleteBatchProps) {
  const { id, completedAtIso, completedByAccount } = batch;
  const { confirm, dialogs } = useDialogs();
  const [wasOpen] = useState(completedAtIso === undefined);
  if (completedAtIso !== undefined) {
    return (
      <FootLine says={completedByAccount && `By ${completedByAccount}`}>
        <TakesFocus isWanted={wasOpen}>
          <StatusPill tone="good">{`Completed ${shortDay(completedAtIso)}`}</StatusPill>
        </TakesFocus>
      </FootLine>
    );
  }
  const complete = async () => {
    const isSure = await confirm({
      title: 'Complete this batch?',
      body: 'What was decided about each household is kept as it is now. A completed batch can be neither changed nor deleted.',
      confirmLabel: 'Complete batch',
    });
    if (isSure) {
      await open.mutate(() => desktop.migrations.completeBatch(id), 'complete the batch');
    }
  };
  const missing = whatIsMissing(batch);
  return (
    <FootLine says={missing ?? 'All households are done.'}>
      <Button
        kind="main"
        disabled={missing !== null}
        working="Completing…"
        isWorking={open.isBusy}
        onClick={complete}
      >
        Complete batch…
      </Button>
      {dialogs}
    </FootLine>
  );
}
