/*
 * Keeps the annual reviews in one table and gives the operations that list, create, change,
 * finalize, discard and import them. A new draft joins a template of the firm with one client's
 * entry in a completed scan, and stores copies of both in its body. Later changes pass through
 * changeBy, which checks what was sent, and then mutateAnnualReview, which hands the stored body
 * to a function that returns a new body or a reason for refusal. Foreseen failures come back as
 * refusals in an Answer, so callers must look at the result before using its value.
 */
import type * as z from 'zod';
import {
  type Answer,
  answer,
  type RefusalReason,
  refuse,
} from '#archive-parser/records/answers.ts';
import {
  ANNUAL_REVIEW_INPUTS,
  type AnnualReview,
  type AnnualReviewBody,
  type AnnualReviewInput,
  type AnnualReviewSummary,
  annualReviewFilter,
  annualReviewRecord,
  annualReviewSummary,
} from '#archive-parser/records/monitoring/annualReviewBody.ts';
import {
  annualReviewTemplateSnapshot,
  buildAnnualReviewSourceCapture,
} from '#archive-parser/records/monitoring/annualReviewCapture.ts';
import {
  type AnnualReviewChangeMade,
  type AnnualReviewEvidence,
  annualReviewRefusal,
  attachToAnnualReview,
  createAnnualReviewBody,
  detachFromAnnualReview,
  finalizeAnnualReviewBody,
  isAnnualReviewBody,
  setAnnualReviewOutcome,
  updateAnnualReviewDraft,
} from '#archive-parser/records/monitoring/annualReviewChanges.ts';
import { canFinalizeAnnualReview } from '#archive-parser/records/monitoring/annualReviewCompletion.ts';
import type { AnnualReviewDetector } from '#archive-parser/records/monitoring/annualReviewTemplateRules.ts';
import { annualReviewFromArchive } from '#archive-parser/records/monitoring/archivedMonitoring.ts';
import { isActor, isRecordId } from '#archive-parser/records/recordKinds.ts';
import {
  MAX_ANNUAL_REVIEW_BODY_CHARS,
  MAX_ANNUAL_REVIEWS,
  MAX_ANNUAL_REVIEWS_OF_CLIENT,
} from '#archive-parser/records/recordLimits.ts';
import { readAs } from '#archive-parser/records/taxRecords/taxRecordFields.ts';
import type { JsonRecord } from '#engine/foundation/jsonValues.ts';
import { orNull, unlessTooLarge } from '../../../sealedDatabase/corruptRecord.ts';
import type { ImportOutcome } from '../../database/importRecords.ts';
import type { StorePort } from '../../database/libraryCore.ts';
import type { LibraryRow } from '../../database/librarySchema.ts';
import { recordTable, rowOf } from '../../database/recordTable.ts';
import type { clientStore } from '../../plans/clients.ts';
import { clientRefusal } from '../../plans/openClient.ts';
import { type FindingSources, findingsOfAnnualReview } from './annualReviewFindings.ts';
import type { AnnualReviewMaking, annualReviewTemplateStore } from './annualReviewTemplates.ts';
import type { scanRows } from './scanRows.ts';

/**
 * What the store reads from its neighbours. The `projection` that evidenceOf uses comes from
 * FindingSources, and the whole object is passed on when a review is finalized.
 */
interface Sources extends FindingSources {
  readonly clients: Pick<ReturnType<typeof clientStore>, 'openClientMeta'>;
  readonly templates: Pick<
    ReturnType<typeof annualReviewTemplateStore>,
    'listFirmAnnualReviewTemplates'
  >;
  readonly scans: ReturnType<typeof scanRows>;
}

/** The annual reviews that advisers make of each client. A finalized review never changes again. */
export function annualReviewStore(port: StorePort, sources: Sources) {
  const { clients, templates, scans } = sources;
  // The columns on the left repeat the body fields on the right, which lets listAnnualReviews
  // filter by client in the table. The status has no column here, so a filter by status has to
  // look at the summaries. A row that cannot be read is listed through `placeholder`.
  const reviews = recordTable(port, {
    table: 'annual_reviews',
    store: 'annual-reviews',
    columns: {
      id: 'reviewId',
      client_id: 'clientId',
      created_at: 'createdAtIso',
      updated_at: 'updatedAtIso',
    },
    isBody: isAnnualReviewBody,
    maxChars: MAX_ANNUAL_REVIEW_BODY_CHARS,
    newestBy: 'updated_at',
    view: annualReviewRecord,
    summary: annualReviewSummary,
    placeholder: unreadableReview,
    complaints: {
      body: 'unsupported annual review body',
      binding: 'annual review row binding failed',
      length: 'annual review body exceeds cap',
    },
  });

  // Runs one change on a stored review. `change` gets the body together with who makes the change
  // and when; the time comes from the record table, so one instant serves the whole change.
  // Returning a reason in place of a body refuses it.
  function mutateAnnualReview(
    id: string,
    actor: string | null,
    change: (
      body: AnnualReviewBody,
      made: AnnualReviewChangeMade,
    ) => AnnualReviewBody | RefusalReason,
  ): Answer<AnnualReview> {
    return unlessTooLarge(() =>
      reviews.change(id, (body, atIso) => change(body, { actor, atIso })),
    );
  }

  /**
   * Creates the operation for one kind of change: `schema` checks what the window sends, `apply`
   * changes the review.
   */
  function changeBy<Schema extends z.ZodType>(
    schema: Schema,
    apply: (
      body: AnnualReviewBody,
      input: z.output<Schema>,
      made: AnnualReviewChangeMade,
    ) => AnnualReviewBody | RefusalReason,
  ) {
    // These checks come before the review is looked up, so a malformed id, input or actor gives
    // invalid_input even if there is no such review.
    return (id: unknown, sent: unknown, actor: string | null): Answer<AnnualReview> => {
      const input = readAs(schema, sent);
      if (!isRecordId(id) || !input || !isActor(actor)) return refuse('invalid_input');
      return mutateAnnualReview(id, actor, (body, made) => apply(body, input, made));
    };
  }

  // Must run inside the caller's transaction, so that the client, the scan and the counts checked
  // here still hold when the row is inserted. The first check that fails decides the reason:
  // client, template and scan come first, the limits last.
  function createDraft(
    { templateId, sourceSessionId, ...input }: AnnualReviewInput<'create'>,
    made: AnnualReviewChangeMade,
    detectors: readonly AnnualReviewDetector[],
  ): Answer<AnnualReview> {
    const { clientId } = input;
    const reason = clientRefusal(port, clientId);
    if (reason) return refuse(reason);
    // The cast relies on clientRefusal having turned away an id that has no row. The metadata is
    // opened only to learn whether the client can be read; its content is not used.
    const client = rowOf(port, 'clients', clientId) as LibraryRow<'clients'>;
    if (!orNull(() => clients.openClientMeta(client))) return refuse('corrupted');

    const listed = templates.listFirmAnnualReviewTemplates();
    if (!listed.ok) return listed;
    const template = listed.value.find(({ id }) => id === templateId);
    const scanRow = scans.getScanSessionRow(sourceSessionId);
    // A template or scan that does not exist is not_found, whereas an existing scan without an
    // entry for this client is source_invalid.
    if (!template || !scanRow) return refuse('not_found');
    const entryRow = scans.getScanEntryRow(sourceSessionId, clientId);
    if (!entryRow) return refuse('source_invalid');
    const scan = orNull(() => scans.openScanHeaderBody(scanRow));
    const entry = orNull(() => scans.openScanEntryBody(entryRow));
    if (!scan || !entry) return refuse('corrupted');
    // The status stands in the scan's header body, so it can be tested only after that body has
    // been opened. A scan that has not completed is refused even if this client's entry is already
    // there.
    if (scan.status !== 'completed') return refuse('source_invalid');

    if (!hasRoomFor(clientId)) return refuse('cap_reached');
    const reviewId = reviews.freshId();
    if (reviewId === null) return refuse('storage_error');
    // `templateId` and `sourceSessionId` were taken out of `input` in the parameter list; the
    // template and the scan enter the body as a snapshot and a capture instead.
    const body = createAnnualReviewBody(
      {
        ...input,
        reviewId,
        templateSnapshot: annualReviewTemplateSnapshot(template),
        sourceCapture: buildAnnualReviewSourceCapture({ scan, entry, template, detectors }),
      },
      made,
    );
    return answer(reviews.insert(body));
  }

  function hasRoomFor(clientId: string): boolean {
    // `filter` becomes part of the SQL text, so pass only fixed text in it and hand over values as
    // parameters.
    const count = (filter: string, ...values: string[]) =>
      port.row<{ count: number }>(
        `SELECT count(*) AS count FROM annual_reviews ${filter}`,
        ...values,
      )?.count ?? 0;
    // The comparison is strict because the new row is not counted yet: if the limit were 50, a
    // count of 49 would leave room for one more and a count of 50 for none. The whole table is
    // counted only if the client has room.
    return (
      count('WHERE client_id = ?', clientId) < MAX_ANNUAL_REVIEWS_OF_CLIENT &&
      count('') < MAX_ANNUAL_REVIEWS
    );
  }

  /**
   * Returns the scan or the queue item as evidence. Null unless it is the review's own scan, or a
   * readable item from that scan about the review's client.
   */
  function evidenceOf(
    { clientId, sourceCapture }: AnnualReviewBody,
    { kind, sourceId }: AnnualReviewInput<'attach'>,
    at: Date,
  ): AnnualReviewEvidence | null {
    // The capture stored in the review decides which scan counts as its own, so the scan's rows
    // are not read here.
    const { sessionId, projectionStartYear } = sourceCapture;
    if (kind === 'scan-session') {
      return sourceId === sessionId ? { kind, source: sourceCapture } : null;
    }
    // The item is judged by the start year of the review's scan, not by the year of `at`. A review
    // of a 2026 scan can thus still use its findings in 2027.
    const found = sources.projection.projectReviewQueueItems([sourceId], at, projectionStartYear);
    const [item] = found.items;
    return item?.clientId === clientId && item.sessionId === sessionId ? { kind, item } : null;
  }

  return {
    /** Last changed first. A filter by status leaves out unreadable reviews. */
    listAnnualReviews(filter?: unknown): Answer<readonly AnnualReviewSummary[], 'invalid_input'> {
      const wanted = readAs(annualReviewFilter, filter);
      if (!wanted) return refuse('invalid_input');
      const { clientId, status } = wanted;
      const listed = reviews.list(clientId === undefined ? {} : { client_id: clientId });
      // An unreadable review is listed with the status 'draft', so without the test of `corrupted`
      // it would turn up among the real drafts.
      return answer(
        status === undefined
          ? listed
          : listed.filter((review) => review.status === status && !review.corrupted),
      );
    },

    loadAnnualReview: (id: unknown): Answer<AnnualReview> =>
      isRecordId(id) ? reviews.load(id) : refuse('invalid_input'),

    /**
     * Creates a draft from a template of the firm, and from what a completed scan found in the
     * household.
     */
    createAnnualReviewDraft(
      sent: unknown,
      { actor, detectors }: AnnualReviewMaking,
    ): Answer<AnnualReview> {
      const input = readAs(ANNUAL_REVIEW_INPUTS.create, sent);
      if (!input || !isActor(actor)) return refuse('invalid_input');
      // One transaction spans the checks and the insert. Otherwise another write could use up the
      // last free place between the count and the insert.
      return port.transact(() =>
        unlessTooLarge(() =>
          createDraft(input, { actor, atIso: port.now().toISOString() }, detectors),
        ),
      );
    },

    updateAnnualReviewDraft: changeBy(ANNUAL_REVIEW_INPUTS.update, updateAnnualReviewDraft),

    // `checkId` arrives as an argument of its own, outside the schema, so it is checked here. The
    // operation is built anew for each call so that the function inside can use it.
    setAnnualReviewCheckOutcome: (
      id: unknown,
      checkId: unknown,
      sent: unknown,
      actor: string | null,
    ): Answer<AnnualReview> =>
      isRecordId(checkId)
        ? changeBy(ANNUAL_REVIEW_INPUTS.setOutcome, (body, input, made) =>
            setAnnualReviewOutcome(body, checkId, input, made),
          )(id, sent, actor)
        : refuse('invalid_input'),

    addAnnualReviewSourceAttachment: changeBy(ANNUAL_REVIEW_INPUTS.attach, (body, input, made) => {
      // Asked first, so that a review that refuses the change gives its own reason and no evidence
      // is looked up for it.
      const reason = annualReviewRefusal(body, input);
      if (reason) return reason;
      const evidence = evidenceOf(body, input, new Date(made.atIso));
      return evidence ? attachToAnnualReview(body, evidence, made) : 'source_invalid';
    }),

    removeAnnualReviewAttachment: changeBy(ANNUAL_REVIEW_INPUTS.detach, detachFromAnnualReview),

    finalizeAnnualReview: changeBy(ANNUAL_REVIEW_INPUTS.settle, (body, input, made) => {
      const reason = annualReviewRefusal(body, input);
      if (reason) return reason;
      // Completeness is tested before the findings are gathered, so an unfinished review gives
      // invalid_state even if a finding could not be read. The findings are judged at the instant
      // that also stamps the change.
      if (!canFinalizeAnnualReview(body)) return 'invalid_state';
      const findings = findingsOfAnnualReview(port, sources, body, new Date(made.atIso));
      return findings === 'corrupted' ? findings : finalizeAnnualReviewBody(body, findings, made);
    }),

    discardAnnualReviewDraft(id: unknown, sent: unknown): Answer<null> {
      const input = readAs(ANNUAL_REVIEW_INPUTS.settle, sent);
      if (!isRecordId(id) || !input) return refuse('invalid_input');
      // The function returns a reason to keep the draft. It is the same test that finalizing
      // begins with, on the same kind of input.
      return reviews.discard(id, undefined, (body) => annualReviewRefusal(body, input));
    },

    /** Imports one review from an archive. */
    importAnnualReview(entry: JsonRecord): ImportOutcome {
      const body = annualReviewFromArchive(entry);
      // Only a missing client stops the import at this point; another reason from clientRefusal
      // does not, unlike in createDraft.
      if (!body || clientRefusal(port, body.clientId) === 'not_found') return 'deliberatelySkipped';
      return reviews.take(body);
    },

    /**
     * Whether a draft of a review uses the scan. Such a scan cannot be deleted, because a draft
     * cannot be finalized without the findings on which it is based.
     */
    isScanOfDraftAnnualReview: (sessionId: string): boolean =>
      reviews
        .list()
        .some((review) => review.status === 'draft' && review.sourceSessionId === sessionId),
  };
}

/**
 * Stands in for a review whose body cannot be read. Only the id, the client and the two times are
 * real, since they come from the row's columns; the rest are fillers, so check `corrupted` before
 * relying on them.
 */
function unreadableReview(row: LibraryRow<'annual_reviews'>): AnnualReviewSummary {
  return {
    id: row.id,
    clientId: row.client_id,
    status: 'draft',
    templateId: '',
    templateName: '',
    templateRevision: 0,
    sourceSessionId: '',
    owner: '',
    reviewDate: '',
    revision: 0,
    createdAtIso: row.created_at,
    updatedAtIso: row.updated_at,
    finalizedAtIso: null,
    corrupted: true,
  };
}
