/*
 * Builds a single draft memo from a checklist and a plan and answers the memo calls of the library
 * from it. The ids that callers pass are ignored, since there is just one memo. Loading, updating
 * and finalizing go through `#change`, while discarding has its own path because it leaves no memo
 * behind. After that, every call is refused with `not_found`.
 */
import { answer, type RefusalReason, refuse } from '#archive-parser/records/answers.ts';
import {
  applyCpaMemoFinalize,
  applyCpaMemoUpdate,
  CPA_MEMO_FORMAT_VERSION,
  type CpaMemoBody,
  cpaMemoBodySchema,
  cpaMemoRecord,
  draftRefusal,
} from '#archive-parser/records/taxRecords/cpaMemoBody.ts';
import { buildCpaMemoClientFacts } from '#archive-parser/records/taxRecords/cpaMemoClientFacts.ts';
import { cleanUpdateCpaMemoInput } from '#archive-parser/records/taxRecords/cpaMemoInputs.ts';
import type { TaxChecklistRecord } from '#archive-parser/records/taxRecords/taxChecklistBody.ts';
import type { Plan } from '#engine/model/plan.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';

/**
 * Month 11 is December. This is local midnight on the 18th, written in UTC, so the text names the
 * 17th where local time is ahead of UTC.
 */
const NOW = new Date(2026, 11, 18).toISOString();

/** A library in memory with a single memo. Changes follow the rules of the real library. */
export class MemoryMemo {
  /** Null once it is discarded. */
  memo: CpaMemoBody | null;

  constructor(checklist: TaxChecklistRecord, plan: Plan) {
    // The checklist is spread first so that the fields below win: `revision` starts at 1, while
    // the checklist's own number is kept as `checklistRevision`. `parse` throws if the result does
    // not fit the schema, so unsuitable test data fails here and not in a later call.
    this.memo = cpaMemoBodySchema.parse({
      ...checklist,
      formatVersion: CPA_MEMO_FORMAT_VERSION,
      memoId: 'memo',
      checklistId: checklist.id,
      checklistRevision: checklist.revision,
      checklistProvenance: checklist.provenance,
      clientFactsJson: JSON.stringify(buildCpaMemoClientFacts(plan, 2026)),
      itemsJson: JSON.stringify(checklist.items),
      effectsJson: checklist.tradeoffsJson,
      actionsEvidenceJson: checklist.viewJson,
      sealedSha256: `sha256:${'0'.repeat(64)}`,
      title: 'Lees 2026',
      questionsForCpa: [],
      annotation: '',
      advisorContact: { name: '', firmName: '', email: '', phone: '' },
      status: 'draft',
      finalizedBy: null,
      finalizedAtIso: null,
      revision: 1,
      createdAtIso: NOW,
      updatedAtIso: NOW,
    });
  }

  readonly api = {
    loadCpaMemo: async () => this.#change((memo) => memo),
    updateCpaMemo: async (_id, value) =>
      this.#change((memo) => {
        const input = cleanUpdateCpaMemoInput(value);
        return input ? applyCpaMemoUpdate(memo, input, NOW) : 'invalid_input';
      }),
    finalizeCpaMemo: async (_id, input) =>
      this.#change((memo) => applyCpaMemoFinalize(memo, input, 'jordan@hale.test', NOW)),
    discardCpaMemoDraft: async (_id, { expectedRevision }) => {
      // Discarding twice is refused with `not_found`. Otherwise `draftRefusal` decides, from the
      // memo and the revision that the caller expects.
      const refusal = this.memo ? draftRefusal(this.memo, expectedRevision) : 'not_found';
      if (refusal) return refuse(refusal);
      this.memo = null;
      return answer(null);
    },
  } satisfies Partial<LibraryApi>;

  /**
   * A string from the rule is a refusal and keeps the memo as it was. A body replaces it, which
   * for loading is the same memo again.
   */
  #change(rule: (memo: CpaMemoBody) => CpaMemoBody | RefusalReason) {
    const next = this.memo ? rule(this.memo) : 'not_found';
    if (typeof next === 'string') return refuse(next);
    this.memo = next;
    // A copy, like everything that the desktop process returns to the page.
    return answer(structuredClone(cpaMemoRecord(next)));
  }
}
