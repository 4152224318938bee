import { reviewToProvenance, serializeImportProvenance } from '#engine/imports/importProvenance.ts';
import { CURRENT_PLAN_SCHEMA_VERSION } from '#engine/model/plan.ts';
import { ENGINE_VERSION } from '#engine/version.ts';
import { saveTextFile } from '../reports/savedFile.ts';
import type { ImportDraft } from './importDraft.ts';

/**
 * Saves the source and the notes of a draft as a report. Returns a sentence about the outcome, or
 * null if there is nothing to tell.
 */
export async function downloadReport({ review, source }: ImportDraft): Promise<string | null> {
  const report = reportText({ review, source });
  if (report === null) return 'The import report for this file is too large to generate.';
  const day = new Date().toISOString().slice(0, 10);
  return saveTextFile(report, `corvanta-import-provenance-${day}.json`, {
    name: 'Import reports',
    extension: 'json',
    mediaType: 'application/json',
  });
}

function reportText({ review, source }: Pick<ImportDraft, 'review' | 'source'>): string | null {
  try {
    return serializeImportProvenance({
      planSchemaVersion: CURRENT_PLAN_SCHEMA_VERSION,
      engineVersion: ENGINE_VERSION,
      sources: [source],
      ...reviewToProvenance(review),
    });
  } catch {
    return null;
  }
}
