import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answer, refuse } from '#archive-parser/records/answers.ts';
import { BUILT_IN_HOUSEHOLD_MAP_STENCILS } from '#archive-parser/records/householdMaps/builtInStencils.ts';
import type { HouseholdMapStencil } from '#archive-parser/records/householdMaps/stencilRules.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { HouseholdMapStencilsPanel } from './HouseholdMapStencilsPanel.tsx';

const [starter] = BUILT_IN_HOUSEHOLD_MAP_STENCILS as readonly [HouseholdMapStencil];

function open(changes: Partial<LibraryApi>) {
  const onNotice = vi.fn();
  const library = {
    listHouseholdMapStencils: async () => answer([]),
    listBuiltInHouseholdMapStencils: async () => answer([starter]),
    ...changes,
  } as LibraryApi;
  render(<HouseholdMapStencilsPanel library={library} onNotice={onNotice} />);
  return expect.poll(() => onNotice.mock.lastCall?.[0]);
}

const button = (name: string | RegExp) => page.getByRole('button', { name });

test('a starter is copied with its prompts, and the copy is saved in the order that it is given', async () => {
  const copy = { ...starter, id: 'own', revision: 1 };
  const createHouseholdMapStencil = vi.fn<LibraryApi['createHouseholdMapStencil']>(async () =>
    answer(copy),
  );
  const updateHouseholdMapStencil = vi.fn<LibraryApi['updateHouseholdMapStencil']>(async () =>
    answer({ ...copy, revision: 2 }),
  );
  const told = open({ createHouseholdMapStencil, updateHouseholdMapStencil });
  await userEvent.click(button(/^Copy built-in starter/));
  await told.toMatch(/^Copied “Business owner”/);
  const { name, persona, description, prompts } = starter;
  expect(createHouseholdMapStencil).toHaveBeenCalledWith({ name, persona, description, prompts });
  await expect.element(page.getByLabelText('Stencil name')).toHaveFocus();

  await userEvent.click(button(/^Move down/).first());
  await expect.element(button(`Move down ${prompts[0]?.label}`)).toHaveFocus();
  await userEvent.click(button('Save stencil'));
  await told.toBe('Discovery stencil saved.');
  const [id, saved] = updateHouseholdMapStencil.mock.lastCall ?? [];
  expect([id, saved?.expectedRevision]).toEqual(['own', 1]);
  expect(saved?.prompts.slice(0, 2)).toEqual([prompts[1], prompts[0]]);
});

test('stencils that cannot be read are not written over', async () => {
  open({ listHouseholdMapStencils: async () => refuse('corrupted') });
  await expect.element(page.getByText(/not an empty stencil list/)).toBeVisible();
  await expect.element(button('Add discovery stencil')).toBeDisabled();
  await expect.element(button(/^Copy built-in starter/)).toBeDisabled();
});
