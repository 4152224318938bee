/*
 * Answers the tax checklist calls of the library from an array in memory. The rules come from the
 * shared record functions, while this class adds lookup, ids, stamps and storage. Calls about an
 * existing checklist go through `#change`, which stores a new body only if the rule returns one.
 * Stamps read `now` each time, so setting it between two calls moves the date of the later change.
 */
import { answer, type RefusalReason, refuse } from '#archive-parser/records/answers.ts';
import {
  createTaxChecklistBody,
  type TaxChecklistBody,
  taxChecklistRecord,
  taxChecklistSummary,
} from '#archive-parser/records/taxRecords/taxChecklistBody.ts';
import {
  applyTaxChecklistAddItem,
  applyTaxChecklistItemTransition,
  applyTaxChecklistItemWorkflowUpdate,
  applyTaxChecklistSupersede,
} from '#archive-parser/records/taxRecords/taxChecklistChanges.ts';
import {
  parseAndVerifyTaxChecklistDocuments,
  readOpportunityView,
} from '#archive-parser/records/taxRecords/taxChecklistDocuments.ts';
import {
  cleanCreateTaxChecklistInput,
  cleanSupersedeTaxChecklistInput,
  cleanTransitionTaxChecklistItemInput,
  cleanUpdateTaxChecklistItemInput,
} from '#archive-parser/records/taxRecords/taxChecklistInputs.ts';
import { buildTaxChecklistItemsFromView } from '#archive-parser/records/taxRecords/taxChecklistItems.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';

/** The tax checklists of a library in memory. Changes follow the rules of the real library. */
export class MemoryChecklists {
  /** The newest first. */
  checklists: readonly TaxChecklistBody[] = [];
  /** The current time of the desktop process. */
  now = new Date(2026, 11, 18);

  readonly api = {
    listTaxChecklists: async () => answer(this.checklists.map(taxChecklistSummary)),
    // Loading is a change that hands back the same body, which gives it the lookup, the refusal
    // and the copy of `#change`.
    loadTaxChecklist: async (id) => this.#change(id, (checklist) => checklist),
    createTaxChecklist: async (value) => {
      const input = cleanCreateTaxChecklistInput(value);
      const documents = input && parseAndVerifyTaxChecklistDocuments(input);
      if (!documents) return refuse('invalid_input');
      // Taken once, so that the checklist and its items carry the same time.
      const stamp = this.#stamp();
      const items = buildTaxChecklistItemsFromView(documents.view, input.actionIds, stamp.atIso);
      // A string is a reason for refusal, anything else the finished items.
      if (typeof items === 'string') return refuse(items);
      // Checklists are added but not removed by these calls, so the length gives a new id each
      // time: `checklist-0`, then `checklist-1`.
      const id = `checklist-${this.checklists.length}`;
      const checklist = createTaxChecklistBody({ id, input, documents, items, ...stamp });
      if (!checklist) return refuse('invalid_input');
      // Only a checklist that is still in force blocks another with the same adoption identity.
      // Once it is superseded, the same adoption can be recorded again.
      const isTaken = this.checklists.some(
        (one) => !one.superseded && one.adoptionIdentity === checklist.adoptionIdentity,
      );
      if (isTaken) return refuse('conflict');
      this.checklists = [checklist, ...this.checklists];
      return answer(taxChecklistRecord(checklist));
    },
    addTaxChecklistItem: async (input) =>
      this.#change(input.checklistId, (checklist) => {
        // The item is built from the view stored with the checklist. If that cannot be read, the
        // change is refused and nothing is stored.
        const view = readOpportunityView(checklist.viewJson);
        return view ? applyTaxChecklistAddItem(checklist, input, view, this.#stamp()) : 'corrupted';
      }),
    updateTaxChecklistItem: async (id, value) =>
      this.#change(id, (checklist) => {
        const input = cleanUpdateTaxChecklistItemInput(value);
        return input
          ? applyTaxChecklistItemWorkflowUpdate(checklist, input, this.#stamp())
          : 'invalid_input';
      }),
    transitionTaxChecklistItem: async (id, value) =>
      this.#change(id, (checklist) => {
        const input = cleanTransitionTaxChecklistItemInput(value);
        // The year in local time, which is 2026 for the initial `now`.
        const year = this.now.getFullYear();
        return input
          ? applyTaxChecklistItemTransition(checklist, input, this.#stamp(), year)
          : 'invalid_input';
      }),
    supersedeTaxChecklist: async (id, value) =>
      this.#change(id, (checklist) => {
        const input = cleanSupersedeTaxChecklistInput(value);
        return input
          ? applyTaxChecklistSupersede(checklist, input, this.#stamp())
          : 'invalid_input';
      }),
  } satisfies Partial<LibraryApi>;

  /**
   * A rule returns the next body, or a string as the reason for refusal, which leaves the array
   * untouched. For an unknown id the index is -1, which reads as undefined and ends in
   * `not_found`. That return must come before `with`, where -1 would mean the last checklist.
   */
  #change(id: string, rule: (checklist: TaxChecklistBody) => TaxChecklistBody | RefusalReason) {
    const index = this.checklists.findIndex(({ checklistId }) => checklistId === id);
    const checklist = this.checklists[index];
    const next = checklist ? rule(checklist) : 'not_found';
    if (typeof next === 'string') return refuse(next);
    this.checklists = this.checklists.with(index, next);
    // A copy, like everything that the desktop process returns to the page.
    return answer(structuredClone(taxChecklistRecord(next)));
  }

  #stamp() {
    return { actor: 'jordan@hale.test', atIso: this.now.toISOString() };
  }
}
