import type { ScanSession } from '#archive-parser/records/monitoring/scanRecords.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { urgencyPill } from '../urgencyPill.ts';

/**
 * Counts the findings of a scan, the most urgent first. If nothing is urgent, that line is left
 * out, so that it worries nobody.
 */
export function findingsOf(
  entries: ScanSession['entries'],
): readonly { readonly term: string; readonly value: string }[] {
  const counts = { urgent: 0, attention: 0, info: 0 };
  for (const entry of Object.values(entries)) {
    for (const card of entry.status === 'ok' ? entry.cards : []) {
      const severity = isPlainRecord(card) ? card['severity'] : null;
      if (severity === 'urgent' || severity === 'attention' || severity === 'info') {
        counts[severity] += 1;
      }
    }
  }
  return (['urgent', 'attention', 'info'] as const)
    .filter((severity) => severity !== 'urgent' || counts.urgent > 0)
    .map((severity) => ({
      term: urgencyPill(severity).label,
      value: counts[severity].toLocaleString('en-US'),
    }));
}
