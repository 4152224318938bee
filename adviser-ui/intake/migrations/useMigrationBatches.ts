import { useEffect, useEffectEvent, useState } from 'react';
import type { IntakeSession } from '#archive-parser/records/intake/intakeSessionBody.ts';
import type { MigrationBatch } from '#archive-parser/records/intake/migrationBatchBody.ts';
import type { LibraryClient } from '#archive-parser/records/plans/clientRules.ts';
import { useLatestRequest } from '#planner-ui/kit/useLatestRequest.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { eligibleMigrationSessions } from './eligibleMigrationSessions.ts';

interface Lists {
  /** The newest first. */
  readonly batches: readonly MigrationBatch[];
  readonly clients: readonly LibraryClient[];
  /** The intakes that can join a new batch. */
  readonly sessions: readonly IntakeSession[];
}

/**
 * All batches, and the intakes for a new one. Null until they are read, "failed" if they cannot be
 * read.
 */
export function useMigrationBatches({
  migrations,
  intake,
  library,
}: DesktopApi): Lists | 'failed' | null {
  const [lists, setLists] = useState<Lists | 'failed' | null>(null);
  const { begin } = useLatestRequest();
  const read = useEffectEvent(async () => {
    const isWanted = begin();
    const reading = Promise.all([
      migrations.listBatches(),
      intake.listSessions(),
      library.listClients(),
    ]);
    const found = await reading.then(
      ([batches, sessions, clients]) => ({
        batches,
        clients,
        sessions: eligibleMigrationSessions(sessions, batches),
      }),
      () => 'failed' as const,
    );
    if (isWanted()) setLists(found);
  });
  useEffect(() => {
    read();
  }, []);
  return lists;
}
