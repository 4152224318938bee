import {
  COMPLETE_EXPORT_MAX_COMPONENT_BYTES,
  COMPLETE_EXPORT_MAX_JSONL_RECORDS,
  COMPLETE_EXPORT_MAX_LOGICAL_RECORDS,
  COMPLETE_EXPORT_MAX_TOTAL_BYTES,
} from '#archive-parser/archive/archiveLimits.ts';
import type { CompleteExportManifest } from '#archive-parser/archive/manifest.ts';

/** How near an archive is to its nearest limit, where 1 is the limit itself. */
export function filledShareOf({
  components,
  totals,
}: Pick<CompleteExportManifest, 'components' | 'totals'>): number {
  const totalBytes = components.reduce((sum, { byteLength }) => sum + byteLength, 0);
  return Math.max(
    totalBytes / COMPLETE_EXPORT_MAX_TOTAL_BYTES,
    totals.logicalRecords / COMPLETE_EXPORT_MAX_LOGICAL_RECORDS,
    ...components.map(({ byteLength }) => byteLength / COMPLETE_EXPORT_MAX_COMPONENT_BYTES),
    ...components.map(({ logicalCount }) => logicalCount / COMPLETE_EXPORT_MAX_JSONL_RECORDS),
  );
}
