import { createEmptyPlan } from '#engine/model/plan.ts';
import type { LibraryStore } from '../libraryStore.ts';
import { ANN, made } from './adoptedRun.ts';

/**
 * Deletes all plans of the client "miller", and stores plans of the client "smith" under their ids.
 * The papers of "miller" stay, apart from drafts of CPA memos. A library may be in this state since
 * an earlier version, or after a restore.
 */
export function reusePlanIds(library: LibraryStore): void {
  for (const { id, revision } of library.listTaxChecklists().value) {
    made(library.supersedeTaxChecklist(id, { expectedRevision: revision, reason: 'Moved' }, ANN));
  }
  for (const { id, status, revision } of library.listCpaMemos().value) {
    if (status === 'draft') {
      made(library.discardCpaMemoDraft(id, { expectedRevision: revision }));
    }
  }
  library.restoreClient({ id: 'smith', name: 'Smith' });
  for (const { id } of library.listPlans('miller')) {
    made(library.deletePlan(id));
    const json = JSON.stringify({ ...createEmptyPlan({ name: 'Of Smith' }), id });
    made(library.savePlan({ json, clientId: 'smith', comesWithPapers: true }));
  }
}

/**
 * The ids of the readable papers of the client "miller", in one list for each table that
 * `PLAN_COLUMNS` names.
 */
export function papersOfMiller(library: LibraryStore): readonly (readonly string[])[] {
  const clientId = 'miller';
  const lists = [
    library.listBaselines(clientId),
    library.listMeetingDecisions(clientId).value,
    library.listTaxChecklists({ clientId }).value,
    library.listCpaMemos({ clientId }).value,
    library.listRolloverReviews({ clientId }).value,
    library.listPlanRecords({ clientId }).filter(({ kind }) => kind !== 'corrupted'),
  ];
  return lists.map((papers) =>
    papers
      .filter((paper) => !('corrupted' in paper))
      .map(({ id }) => id)
      .sort(),
  );
}
