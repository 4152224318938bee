import type { ReactNode } from 'react';
import { MemoryRouter } from 'react-router';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from '../kit/renderForTest.tsx';
import { PlanStoreProvider } from '../plans/PlanStoreProvider.tsx';
import { MemoryPlanStore } from '../plans/testing/memoryPlanStore.ts';
import type { SitePage } from '../routes/pageRecord.ts';
import { collectPages, PagesProvider } from '../routes/pages.tsx';
import { PlanLine } from './PlanLine.tsx';

const site = (address: `/${string}`, facts: Partial<SitePage>): SitePage => ({
  kind: 'site',
  title: address,
  address,
  load: async () => () => null,
  ...facts,
});
const PAGES = collectPages([
  site('/taxes/:planId', { planWay: { label: 'Taxes', place: 2 } }),
  site('/talks/:planId', { planWay: { label: 'Talks', place: 1 } }),
  site('/letter/:letterId', { partOf: '/taxes/:planId' }),
]);
const LEE = { name: 'Lee family', address: '/?clientId=lee' };

function show(address: string, line: ReactNode) {
  const store = Object.assign(new MemoryPlanStore(), {
    ownerOf: async (id: string) => (id === 'p1' ? { planName: 'Early', client: LEE } : null),
  });
  render(
    <PagesProvider pages={PAGES}>
      <PlanStoreProvider store={store}>
        <MemoryRouter initialEntries={[address]}>{line}</MemoryRouter>
      </PlanStoreProvider>
    </PagesProvider>,
  );
}

const breadcrumb = page.getByRole('navigation', { name: 'Breadcrumb' });
const ways = page.getByRole('navigation', { name: 'Pages of this plan' });
const marked = () => ways.element().querySelector('[aria-current]')?.textContent;

test('a page about a plan names its client, and leads to the other pages of that plan', async () => {
  show('/letter/1', <PlanLine planId="p1" />);
  await expect.element(breadcrumb).toHaveTextContent('My plans / Lee family / Early');
  await expect.element(ways).toHaveTextContent('PlanTalksTaxes');
  await expect
    .element(ways.getByRole('link', { name: 'Talks' }))
    .toHaveAttribute('href', '/talks/p1');
  expect(marked()).toBe('Taxes');
});

test('on the plan itself, the name that is being typed is no link', async () => {
  show('/plan/p1/household', <PlanLine planId="p1" planName="Earl" />);
  await expect.element(breadcrumb).toHaveTextContent('My plans / Lee family / Earl');
  await expect.element(page.getByRole('link', { name: 'Earl' })).not.toBeInTheDocument();
  expect(marked()).toBe('Plan');
});

test.each([
  ['gone', LEE],
  // Another client's plan has the id now.
  ['p1', { name: 'Kim family', address: '/?clientId=kim' }],
])('a paper that has outlived its plan %s still names the client', async (planId, client) => {
  show('/letter/1', <PlanLine planId={planId} client={client} />);
  await expect.element(breadcrumb).toHaveTextContent(`My plans / ${client.name} / Deleted plan`);
  await expect.element(ways).not.toBeInTheDocument();
});
