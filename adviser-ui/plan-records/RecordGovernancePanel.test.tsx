/*
 * Runs the governance panel in a browser against a fake library and a fake adviser source. The
 * tests cover naming advisers, offering those not yet named, recovering from a conflicting save
 * and confirming the removal of contents. Each one opens the panel with just the library calls it
 * needs, works it through labels and buttons as a user would, and checks the visible text or the
 * arguments that reached the library. Many steps build on the state left by the step before, so
 * their order matters.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answer, refuse } from '#archive-parser/records/answers.ts';
import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
import type {
  RecordGovernanceChange,
  RecordGovernanceSettings,
} from '#archive-parser/records/planRecords/recordGovernanceTypes.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import type { AdviserApi } from '#window-bridge/adviserApi.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { RecordGovernancePanel } from './RecordGovernancePanel.tsx';
import { ANN } from './testing/shownRecord.ts';

/**
 * Puts the library on the global `desktop` before rendering, so the panel finds it from its first
 * call. The defaults describe a firm with no stored settings, and a test's own calls override them
 * because they are spread last.
 */
function open(library: Partial<LibraryApi>, known: readonly AdvisorIdentity[] = [ANN]): void {
  const opened = {
    getOpenStatus: async () => ({ ok: true }),
    getRecordGovernanceSettings: async () => answer(null),
    ...library,
  };
  vi.stubGlobal('desktop', { library: opened });
  // Copies the known advisers at each call, so a test can push to its array later and the next
  // read sees the addition.
  const getState = async () =>
    answer({ acting: ANN, known: [...known], libraryKind: 'firm' as const });
  render(<RecordGovernancePanel adviser={{ getState } as unknown as AdviserApi} />);
}

/**
 * An exact match, so a name does not also find a button whose longer label contains it.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('an adviser of this computer is named by the account, once, and stored with a reason', async () => {
  // Answers as a store would after a first save: the rules come back unchanged at revision 1,
  // while the expected revision and the reason are taken out, as they belong to the change and not
  // to the settings.
  const setRecordGovernanceSettings = vi.fn(
    async ({ expectedRevision: _revision, reason: _reason, ...rules }: RecordGovernanceChange) =>
      answer<RecordGovernanceSettings>({
        formatVersion: 1,
        revision: 1,
        ...rules,
        pendingProposal: null,
        history: [],
        updatedAtIso: '',
        restoredFromBackup: false,
      }),
  );
  open({ setRecordGovernanceSettings });
  await expect.element(page.getByText(/^No named advisors yet/)).toBeVisible();
  const enter = async () => {
    // Typed in upper case, yet the saved directory must hold the id as ANN has it, so the case of
    // the input must not matter.
    await page.getByLabelText('Account UUID').fill(ANN.accountId.toUpperCase());
    await userEvent.click(button('Add identity'));
  };
  await enter();
  await expect.element(page.getByText('Ann Lee', { exact: false }).first()).toBeVisible();
  // The same account again has to be refused and not listed twice.
  await enter();
  await expect.element(page.getByText('That account is already in the directory.')).toBeVisible();
  await userEvent.click(page.getByLabelText('Review after'));
  await page.getByLabelText('Years').fill('');
  // Out of range on purpose: leaving the field with Tab must bring 80 down to 50, which is also
  // the number expected in the save below.
  await page.getByLabelText('Years').fill('80');
  await userEvent.tab();
  await expect.element(page.getByLabelText('Years')).toHaveValue(50);
  // The rules are complete by now, so the missing reason is what keeps the button disabled.
  await expect.element(button('Save governance settings')).toBeDisabled();
  await page.getByLabelText('Reason for this change').fill(' As the law asks. ');
  await userEvent.click(button('Save governance settings'));
  await expect.element(page.getByText('Record governance settings saved.')).toBeVisible();
  // Revision 0 stands for nothing stored yet. The reason arrives without the spaces typed around
  // it.
  expect(setRecordGovernanceSettings).toHaveBeenCalledWith({
    expectedRevision: 0,
    advisorIdentities: [{ accountId: ANN.accountId, displayName: 'Ann Lee', active: true }],
    retention: { supersededContent: 'review-after-years', years: 50 },
    reason: 'As the law asks.',
  });
});

test('whoever was added since is offered, and nobody who is named already', async () => {
  // Kept in a variable because the test adds to this same array after the panel has opened.
  const known = [ANN];
  open({}, known);
  const account = page.getByLabelText('Account UUID');
  await account.fill(ANN.accountId);
  await userEvent.click(button('Add identity'));
  const offered = () => [...document.querySelectorAll('option')].map((one) => one.textContent);
  // Ann is known but has just been named, so no option is left. Polled, because the options change
  // after a render.
  await expect.poll(offered).toEqual([]);
  // Changing the last digit gives a second account that differs from Ann's.
  known.push({ ...ANN, accountId: ANN.accountId.replace(/1$/, '2'), displayName: 'Bob Fox' });
  // Bob was added after the panel read its list, so going back to the field has to bring in the
  // new state; Ann must still be left out.
  await userEvent.click(account);
  await expect.poll(offered).toEqual(['Bob Fox']);
});

test('what somebody else has stored meanwhile is shown, and can then be changed', async () => {
  const BOB = { ...ANN, accountId: ANN.accountId.replace(/1$/, '2'), displayName: 'Bob Fox' };
  // Builds stored settings at a given revision. The email is dropped because the directory entries
  // carry an account, a name and the active flag.
  const stored = (revision: number, ...advisers: readonly AdvisorIdentity[]) =>
    answer<RecordGovernanceSettings>({
      formatVersion: 1,
      revision,
      advisorIdentities: advisers.map(({ email: _, ...one }) => ({ ...one, active: true })),
      retention: { supersededContent: 'keep-forever' },
      pendingProposal: null,
      history: [],
      updatedAtIso: '',
      restoredFromBackup: false,
    });
  // Accepts a save based on revision 2 only, so a panel still holding revision 1 meets the
  // conflict.
  const setRecordGovernanceSettings = vi.fn(async ({ expectedRevision }: RecordGovernanceChange) =>
    expectedRevision === 2 ? stored(3, ANN, BOB) : refuse('revision_conflict'),
  );
  // The first read gives revision 1 with Ann alone, and later reads give revision 2 with Bob
  // added, as if somebody else had saved in between.
  open({
    getRecordGovernanceSettings: vi
      .fn(async () => stored(2, ANN, BOB))
      .mockResolvedValueOnce(stored(1, ANN)),
    setRecordGovernanceSettings,
  });
  await expect.element(page.getByText('Ann Lee', { exact: false })).toBeVisible();
  await page.getByLabelText('Reason for this change').fill('As the law asks.');
  await userEvent.click(button('Save governance settings'));
  await expect.element(page.getByText(/^Something has changed since/)).toBeVisible();
  await expect.element(page.getByText('Bob Fox', { exact: false })).toBeVisible();
  // Pressed again without typing the reason anew: it has to survive the conflict, and the save
  // must now be based on revision 2 to be accepted.
  await userEvent.click(button('Save governance settings'));
  await expect.element(page.getByText('Record governance settings saved.')).toBeVisible();
});

// Follows removal from the preview to the call. The preview comes first because the confirmation
// field is filled in only after it.
test('contents are removed only by whoever types the word', async () => {
  const applyPlanRecordRetention = vi.fn(async () => answer({ purgedIds: ['old'] }));
  open({
    previewPlanRecordRetention: async () =>
      answer({
        settingsRevision: 4,
        retention: { supersededContent: 'review-after-years', years: 7 },
        eligible: [
          {
            id: 'old',
            clientId: 'lee',
            sourcePlanId: 'plan',
            status: 'withdrawn',
            expectedRevision: 3,
            terminalAtIso: '2019-01-01T00:00:00.000Z',
          },
        ],
      }),
    applyPlanRecordRetention,
  });
  await userEvent.click(button('Preview eligible records'));
  const word = page.getByLabelText('Type REMOVE to confirm content removal');
  // A longer word that merely begins with the right one must not unlock the button.
  await word.fill('removed');
  await expect.element(button('Remove eligible content')).toBeDisabled();
  // Small letters and outer spaces are accepted, so the comparison ignores both.
  await word.fill(' remove ');
  await userEvent.click(button('Remove eligible content'));
  await expect.element(page.getByText(/^Removed stored content from 1 record/)).toBeVisible();
  // Once the contents are removed the field is gone, so the typed word cannot confirm a second
  // removal.
  expect(word.query()).toBeNull();
  // The call names the previewed settings revision, 4, and the previewed ids, which ties the
  // removal to what was shown. The record's own revision, 3, is not passed on.
  expect(applyPlanRecordRetention).toHaveBeenCalledWith({
    expectedSettingsRevision: 4,
    recordIds: ['old'],
  });
});
