import { type Answer, refuse } from '#archive-parser/records/answers.ts';
import type { LibraryClient } from '#archive-parser/records/plans/clientRules.ts';
import { setRefusedEdits } from '#planner-ui/workspace/unstoredEdits.ts';
import { clearWindowStorage } from '../offboarding/windowTraces.ts';
import { clientLibrary } from './clientLibrary.ts';

/** Removes all archived clients, and before them what the window itself keeps of their plans in the clear. */
export async function removeArchivedClients(
  clients: readonly LibraryClient[],
): Promise<Answer<{ readonly deleted: number }>> {
  const planIds: string[] = [];
  try {
    for (const { id: clientId, archived } of clients) {
      if (archived) planIds.push(...(await clearWindowStorage({ kind: 'client', clientId })));
    }
  } catch {
    return refuse('storage_error');
  }
  const removed = await clientLibrary().clearArchivedClients();
  if (removed.ok) for (const id of planIds) setRefusedEdits(id, null);
  return removed;
}
