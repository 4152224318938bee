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

/**
 * The members that a checklist and its memos have in common, because they never change on a
 * checklist. `planDocumentSha256` is not one of them, because a memo takes it from the plan when
 * the memo is drafted, or imported as a draft.
 */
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

/** Whether a memo can have been drafted from this checklist, which may have changed since. */
export function cpaMemoImportPinsMatchChecklist(memo: MemoPins, checklist: ChecklistPins): boolean {
  return (
    memo.checklistRevision <= checklist.revision &&
    SHARED.every((pin) => same(memo[pin], checklist[pin]))
  );
}

/**
 * Like `cpaMemoImportPinsMatchChecklist`, for a memo and a checklist of an archive that are not
 * validated yet.
 */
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
