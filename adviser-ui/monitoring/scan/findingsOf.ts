import type { ScanSession } from '#archive-parser/records/monitoring/scanRecords.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { urgencyPill } from '../urgencyPill.ts';

/**
 * Counts the findings of a scan by urgency, the most urgent first. Leaves out "Urgent" if there are
 * no urgent findings, so that the word worries nobody.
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
