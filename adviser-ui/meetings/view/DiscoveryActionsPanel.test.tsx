import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { refuse } from '#archive-parser/records/answers.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { MemoryHouseholdMaps } from '../../household-map/testing/memoryHouseholdMaps.ts';
import { DiscoveryActionsPanel } from './DiscoveryActionsPanel.tsx';

let maps: MemoryHouseholdMaps;

beforeEach(async () => {
  maps = new MemoryHouseholdMaps();
  const texts = { detail: '', sourceLabel: 'Retiree', asOfIso: null };
  for (const title of ['Will?', 'Pension?']) {
    const nodeKey = `stencil:${title}`;
    await maps.api.createHouseholdMapAction({ ...texts, clientId: 'lee', nodeKey, title });
  }
});

function open(changes: Partial<LibraryApi> = {}) {
  render(
    <MemoryRouter>
      <DiscoveryActionsPanel
        library={{ ...maps.api, ...changes } as LibraryApi}
        clientId="lee"
        planId="plan"
      />
    </MemoryRouter>,
  );
}

const row = (text: string) => page.getByRole('listitem').filter({ hasText: text });
const done = (text: string) => row(text).getByRole('button', { name: 'Mark done' });

test('a follow-up is closed at the table, unless somebody else has changed it', async () => {
  open();
  await userEvent.click(page.getByText('Discovery follow-ups (2)'));
  await expect.element(row('Will?')).toMatchTextContent('Will? · stencil:Will? · Retiree');
  await userEvent.click(done('Will?'));
  await expect.element(page.getByText('Discovery follow-ups (1)')).toBeVisible();

  const other = [...maps.actions.values()].find(({ title }) => title === 'Pension?');
  await maps.api.updateHouseholdMapAction(other?.id ?? '', { expectedRevision: 1, detail: 'New' });
  await userEvent.click(done('Pension?'));
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('Another change updated this follow-up. The latest copy has been reloaded.');
  await userEvent.click(done('Pension?'));
  await expect
    .element(page.getByText('No open discovery follow-ups for this household.'))
    .toBeVisible();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('follow-ups that cannot be read are not none', async () => {
  open({ listHouseholdMapActions: async () => refuse('storage_error') });
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('The encrypted library is unavailable for this follow-up.');
  await expect.element(page.getByText(/^No open/)).not.toBeInTheDocument();
});
