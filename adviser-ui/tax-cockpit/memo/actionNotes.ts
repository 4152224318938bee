import type { TaxChecklistItem } from '#archive-parser/records/taxRecords/taxChecklistItems.ts';
import { formatUsdCents } from '#planner-ui/editor/retirement-actions/exactCents.ts';
import { formatKestrixCivilDate } from '../../annual-review/formatKestrixCivilDate.ts';
import { actionWords, type NamesById } from '../actionWords.ts';

/** Further details of an action in one line. Empty if there are none. */
export function actionNotes(item: TaxChecklistItem, names: NamesById): string {
  const { plannedAmountRangeCents: range, deadlineIso, responsibleParty, verification } = item;
  return [
    ...partsBySource(item, names),
    item.outcome === 'partial' && `only ${formatUsdCents(item.executedAmountCents)} is possible`,
    range && `between ${formatUsdCents(range.minCents)} and ${formatUsdCents(range.maxCents)}`,
    deadlineIso && `by ${formatKestrixCivilDate(deadlineIso, deadlineIso)}`,
    responsibleParty && `in charge: ${responsibleParty}`,
    verification && `evidence: ${verification}`,
    item.followUp && `follow-up: ${item.followUp}`,
    item.note,
  ]
    .filter(Boolean)
    .join(' · ');
}

/** Says how much comes from each account. Empty if all the money comes from one. */
function partsBySource(item: TaxChecklistItem, names: NamesById): readonly string[] {
  const { sourceAllocations } = item;
  if (sourceAllocations.length < 2) return [];
  return sourceAllocations.map((part) => {
    const { from } = actionWords({ ...item, sourceAllocations: [part] }, names);
    return `${formatUsdCents(part.requestedAmountCents)} from ${from}`;
  });
}
