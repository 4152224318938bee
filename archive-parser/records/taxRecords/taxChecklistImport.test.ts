/*
 * Tests which checklists may be imported, and which reason is given otherwise. `admit` starts from
 * a checklist and a destination that fit together and replaces only the members a case is about,
 * so the result can be traced to them. The table runs each case for an active and for a superseded
 * checklist, and a separate test covers a checklist from another engine version.
 */
import { expect, test } from 'vitest';
import { ENGINE_VERSION } from '#engine/version.ts';
import type { TaxChecklistBody } from './taxChecklistBody.ts';
import {
  decideTaxChecklistImportAdmission,
  type TaxChecklistImportDestination,
} from './taxChecklistImport.ts';

/**
 * The cast allows members such as `planId` to be missing. The stubs below ignore their arguments,
 * so the undefined ids do no harm. The current engine version is needed for the baseline hashes to
 * be compared at all.
 */
const checklist = {
  checklistId: 'checklist',
  clientId: 'miller',
  adoptionIdentity: 'run',
  engineVersion: ENGINE_VERSION,
  proposalSnapshotHash: 'proposal',
  baselineSnapshotHash: 'baseline',
  superseded: false,
} as TaxChecklistBody;

const found = (scenarioSnapshotHash: string, clientId = 'miller') => ({
  state: 'present' as const,
  clientId,
  scenarioSnapshotHash,
});
const whole: TaxChecklistImportDestination = {
  hasRestoredClient: () => true,
  hasClient: () => true,
  hasTaxChecklist: () => false,
  readPlan: () => found('proposal'),
  readBaseline: () => found('baseline'),
  hasActiveTaxChecklistAdoption: () => false,
};
const absent = () => ({ state: 'absent' as const });
const unreadable = () => ({ state: 'unreadable' as const });

const admit = (
  destination: Partial<TaxChecklistImportDestination>,
  change: Partial<TaxChecklistBody> = {},
) => {
  // The spread is shallow: a given function replaces the default one, and the others stay.
  const admission = decideTaxChecklistImportAdmission(
    { ...checklist, ...change },
    { ...whole, ...destination },
  );
  // Skips and conflicts are both reduced to their reason, so the table does not check which of the
  // two outcomes was returned.
  return admission.outcome === 'accept' ? 'accept' : admission.reason;
};

// Some cases would also fail a later check, so that the order of the checks is tested, too.
test.each<[Partial<TaxChecklistImportDestination>, string, string]>([
  [
    { hasRestoredClient: () => false, hasClient: () => false },
    'client_not_restored',
    'client_not_restored',
  ],
  [{ hasClient: () => false, readPlan: absent }, 'client_missing', 'client_missing'],
  [{ readPlan: () => found('other', 'smith') }, 'plan_client_mismatch', 'plan_client_mismatch'],
  [{ readPlan: () => found('other') }, 'accept', 'accept'],
  [{ readPlan: unreadable, readBaseline: absent }, 'plan_unreadable', 'accept'],
  [{ readPlan: absent, readBaseline: absent }, 'plan_missing', 'accept'],
  [
    { readBaseline: () => found('other', 'smith') },
    'baseline_client_mismatch',
    'baseline_client_mismatch',
  ],
  [
    { readBaseline: () => found('other') },
    'baseline_snapshot_mismatch',
    'baseline_snapshot_mismatch',
  ],
  [{ readBaseline: unreadable }, 'baseline_unreadable', 'baseline_unreadable'],
  [{ readBaseline: absent }, 'baseline_missing', 'accept'],
  [{ hasTaxChecklist: () => true, hasActiveTaxChecklistAdoption: () => true }, 'accept', 'accept'],
  [{ hasActiveTaxChecklistAdoption: () => true }, 'active_adoption', 'accept'],
  [{}, 'accept', 'accept'],
])('admission %#: %s', (destination, whileActive, onceSuperseded) => {
  expect(admit(destination)).toBe(whileActive);
  expect(admit(destination, { superseded: true })).toBe(onceSuperseded);
});

test('the fingerprints of another engine are not compared', () => {
  // Neither hash matches the checklist. Under the current engine version, the baseline's 'b' would
  // give 'baseline_snapshot_mismatch'.
  const other = { readPlan: () => found('a'), readBaseline: () => found('b') };
  expect(admit(other, { engineVersion: '0.0.1' })).toBe('accept');
});
