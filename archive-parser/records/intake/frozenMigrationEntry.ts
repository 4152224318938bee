import type { SourceLocator } from '#engine/imports/importReview.ts';
import type { IntakeSession } from './intakeSessionBody.ts';
import type { FrozenMigrationEntry, MigrationBatchEntry } from './migrationBatchBody.ts';

/**
 * Summarizes an entry for its completed batch, which keeps the summary even if the intake is
 * deleted later. Leaves out the proposed values.
 */
export function freezeMigrationEntry(
  { id: entryId, clientId, clientName, sessionId, source, clientApproval }: MigrationBatchEntry,
  session: IntakeSession,
  approvedPlanId: string,
): FrozenMigrationEntry {
  const { candidates, notes } = session;
  const isDocument = session.sourceType === 'pdf-document';
  return {
    entryId,
    clientId,
    clientName,
    sessionId,
    approvedPlanId,
    source,
    ...(clientApproval && { clientApproval }),
    candidates: candidates.map(({ id, target, label, confidence, locator, decision }) => ({
      id,
      target,
      label,
      confidence,
      locator: isDocument ? DOCUMENT_LOCATOR : locator,
      decision: decision.state,
    })),
    unresolved: {
      candidateCount: candidates.length,
      pendingCount: candidates.filter(({ decision }) => decision.state === 'pending').length,
      noteCount: notes.length,
      ...(isDocument
        ? { documentPageLocators: documentPages(session) }
        : { notes: notes.map(({ label }) => ({ label })) }),
    },
  };
}

const DOCUMENT_LOCATOR: SourceLocator = {
  kind: 'none',
  note: 'Document locator retained as summary only',
};

/** The page numbers in the locators and notes of an intake from a document, in ascending order. */
function documentPages({ candidates, notes }: IntakeSession): number[] {
  const locators = [...candidates, ...notes].flatMap(({ locator }) => locator ?? []);
  const indexed = locators.flatMap((locator) =>
    'sourceIndex' in locator && locator.sourceIndex !== undefined ? locator.sourceIndex + 1 : [],
  );
  const texts = notes.flatMap(({ label, locator }) =>
    locator?.kind === 'none' ? [label, locator.note] : label,
  );
  const named = texts.flatMap((text) => {
    const page = Number(PAGE_AT_THE_END.exec(text)?.[1]);
    return Number.isSafeInteger(page) && page > 0 ? page : [];
  });
  return [...new Set([...indexed, ...named])].sort((a, b) => a - b);
}

const PAGE_AT_THE_END = /\bpage\s+(\d+)\s*$/i;
