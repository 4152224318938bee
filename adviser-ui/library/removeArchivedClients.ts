import { type Answer, refuse } from '#archive-parser/records/answers.ts';
import type { LibraryClient } from '#archive-parser/records/plans/clientRules.ts';
import { setRefusedEdits } from '#planner-ui/workspace/unstoredEdits.ts';
import { forgetReviewTexts } from '../annual-review/useAnnualReview.ts';
import { clearTracesOfPlans } from '../offboarding/windowTraces.ts';
import { clientLibrary } from './clientLibrary.ts';

/**
 * Removes all archived clients. Before that, deletes what the window itself stores about their
 * plans, which is unencrypted.
 */
export async function removeArchivedClients(
  clients: readonly LibraryClient[],
): Promise<Answer<{ readonly deleted: number }>> {
  const archived = new Set(clients.filter((client) => client.archived).map(({ id }) => id));
  const planIds = new Set<string>();
  try {
    for (const { id, clientId } of await clientLibrary().listPlans()) {
      if (archived.has(clientId)) planIds.add(id);
    }
    await clearTracesOfPlans(planIds);
  } catch {
    return refuse('storage_error');
  }
  const removed = await clientLibrary().clearArchivedClients();
  if (removed.ok) {
    for (const id of planIds) setRefusedEdits(id, null);
    forgetReviewTexts((clientId) => archived.has(clientId));
  }
  return removed;
}
