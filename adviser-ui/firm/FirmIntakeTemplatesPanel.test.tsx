import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { refuse } from '#archive-parser/records/answers.ts';
import type { FirmIntakeTemplate } from '#archive-parser/records/firm/intakeTemplateRules.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { MemoryLibrary } from '../library/testing/memoryLibrary.ts';
import { FirmIntakeTemplatesPanel } from './FirmIntakeTemplatesPanel.tsx';
import { FIRM_INTAKE_TEMPLATES_UPDATED_EVENT } from './intakeTemplatesUpdated.ts';

const stored = (name: string): FirmIntakeTemplate => ({
  id: name,
  name,
  serviceModel: '',
  fields: [],
});

let library: MemoryLibrary;

beforeEach(() => {
  library = new MemoryLibrary();
});

function open(changes: Partial<LibraryApi> = {}) {
  const onNotice = vi.fn();
  const api = { ...library.api, ...changes } as LibraryApi;
  render(<FirmIntakeTemplatesPanel library={api} onNotice={onNotice} />);
  return expect.poll(() => onNotice.mock.lastCall?.[0]);
}

const button = (name: string) => page.getByRole('button', { name, exact: true });
const save = button('Save intake templates');
const names = () => library.intakeTemplates.map(({ name }) => name);

async function addNamed(name: string): Promise<void> {
  await userEvent.click(button('Add template'));
  await userEvent.fill(page.getByLabelText('Template name').last(), name);
  await userEvent.click(button('Remove field').last());
}

async function deleteFirst(): Promise<void> {
  await userEvent.click(button('Delete template').first());
  await userEvent.click(page.getByRole('dialog').getByRole('button', { name: 'Delete template' }));
}

test('a template is stored once nothing is wrong with it, and the intake hears of it', async () => {
  const onUpdated = vi.fn();
  addEventListener(FIRM_INTAKE_TEMPLATES_UPDATED_EVENT, onUpdated, { once: true });
  const told = open();
  await userEvent.click(button('Add template'));
  await expect.element(page.getByText('Every template needs a name.')).toBeVisible();
  await expect.element(save).toBeDisabled();
  await userEvent.fill(page.getByLabelText('Template name'), 'New client');
  await userEvent.fill(page.getByLabelText('Label', { exact: true }), 'State');
  await userEvent.selectOptions(page.getByLabelText('Asked of'), 'Household');
  const field = page.getByLabelText(/^Plan field/);
  const unknown = page.getByText('No plan has this field.');
  await userEvent.fill(field, 'birthday');
  await expect.element(unknown).toBeVisible();
  await userEvent.fill(field, 'state');
  await expect.element(page.getByText('household.state', { exact: true })).toBeVisible();
  await expect.element(unknown).not.toBeInTheDocument();
  await userEvent.click(page.getByLabelText('Set a firm default for State'));
  await userEvent.click(save);
  await told.toBe('Intake templates saved.');
  // The firm default was switched on but left empty, so it is stored as an empty text.
  expect(library.intakeTemplates).toMatchObject([
    { name: 'New client', fields: [{ role: 'household', key: 'state', defaultValue: '' }] },
  ]);
  expect(onUpdated).toHaveBeenCalledOnce();
});

test('one is deleted from what is stored, and not from what is typed', async () => {
  library.intakeTemplates = [stored('One'), stored('Two')];
  const told = open();
  await userEvent.click(page.getByText('Two'));
  await userEvent.fill(page.getByLabelText('Template name').last(), 'Typed');
  await userEvent.click(page.getByText('One'));
  await deleteFirst();
  await told.toMatch(/^Intake template deleted\./);
  expect(names()).toEqual(['Two']);
  await expect.element(page.getByRole('heading', { name: 'Two' })).toBeVisible();
});

test('damaged templates give way to new ones, but only to a save', async () => {
  const told = open({ getFirmIntakeTemplates: async () => refuse('corrupted') });
  await expect
    .element(page.getByText(/^Your firm’s intake templates could not be read on/))
    .toBeVisible();
  await addNamed('New');
  await deleteFirst();
  await told.toMatch(/there is nothing to delete FROM/);
  expect(names()).toEqual([]);
  await userEvent.click(save);
  await told.toBe('Intake templates saved.');
  expect(names()).toEqual(['New']);
  expect(page.getByText(/could not be read/).query()).toBeNull();
});

test('templates that could not be read for another reason are kept', async () => {
  library.intakeTemplates = [stored('Old')];
  let isClosed = true;
  const told = open({
    getFirmIntakeTemplates: async () =>
      isClosed ? refuse('storage_error') : { ok: true, value: library.intakeTemplates },
  });
  await expect.element(page.getByText(/could not be read just now/)).toBeVisible();
  await addNamed('New');
  await userEvent.click(save);
  await told.toBe('Could not read the saved intake templates (storage_error).');
  expect(names()).toEqual(['Old']);
  isClosed = false;
  await userEvent.click(save);
  await told.toBe('Intake templates saved.');
  expect(names()).toEqual(['Old', 'New']);
});
