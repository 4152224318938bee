import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { refuse } from '#archive-parser/records/answers.ts';
import type { IntakeCandidate } from '#archive-parser/records/intake/intakeSessionBody.ts';
import { sampleIntake } from '#archive-parser/records/testing/sampleIntake.ts';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { dispatchLibraryUpdated } from '../library/libraryUpdated.ts';
import { MemoryLibrary } from '../library/testing/memoryLibrary.ts';
import { useRefreshProtectionEntries } from './useRefreshProtectionEntries.ts';

let library: MemoryLibrary;
let sources: DesktopApi;
const seen: string[] = [];

function Shown({ planId }: { readonly planId: string | null }) {
  const { entries, pending } = useRefreshProtectionEntries(planId, sources);
  const text = `${planId}: ${pending ? 'pending' : entries.map((entry) => entry.accountId).join()}`;
  seen.push(text);
  return <p>{text}</p>;
}

const says = (text: string) => expect.element(page.getByText(text, { exact: true })).toBeVisible();

/** Adds a plan whose only account was overridden in an approved intake. */
function addProtectedPlan(planId: string, accountId: string): void {
  const { id: clientId } = library.addClient(planId);
  const plan = { ...createEmptyPlan(), id: planId, accounts: [{ id: accountId }] };
  const json = JSON.stringify(plan);
  library.savePlan(json, clientId);
  const added = library.addIntake({
    ...sampleIntake(clientId),
    draftPlanJson: json,
    candidates: [{ target: 'accounts[0]', decision: { state: 'overridden' } } as IntakeCandidate],
  });
  if (!added.ok) throw new Error(added.reason);
  const approved = { approvedAtIso: '2026-01-01', approvedPlanId: planId };
  library.intakes = library.intakes.map((one) =>
    one.id === added.value.id ? { ...one, ...approved } : one,
  );
}

beforeEach(() => {
  library = new MemoryLibrary();
  sources = { library: library.api, intake: library.intake } as unknown as DesktopApi;
  seen.length = 0;
});

test('no plan is ever shown with the protection of another', async () => {
  addProtectedPlan('early', 'ira');
  addProtectedPlan('late', 'roth');
  const show = render(<Shown planId="early" />);
  await says('early: ira');
  show(<Shown planId="late" />);
  await says('late: roth');
  show(<Shown planId={null} />);
  await says('null:');
  expect(new Set(seen)).toEqual(
    new Set(['early: pending', 'early: ira', 'late: pending', 'late: roth', 'null: ']),
  );
  // An intake for this plan may have been approved meanwhile, so its protection is read again.
  seen.length = 0;
  show(<Shown planId="late" />);
  await says('late: roth');
  expect(seen[0]).toBe('late: pending');
});

test('what cannot be read is no empty protection: it is asked for again', async () => {
  addProtectedPlan('early', 'ira');
  const loadPlan = vi.spyOn(library.api, 'loadPlan').mockResolvedValue(refuse('storage_error'));
  render(<Shown planId="early" />);
  await vi.waitUntil(() => loadPlan.mock.calls.length > 1, { timeout: 5_000 });
  await says('early: pending');
  loadPlan.mockRestore();
  dispatchLibraryUpdated();
  await says('early: ira');
  vi.spyOn(library.api, 'loadPlan').mockRejectedValue(new Error('closed'));
  dispatchLibraryUpdated();
  await says('early: ira');
});
