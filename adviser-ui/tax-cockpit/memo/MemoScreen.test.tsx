import { MemoryRouter, Route, Routes, useLocation, useNavigate } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { refuse } from '#archive-parser/records/answers.ts';
import { computeTaxCockpit } from '#engine/compare/taxStrategy/cockpit.ts';
import { proposedActions } from '#engine/compare/taxStrategy/testing/proposedActions.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import { PlanStoreProvider } from '#planner-ui/plans/PlanStoreProvider.tsx';
import { MemoryPlanStore } from '#planner-ui/plans/testing/memoryPlanStore.ts';
import { ReportBrandingProvider } from '#planner-ui/reports/reportBranding.tsx';
import { collectPages, PagesProvider } from '#planner-ui/routes/pages.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { buildCreateTaxChecklistInput } from '../cockpitRun.ts';
import { MemoryChecklists } from '../testing/memoryChecklists.ts';
import { MemoryMemo } from '../testing/memoryMemo.ts';
import { MemoScreen } from './MemoScreen.tsx';

const request = proposedActions();
const result = computeTaxCockpit(request);
let library: MemoryMemo;

beforeEach(async () => {
  await page.viewport(1280, 900);
  const run = {
    clientId: 'lee',
    planId: 'plan',
    baselineId: 'before',
    planSha: `sha256:${'0'.repeat(64)}`,
    result,
    objectivePolicyId: 'protect-survivor-liquidity' as const,
  };
  const adopted = await new MemoryChecklists().api.createTaxChecklist(
    buildCreateTaxChecklistInput(run, ['conversion', 'gift']),
  );
  if (!adopted.ok) throw new Error(adopted.reason);
  library = new MemoryMemo(adopted.value, request.proposalPlan);
});

interface Opened {
  readonly changes?: Partial<LibraryApi>;
  readonly printReportPdf?: DesktopApi['printReportPdf'];
  readonly isPlanGone?: boolean;
}

function open({ changes, printReportPdf, isPlanGone = false }: Opened = {}) {
  const desktop = {
    library: { ...library.api, listClients: async () => [{ id: 'lee', name: 'Lee' }], ...changes },
    adviser: { getState: async () => refuse('storage_error') },
    printReportPdf,
  } as unknown as DesktopApi;
  const client = { name: 'Lee', address: '/?clientId=lee' };
  const store = Object.assign(new MemoryPlanStore(), {
    ownerOf: async () => (isPlanGone ? null : { planName: 'Late', client }),
  });
  render(
    <div id="kestrix-app-root">
      <ReportBrandingProvider branding={{ productName: 'Hale & Co' }}>
        <PagesProvider pages={collectPages([])}>
          <PlanStoreProvider store={store}>
            <MemoryRouter initialEntries={['/memo/memo']}>
              <Place />
              <Routes>
                <Route path="/memo/:memoId" element={<MemoScreen desktop={desktop} />} />
                <Route path="*" element={null} />
              </Routes>
            </MemoryRouter>
          </PlanStoreProvider>
        </PagesProvider>
      </ReportBrandingProvider>
    </div>,
  );
}

function Place() {
  const { pathname, search } = useLocation();
  const navigate = useNavigate();
  return (
    <button type="button" onClick={() => navigate('/memo/next')}>
      At {pathname + search}
    </button>
  );
}

const button = (name: string) => page.getByRole('button', { name, exact: true });
const title = page.getByLabelText('Title');
const questions = page.getByLabelText('Questions for the tax preparer, one a line');
const says = (text: string | RegExp) => expect.element(page.getByText(text)).toBeVisible();

test('what an adviser writes stands on the sheet, is stored, and is kept for good', async () => {
  open();
  await says('Roth conversion, Account to Account');
  await userEvent.fill(questions, '  Is there a basis?  \n\n   \nWho files?');
  await expect
    .poll(() =>
      page
        .getByRole('listitem')
        .elements()
        .map(({ textContent }) => textContent),
    )
    .toEqual(['Is there a basis?', 'Who files?']);
  await userEvent.click(button('Save'));
  await says('Memo saved.');
  await expect.element(questions).toHaveValue('Is there a basis?\nWho files?');

  await userEvent.fill(title, 'Lees, at last');
  await userEvent.click(button('Finalize…'));
  await expect.element(button('Cancel')).toHaveFocus();
  await userEvent.click(button('Finalize memo'));
  await says('Memo finalized — preserved record.');
  expect(library.memo).toMatchObject({
    title: 'Lees, at last',
    questionsForCpa: ['Is there a basis?', 'Who files?'],
    status: 'finalized',
    revision: 4,
  });
  await expect.element(title).not.toBeInTheDocument();
  await expect.element(button('Discard draft…')).not.toBeInTheDocument();
});

test('what is typed while a memo is saved stays, to be saved next', async () => {
  const stored = Promise.withResolvers<void>();
  const updateCpaMemo: LibraryApi['updateCpaMemo'] = async (...update) => {
    await stored.promise;
    return library.api.updateCpaMemo(...update);
  };
  open({ changes: { updateCpaMemo } });
  await userEvent.fill(title, 'Lees');
  await userEvent.click(button('Save'));
  await userEvent.fill(title, 'Lees, at last');
  stored.resolve();
  await says('Memo saved.');
  await expect.element(title).toHaveValue('Lees, at last');
});

test('what was typed outlasts a refusal, until the memo is loaded again', async () => {
  open();
  await userEvent.fill(title, '  ');
  await userEvent.click(button('Save'));
  await says('The memo input was refused.');
  await library.api.updateCpaMemo('memo', {
    expectedRevision: 1,
    title: 'By somebody else',
    questionsForCpa: [],
    annotation: '',
    advisorContact: { name: '', firmName: '', email: '', phone: '' },
  });
  await userEvent.fill(title, 'Mine');
  await userEvent.click(button('Save'));
  await says(/^Another change updated this memo. Reload and try again./);
  await expect.element(title).toHaveValue('Mine');
  await userEvent.click(button('Load again'));
  await expect.element(title).toHaveValue('By somebody else');
});

test('a memo that could not be finalized is a draft that was saved', async () => {
  open({ changes: { finalizeCpaMemo: async () => refuse('library_busy_restore') } });
  await userEvent.fill(title, 'Mine');
  await userEvent.click(button('Finalize…'));
  await userEvent.click(button('Finalize memo'));
  await says('The memo operation failed (library_busy_restore).');
  expect(library.memo).toMatchObject({ title: 'Mine', status: 'draft' });
  await expect.element(button('Save')).toBeEnabled();
});

test('whoever leaves before a memo is saved finalizes nothing, and keeps no other memo busy', async () => {
  const { promise: isLeft, resolve: leave } = Promise.withResolvers<void>();
  const updateCpaMemo = vi
    .fn(library.api.updateCpaMemo)
    .mockImplementationOnce(async (...given) => {
      await isLeft;
      return library.api.updateCpaMemo(...given);
    });
  const finalizeCpaMemo = vi.fn(library.api.finalizeCpaMemo);
  open({ changes: { updateCpaMemo, finalizeCpaMemo } });
  await userEvent.click(button('Finalize…'));
  await userEvent.click(button('Finalize memo'));
  await userEvent.click(button('At /memo/memo'));
  await expect.element(button('At /memo/next')).toBeVisible();
  await expect.element(button('Save')).toBeEnabled();
  leave();
  await expect.poll(() => library.memo?.revision).toBe(2);
  await userEvent.click(button('Save'));
  await expect.poll(() => updateCpaMemo).toHaveBeenCalledTimes(2);
  expect(finalizeCpaMemo).not.toHaveBeenCalled();
});

test.each([
  [false, 'At /cockpit/plan'],
  [true, 'At /?clientId=lee'],
])('a discarded draft leads back, plan gone: %s', async (isPlanGone, place) => {
  open({ isPlanGone });
  if (isPlanGone) await says(/Deleted plan/);
  await userEvent.click(button('Discard draft…'));
  await userEvent.click(button('Discard draft'));
  await expect.element(button(place)).toBeVisible();
  expect(library.memo).toBeNull();
});

test('a file has the stored title, and the firm’s name on each page', async () => {
  const printReportPdf = vi
    .fn<DesktopApi['printReportPdf']>()
    .mockResolvedValueOnce({ ok: true, name: 'lees.pdf', path: '/lees.pdf' })
    .mockResolvedValueOnce({ ok: false, reason: 'canceled' })
    .mockResolvedValueOnce({ ok: false, reason: 'write_error' });
  open({ printReportPdf });
  await userEvent.fill(title, 'Not stored');
  await userEvent.click(button('Save as PDF'));
  await says('Memo saved to lees.pdf.');
  expect(printReportPdf).toHaveBeenCalledWith({
    suggestedName: 'lees-2026-cpa-memo.pdf',
    title: 'Lees 2026 · Hale & Co',
  });
  await userEvent.click(button('Save as PDF'));
  await says('Memo saved to lees.pdf.');
  await userEvent.click(button('Save as PDF'));
  await says(
    'PDF save failed (write_error). Is there enough room, and may you write there? Try another folder.',
  );
});

test('a memo that is not there leads back to the library', async () => {
  library.memo = null;
  open();
  await says('The memo was not found.');
  await expect
    .element(page.getByRole('link', { name: '← Back to library' }))
    .toHaveAttribute('href', '/');
});
