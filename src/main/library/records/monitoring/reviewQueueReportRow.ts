/*
 * Flattens a projected item into the row that both kinds of report share, and defines how the CSV
 * prints that row. The JSON report embeds the row object itself, while the CSV passes it through
 * `REPORT_COLUMNS`, one function for each cell. The digests of both reports are taken from the row
 * objects. Adding, renaming or removing a member of the row therefore changes the digest for the
 * same items, whereas a change to the columns alone changes only the CSV text.
 */
import type { ReviewQueueLink } from '#archive-parser/records/monitoring/reviewQueueItem.ts';
import type { ReviewQueueItemSummary } from '#archive-parser/records/monitoring/reviewQueueValidity.ts';
import { canonicalJson } from '#engine/foundation/canonicalJson.ts';

/**
 * Inferred from `normalizedRow`, so a column that reads a member the row no longer has fails to
 * compile.
 */
type ReviewReportRow = ReturnType<typeof normalizedRow>;

/**
 * An item as one row of a report. Every member is always present, because reports contain a
 * digest of these rows.
 */
export function normalizedRow(item: ReviewQueueItemSummary) {
  const { validity, activeResolution, activeDismissal, resolutionLink } = item;
  // Null for a card that is not valid. The members taken from it below then become null, or an
  // empty list for `affectedYears` and `evidence`, and `parseError` is filled only for the state
  // 'invalid'.
  const card = item.card.state === 'valid' ? item.card : null;
  // `workflowStatus` is what was stored for the item, while `effectiveStatus` repeats it only as
  // long as the finding is current. For example, an item with the status 'resolved' and the
  // validity 'source-error' keeps 'resolved' as its `workflowStatus` but gets 'source-error' as
  // its `effectiveStatus`. Likewise, `scanEngineVersion` comes from the scan and
  // `currentEngineVersion` from the validity, so the two can differ in one row.
  return {
    queueItemId: item.id,
    sessionId: item.sessionId,
    clientId: item.clientId,
    clientName: item.clientName,
    sourcePlanId: item.sourcePlanId,
    screenedAtIso: item.screenedAtIso,
    planDocumentSha256: item.planDocumentSha256,
    scanEngineVersion: item.scanEngineVersion,
    currentEngineVersion: validity.currentEngineVersion,
    projectionStartYear: item.projectionStartYear,
    cardIndex: item.cardIndex,
    cardSha256: item.cardSha256,
    parseStatus: item.card.state,
    parseError: item.card.state === 'invalid' ? item.card.code : null,
    detectorId: card?.detectorId ?? null,
    detectorVersion: card?.detectorVersion ?? null,
    severity: card?.severity ?? null,
    confidence: card?.confidence ?? null,
    affectedYears: card?.affectedYears ?? [],
    title: card?.title ?? null,
    rationale: card?.rationale ?? null,
    evidence: card?.evidence ?? [],
    actionKind: card?.actionKind ?? null,
    workflowStatus: item.status,
    effectiveStatus: validity.state === 'current' ? item.status : validity.state,
    assignee: item.assignee,
    reviewDate: item.reviewDate,
    snoozedUntil: item.snoozedUntil,
    validity: validity.state,
    invalidationReasons: validity.reasons,
    supersedingSessionId: validity.supersedingSessionId ?? null,
    replacementItemId: validity.replacementItemId ?? null,
    noteCount: item.noteCount,
    resolutionCode: activeResolution?.code ?? null,
    resolutionDetail: activeResolution?.detail ?? null,
    dismissReason: activeDismissal?.reason ?? null,
    dismissDetail: activeDismissal?.detail ?? null,
    resolutionLinkKind: resolutionLink?.kind ?? null,
    resolutionLinkId: resolutionLink && linkedId(resolutionLink),
    revision: item.revision,
    queueCreatedAtIso: item.createdAtIso,
    queueUpdatedAtIso: item.updatedAtIso,
  };
}

/** The id of the innermost record to which the link leads. */
function linkedId(link: ReviewQueueLink): string {
  // There is no default case, so under strict type checks a new kind of link does not compile
  // until it is handled here.
  switch (link.kind) {
    case 'meeting-workspace':
      // A workspace link need not name a plan. With the client `c1` and no plan the result is
      // `c1`, with the plan `p1` it is `p1`. The link's kind is the same in both cases, so a
      // reader of the report cannot tell from it which sort of id this is.
      return link.planId ?? link.clientId;
    case 'meeting-decision':
      return link.decisionId;
    case 'plan':
      return link.planId;
    case 'plan-version':
      return link.versionId;
  }
}

/**
 * A cell holds a single text, number or null, so lists have to be folded into one text. The years
 * 2030 and 2031 become `2030;2031`, no years give an empty text, and evidence is written as
 * canonical JSON. The position in the list below is the position in the file.
 */
type Column = readonly [name: string, cellOf: (row: ReviewReportRow) => string | number | null];

/**
 * The columns of the CSV report that describe an item. They follow the columns that describe the
 * report, which are the same in each row.
 */
export const REPORT_COLUMNS: readonly Column[] = [
  ['queue_item_id', (row) => row.queueItemId],
  ['session_id', (row) => row.sessionId],
  ['client_id', (row) => row.clientId],
  ['client_name', (row) => row.clientName],
  ['source_plan_id', (row) => row.sourcePlanId],
  ['screened_at_iso', (row) => row.screenedAtIso],
  ['plan_document_sha256', (row) => row.planDocumentSha256],
  ['scan_engine_version', (row) => row.scanEngineVersion],
  ['current_engine_version', (row) => row.currentEngineVersion],
  ['projection_start_year', (row) => row.projectionStartYear],
  ['card_index', (row) => row.cardIndex],
  ['card_sha256', (row) => row.cardSha256],
  ['parse_status', (row) => row.parseStatus],
  ['parse_error', (row) => row.parseError],
  ['detector_id', (row) => row.detectorId],
  ['detector_version', (row) => row.detectorVersion],
  ['severity', (row) => row.severity],
  ['confidence', (row) => row.confidence],
  ['affected_years', (row) => row.affectedYears.join(';')],
  ['title', (row) => row.title],
  ['rationale', (row) => row.rationale],
  ['evidence_json', (row) => canonicalJson(row.evidence)],
  ['action_kind', (row) => row.actionKind],
  ['workflow_status', (row) => row.workflowStatus],
  ['effective_status', (row) => row.effectiveStatus],
  ['assignee', (row) => row.assignee],
  ['review_date', (row) => row.reviewDate],
  ['snoozed_until', (row) => row.snoozedUntil],
  ['validity', (row) => row.validity],
  ['invalidation_reasons', (row) => row.invalidationReasons.join(';')],
  ['superseding_session_id', (row) => row.supersedingSessionId],
  ['replacement_item_id', (row) => row.replacementItemId],
  ['note_count', (row) => row.noteCount],
  ['resolution_code', (row) => row.resolutionCode],
  ['resolution_detail', (row) => row.resolutionDetail],
  ['dismiss_reason', (row) => row.dismissReason],
  ['dismiss_detail', (row) => row.dismissDetail],
  ['resolution_link_kind', (row) => row.resolutionLinkKind],
  ['resolution_link_id', (row) => row.resolutionLinkId],
  ['revision', (row) => row.revision],
  ['queue_created_at_iso', (row) => row.queueCreatedAtIso],
  ['queue_updated_at_iso', (row) => row.queueUpdatedAtIso],
];
