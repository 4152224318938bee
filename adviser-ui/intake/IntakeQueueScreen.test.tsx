import { MemoryRouter, Route, Routes } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answer } from '#archive-parser/records/answers.ts';
import type { ListedHouseholdMapAction } from '#archive-parser/records/householdMaps/householdMapActionRules.ts';
import { sampleIntake, sampleReturn } from '#archive-parser/records/testing/sampleIntake.ts';
import { SCHWAB_FILE } from '#engine/imports/testing/brokerFiles.ts';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import type { DesktopApi, IntakeSource, IntakeSourceAnswer } from '#window-bridge/desktopApi.ts';
import { setActiveLibraryClient } from '../library/activeClient.ts';
import { MemoryLibrary } from '../library/testing/memoryLibrary.ts';
import { IntakeScreen } from './IntakeScreen.tsx';

let library: MemoryLibrary;
let callahan: string;
let chosen: IntakeSourceAnswer | Promise<IntakeSourceAnswer>;

beforeEach(() => {
  library = new MemoryLibrary();
  library.addClient('Abbott, Helen');
  callahan = library.addClient('Callahan, Maureen').id;
  setActiveLibraryClient(callahan);
});

function start(address = '/intake', email = 'jordan@hale.test') {
  const acting = { accountId: 'j', displayName: 'Jordan Hale', email };
  const desktop = {
    library: library.api,
    intake: library.intake,
    adviser: {
      getState: async () =>
        answer({ acting: email ? acting : null, known: [], libraryKind: 'firm' }),
    },
    openIntakeSource: async () => chosen,
  } as unknown as DesktopApi;
  vi.stubGlobal('desktop', desktop);
  render(
    <MemoryRouter initialEntries={[address]}>
      <Routes>
        <Route path="/intake/:sessionId?" element={<IntakeScreen desktop={desktop} />} />
      </Routes>
    </MemoryRouter>,
  );
}

const file = (name: string, content: string): IntakeSourceAnswer => ({
  ok: true,
  source: { kind: 'text', name, content, sha256: 'a'.repeat(64), bytes: content.length },
});
const binary = (name: string, format: 'pdf' | 'unknown'): IntakeSourceAnswer => ({
  ok: true,
  source: {
    ...({ kind: 'binary', name, format, sha256: 'a'.repeat(64), bytes: 1 } as const),
    data: new Uint8Array(1),
  } satisfies IntakeSource,
});

const { click } = userEvent;
const button = (name: string | RegExp) => page.getByRole('button', { name });
const says = (text: string | RegExp) => expect.element(page.getByText(text)).toBeVisible();

test('a broker’s file becomes an intake of the household that is open in the library', async () => {
  chosen = file('positions.csv', SCHWAB_FILE);
  start();
  await click(button('New intake'));
  await expect
    .element(page.getByRole('combobox', { name: 'Client' }))
    .toHaveValue('Callahan, Maureen');
  await click(button('Choose a file…'));
  await expect.element(page.getByRole('heading', { name: 'Callahan, Maureen' })).toBeVisible();
  expect(library.intakes[0]).toMatchObject({ clientId: callahan, sourceName: 'positions.csv' });
  expect(library.plans.size).toBe(0);
});

test('for a household that takes no intakes, no other one is chosen', async () => {
  const { id } = library.addClient('Zink, Adam');
  await library.api.archiveClient?.(id);
  start(`/intake?clientId=${id}`);
  await expect.element(page.getByRole('combobox', { name: 'Client' })).toHaveValue('');
  await expect.element(button('Choose a file…')).toBeDisabled();
});

test('a file that cannot be read says so in the card, which keeps what was chosen', async () => {
  start(`/intake?clientId=${callahan}`);
  await click(button(/^ProjectionLab export/));
  chosen = binary('statement.pdf', 'pdf');
  await click(button('Choose a file…'));
  await says(
    '“statement.pdf” is a PDF document, and ProjectionLab export expects a text file (CSV or JSON). Choose a different file, or start again and choose PDF document.',
  );
  chosen = binary('accounts.xlsx', 'unknown');
  await click(button('Choose a file…'));
  await says(/^“accounts\.xlsx” is not a text file — its bytes are binary/);
  chosen = file('cut.json', '{');
  await click(button('Choose a file…'));
  await expect.element(page.getByText(/accounts\.xlsx/)).not.toBeInTheDocument();
  await expect.element(button(/^ProjectionLab export/)).toHaveAttribute('aria-pressed', 'true');
  chosen = { ok: false, reason: 'canceled' };
  await click(button('Choose a file…'));
  await expect.element(page.getByRole('alert')).toBeEmptyDOMElement();
  expect(library.intakes).toEqual([]);
});

test('a return is typed in, with what the firm asks for', async () => {
  const [role, requirement] = ['primary', 'required'] as const;
  const field = { id: 'a', label: 'Retirement age', role, key: 'retirementAge', requirement };
  library.intakeTemplates = [
    {
      id: 'full',
      name: 'Full service',
      serviceModel: '',
      fields: [{ ...field, defaultValue: '67' }],
    },
  ];
  start(`/intake?clientId=${callahan}`);
  await userEvent.selectOptions(page.getByRole('combobox', { name: 'Template' }), 'full');
  await click(button(/^Form 1040/));
  await click(button('Enter the lines'));
  await click(button('Review the values'));
  await says('Select your state of residence. It drives the state-tax estimate.');
  await userEvent.selectOptions(page.getByRole('combobox', { name: 'State of residence' }), 'OH');
  await page.getByLabelText('Wages (line 1a)').fill('142000');
  await click(button('Review the values'));
  await says('Firm default');
  expect(library.intakes[0]).toMatchObject({ sourceSha256: '', templateId: 'full' });
});

test('only what has incomes renews a plan, and the plan belongs to the client', async () => {
  const plan = createEmptyPlan({ name: 'Retire in 2031' });
  library.savePlan(JSON.stringify(plan), callahan);
  start(`/intake?clientId=${callahan}`);
  await click(button('Refresh a plan'));
  await expect.element(page.getByRole('combobox', { name: 'Plan' })).toHaveValue(plan.id);
  await expect.element(button(/^Broker positions/)).not.toBeInTheDocument();
  await userEvent.click(page.getByRole('combobox', { name: 'Client' }));
  await userEvent.keyboard('Abbott{Enter}');
  await expect.element(page.getByRole('combobox', { name: 'Plan' })).toBeDisabled();
});

test('work that was stopped leads nowhere', async () => {
  let choose = (_: IntakeSourceAnswer) => {};
  chosen = new Promise((resolve) => {
    choose = resolve;
  });
  start(`/intake?clientId=${callahan}`);
  await click(button('Choose a file…'));
  await click(button('Stop'));
  choose(file('positions.csv', SCHWAB_FILE));
  await says('What clients bring waits here until it has become a plan. Nothing has come in yet.');
  await expect.element(button('Choose a file…')).toBeEnabled();
  expect(library.intakes).toEqual([]);
});

test('whoever types a return is not led away by a file that was still being read', async () => {
  const { promise, resolve } = Promise.withResolvers<IntakeSourceAnswer>();
  chosen = promise;
  start(`/intake?clientId=${callahan}`);
  await click(button('Choose a file…'));
  await click(button(/^Form 1040/));
  await click(button('Enter the lines'));
  resolve(file('positions.csv', SCHWAB_FILE));
  await page.getByLabelText('Wages (line 1a)').fill('142000');
  await expect.element(button('Review the values')).toBeEnabled();
  expect(library.intakes).toEqual([]);
});

test('the queue has the work on top, filters it, and deletes after asking', async () => {
  const add = (clientId: string, sourceName: string) => {
    const added = library.addIntake({ ...sampleIntake(clientId, sampleReturn()), sourceName });
    return added.ok ? added.value.id : '';
  };
  add(callahan, 'damaged.csv');
  library.intakes = library.intakes.map((one) => ({ ...one, corrupted: true }));
  add(callahan, 'first.csv');
  await library.intake.updateSession(add(callahan, 'second.csv'), { status: 'closed' });
  start();
  await says('1 to decide, 3 in all');
  const rows = page.getByRole('grid').getByRole('row');
  await expect.element(rows.nth(1).getByText('first.csv')).toBeVisible();
  await expect.element(rows.nth(3).getByText('This intake cannot be read')).toBeVisible();
  await userEvent.selectOptions(page.getByRole('combobox', { name: 'Status' }), 'closed');
  await expect.element(rows.nth(1).getByText('second.csv')).toBeVisible();
  await click(button('Delete the intake of Callahan, Maureen'));
  await click(page.getByRole('dialog').getByRole('button', { name: 'Delete intake' }));
  await says('No intake has this status.');
  expect(library.intakes.map(({ sourceName }) => sourceName)).toEqual(['first.csv', 'damaged.csv']);
});

test('a queue that cannot be read is not an empty one', async () => {
  library.intake.listSessions = () => Promise.reject(new Error('closed'));
  start();
  await says('The intake queue could not be read. Reopen the library and try again.');
  await expect.element(page.getByText(/Nothing has come in yet/)).not.toBeInTheDocument();
});

test('an intake leads to what is still to be asked of its client', async () => {
  const plan = createEmptyPlan();
  library.savePlan(JSON.stringify(plan), callahan);
  library.addIntake(sampleIntake(callahan));
  const action = { clientId: callahan, status: 'open' } as ListedHouseholdMapAction;
  const settled = { ...action, status: 'done' } as const;
  library.followUps = [action, action, settled, { ...action, corrupted: true }];
  start();
  await expect
    .element(page.getByRole('link', { name: '2 open discovery follow-ups' }))
    .toHaveAttribute('href', `/household-map/${plan.id}`);
});

test('an adviser whom nobody knows is asked first', async () => {
  start('/intake', '');
  await click(button('New intake'));
  await expect.element(page.getByRole('heading', { name: 'Who is working' })).toBeVisible();
  await expect.element(button('Choose a file…')).not.toBeInTheDocument();
});
