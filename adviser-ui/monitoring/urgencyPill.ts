import type { InsightCard } from '#engine/insights/card.ts';
import type { Tone } from '#planner-ui/kit/StatusPill.tsx';

const PILLS = {
  urgent: { label: 'Urgent', tone: 'bad' },
  attention: { label: 'Attention', tone: 'warn' },
  info: { label: 'Info', tone: 'muted' },
} as const;

/**
 * The label and color for the urgency of a finding. `severity` is null if the finding cannot be
 * read.
 */
export function urgencyPill(severity: InsightCard['severity'] | null): {
  readonly label: string;
  readonly tone: Tone;
} {
  return severity === null ? { label: '—', tone: 'muted' } : PILLS[severity];
}
