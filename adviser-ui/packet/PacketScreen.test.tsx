import { MemoryRouter, Route, Routes } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answer, refuse } from '#archive-parser/records/answers.ts';
import {
  type PacketConfig,
  sanitizePacketConfig,
} from '#archive-parser/records/firm/packetConfigRules.ts';
import { samplePlan } from '#engine/model/testing/samplePlan.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import { PlanStoreProvider } from '#planner-ui/plans/PlanStoreProvider.tsx';
import { MemoryPlanStore } from '#planner-ui/plans/testing/memoryPlanStore.ts';
import { ReportBrandingProvider } from '#planner-ui/reports/reportBranding.tsx';
import { collectPages, PagesProvider } from '#planner-ui/routes/pages.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { MemoryLibrary } from '../library/testing/memoryLibrary.ts';
import { MemoryDecisions } from '../meetings/testing/memoryDecisions.ts';
import { PacketScreen } from './PacketScreen.tsx';

vi.mock('#planner-ui/plannerWorker/monteCarloClient.ts', () => ({
  runMonteCarlo: async () => ({ successRate: 0.87, pathCount: 1_000 }),
}));

const plan = { ...samplePlan(), name: 'Retire sooner' };
const PRIVATE_NOTE = 'He worries about her health';
let library: MemoryLibrary;
let decisions: MemoryDecisions;
let stored: PacketConfig | null;

beforeEach(async () => {
  await page.viewport(1280, 900);
  stored = null;
  library = new MemoryLibrary();
  library.firmProfile = { name: 'Hale & Co' };
  const json = JSON.stringify(plan);
  library.savePlan(json, library.addClient('Lee, Ann and Ben').id);
  const baseline = library.lockBaseline(plan.id, 'Agreed');
  if (!baseline.ok) throw new Error(baseline.reason);
  decisions = new MemoryDecisions(library);
  decisions.capture({
    baselineId: baseline.value.id,
    proposalPlanId: plan.id,
    scenarioId: 'current',
    scenarioLabel: 'Retire sooner',
    selection: { kind: 'current' },
    selectedPlanJson: json,
    status: 'accepted',
    rationale: 'They want to travel',
    advisorAnnotation: PRIVATE_NOTE,
    nextAction: '',
  });
});

function open(preset = '', changes: Partial<LibraryApi> = {}) {
  const packets: Partial<LibraryApi> = {
    loadPacketConfig: async () => answer(stored),
    setPacketConfig: async (_, config) => {
      const cleaned = sanitizePacketConfig(config);
      if (!cleaned) return refuse('invalid_input');
      stored = cleaned;
      return answer(cleaned);
    },
  };
  const desktop = {
    library: { ...library.api, ...decisions.api, ...packets, ...changes },
    printReportPdf: vi.fn<DesktopApi['printReportPdf']>(async ({ suggestedName = '' } = {}) => ({
      ok: true,
      path: '',
      name: suggestedName,
    })),
    exportDataFile: vi.fn<DesktopApi['exportDataFile']>(async () => refuse('write_error')),
  };
  const screen = <PacketScreen desktop={desktop as unknown as DesktopApi} />;
  render(
    <PagesProvider pages={collectPages([])}>
      <PlanStoreProvider store={new MemoryPlanStore()}>
        <ReportBrandingProvider branding={{ productName: 'Hale & Co' }}>
          <MemoryRouter initialEntries={[`/packet/${plan.id}${preset}`]}>
            <Routes>
              <Route path="/packet/:planId" element={screen} />
            </Routes>
          </MemoryRouter>
        </ReportBrandingProvider>
      </PlanStoreProvider>
    </PagesProvider>,
  );
  return desktop;
}

const FOR_RECORDS = '?preset=records';
const button = (name: string) => page.getByRole('button', { name, exact: true });
const box = (name: string | RegExp) => page.getByRole('checkbox', { name });
const heading = (name: string) => page.getByRole('heading', { name, exact: true });
const sheet = page.getByRole('article').first();

async function recommend(title: string) {
  await userEvent.fill(page.getByLabelText('Heading'), title);
  await userEvent.fill(page.getByLabelText('Text', { exact: true }), 'It fills the bracket.');
  await userEvent.click(button('Add recommendation'));
}

test('no packet for a client holds a private note, though the one for the records had it', async () => {
  open(FOR_RECORDS);
  await expect.element(page.getByText(PRIVATE_NOTE)).toBeVisible();
  await expect.element(page.getByText(/^This packet holds private notes/)).toBeVisible();
  const subtitle = 'Lee, Ann and Ben · For the firm’s records, not for the client';
  await expect.element(page.getByText(subtitle)).toBeVisible();
  await recommend('Convert $54,796');
  await userEvent.click(box('Accounts'));
  await userEvent.click(button('Save as firm default'));
  await expect.element(page.getByText(/^Saved as the firm default/)).toBeVisible();
  expect(JSON.stringify([stored, library.firmProfile])).not.toContain('meeting-decisions');

  await userEvent.click(button('Client'));
  await expect.element(sheet).toMatchTextContent('Convert $54,796');
  await expect.element(page.getByText(PRIVATE_NOTE)).not.toBeInTheDocument();
  // A stored selection from a backup may contain the block with the private notes.
  stored = { includedBlocks: ['household', 'meeting-decisions'], recommendations: [] };
  open();
  await expect.element(heading('Household')).toBeVisible();
  expect(page.getByText(PRIVATE_NOTE).elements()).toHaveLength(0);
  await expect.element(box('Meeting decisions')).not.toBeChecked();
});

test('a packet stays what it was until its file is there', async () => {
  const { printReportPdf } = open();
  const printing = Promise.withResolvers<Awaited<ReturnType<DesktopApi['printReportPdf']>>>();
  printReportPdf.mockReturnValue(printing.promise);
  await userEvent.click(button('Save as PDF'));
  await expect.poll(() => printReportPdf).toHaveBeenCalled();
  await userEvent.click(button('Records'));
  await userEvent.click(box('Meeting decisions'));
  expect(page.getByText(PRIVATE_NOTE).elements()).toHaveLength(0);
  printing.resolve({ ok: false, reason: 'canceled' });
  await expect.element(page.getByText(PRIVATE_NOTE)).toBeVisible();
});

test('an unreadable decision keeps the packet for the records back, and no other', async () => {
  const [decision] = decisions.decisions;
  if (!decision) throw new Error('No decision was captured');
  const listed = [decision, { ...decision, id: 'other', corrupted: true as const }];
  open(FOR_RECORDS, { listMeetingDecisions: async () => answer(listed) });
  await expect.element(page.getByText(/^One or more encrypted meeting decision/)).toBeVisible();
  await expect.element(button('Save as PDF')).toBeDisabled();
  await userEvent.click(button('Client'));
  await expect.element(heading('Household')).toBeVisible();
  await expect.element(button('Save as PDF')).toBeEnabled();
});

test('blocks of a newer version outlast every change, and what must be in stays in', async () => {
  stored = { includedBlocks: ['household', 'of-later'], recommendations: [] };
  open();
  await expect.element(page.getByText(/It also names of-later/)).toBeVisible();
  await expect.element(box('Please note')).toBeDisabled();
  await userEvent.click(box('Household').first());
  await expect.poll(() => stored?.includedBlocks).toEqual(['disclosures', 'of-later']);
  await expect.element(heading('Household')).not.toBeInTheDocument();
});

test('a removed recommendation can be put back, and one needs all its texts', async () => {
  open();
  await recommend('  ');
  const refusal = page.getByText('Advisor recommendations need a heading, body, and author.');
  await expect.element(refusal).toBeVisible();
  await recommend('First');
  await recommend('Second');
  await expect.element(page.getByLabelText('Author')).toHaveValue('Hale & Co');
  const headings = () => stored?.recommendations.map(({ heading }) => heading);
  await expect.poll(headings).toEqual(['First', 'Second']);
  await userEvent.click(button('Remove First'));
  await expect.poll(headings).toEqual(['Second']);
  await userEvent.click(button('Put back First'));
  await expect.poll(headings).toEqual(['First', 'Second']);
});

test('the firm keeps what was stored of it since the packet was opened', async () => {
  open();
  await expect.element(heading('Household')).toBeVisible();
  library.firmProfile = { name: 'Hale & Birch', logoAlt: 'A birch' };
  await userEvent.click(button('Save as firm default'));
  await expect
    .poll(() => library.firmProfile)
    .toMatchObject({ name: 'Hale & Birch', logoAlt: 'A birch', defaultPacket: {} });
});

test('a stored packet that cannot be read is not overwritten', async () => {
  const setPacketConfig = vi.fn();
  open('', { loadPacketConfig: async () => refuse('storage_error'), setPacketConfig });
  await userEvent.click(box('Assumptions'));
  await expect.element(page.getByText(/^What was stored of this packet/)).toBeVisible();
  await expect.element(heading('Assumptions')).not.toBeInTheDocument();
  expect(setPacketConfig).not.toHaveBeenCalled();
});

test('files are named after household and plan, and say for whom they are', async () => {
  const { printReportPdf, exportDataFile } = open();
  await userEvent.click(button('Save as PDF'));
  const title = `${plan.name} · Hale & Co`;
  const suggestedName = 'lee-ann-and-ben-retire-sooner-packet.pdf';
  await expect.element(page.getByText(`Packet saved to ${suggestedName}.`)).toBeVisible();
  expect(printReportPdf).toHaveBeenLastCalledWith({ suggestedName, title });

  printReportPdf.mockResolvedValue({ ok: false, reason: 'canceled' });
  await userEvent.click(button('Records'));
  await userEvent.click(button('Save as PDF'));
  await expect
    .poll(() => printReportPdf.mock.lastCall)
    .toEqual([{ suggestedName: 'lee-ann-and-ben-retire-sooner-records-packet.pdf', title }]);
  await expect.element(page.getByText(`Packet saved to ${suggestedName}.`)).toBeVisible();

  await userEvent.click(page.getByText('Export the figures'));
  await userEvent.click(button('Report model'));
  await expect
    .element(
      page.getByText(
        'Export failed (write_error). Is there enough room, and may you write there? Try another folder.',
      ),
    )
    .toBeVisible();
  const [model, options] = exportDataFile.mock.lastCall ?? [];
  expect(options?.suggestedName).toBe('lee-ann-and-ben-retire-sooner-report-model.json');
  expect(model).not.toContain(PRIVATE_NOTE);
});

test.each<[string, Partial<LibraryApi>]>([
  ['Could not load the plan (corrupted).', { loadPlan: async () => refuse('corrupted') }],
  ['This plan document is not valid plan JSON.', { loadPlan: async () => answer('{') }],
  [
    'The library could not be read, so this packet cannot be assembled.',
    { listPlans: () => Promise.reject(new Error()) },
  ],
])('says why there is no packet: %s', async (text, changes) => {
  open('', changes);
  await expect.element(page.getByText(text)).toBeVisible();
});
