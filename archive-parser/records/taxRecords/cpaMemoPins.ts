import * as z from 'zod';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import { same } from '#engine/foundation/plainData.ts';
import { adoptedFrom, readAs, recordId, revision } from './taxRecordFields.ts';

const pins = z.object({
  clientId: recordId,
  planId: recordId,
  ...adoptedFrom,
  checklistRevision: revision,
});

type MemoPins = z.output<typeof pins>;
type ChecklistPins = Omit<MemoPins, 'checklistRevision'> & { readonly revision: number };

/** Never changed on a checklist. The memo keeps a digest of the plan as it was later. */
const SHARED = [
  'clientId',
  'planId',
  'baselineId',
  'engineVersion',
  'baselineSnapshotHash',
  'proposalSnapshotHash',
  'evaluationHash',
  'viewHash',
  'tradeoffsHash',
  'objectivePolicyId',
  'objectiveLabel',
  'lawYearProvenance',
] as const satisfies readonly (keyof ChecklistPins)[];

/** Whether a memo was drafted from this checklist, which may have moved on since. */
export function cpaMemoImportPinsMatchChecklist(memo: MemoPins, checklist: ChecklistPins): boolean {
  return (
    memo.checklistRevision <= checklist.revision &&
    SHARED.every((pin) => same(memo[pin], checklist[pin]))
  );
}

/** The same of an archived memo and checklist that nobody has checked yet. */
export function cpaMemoWouldRebuildAgainstOccupiedChecklist(
  memo: unknown,
  checklist: unknown,
): boolean {
  const memoPins = readAs(pins, memo);
  const checklistPins = isPlainRecord(checklist)
    ? readAs(pins, { ...checklist, checklistRevision: checklist['revision'] })
    : null;
  if (!memoPins || !checklistPins) return false;
  const { checklistRevision, ...rest } = checklistPins;
  return cpaMemoImportPinsMatchChecklist(memoPins, { ...rest, revision: checklistRevision });
}
