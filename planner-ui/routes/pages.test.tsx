import { MemoryRouter, Route, Routes } from 'react-router';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { createEmptyPlan, type Plan } from '#engine/model/plan.ts';
import { PlanCtx } from '../form/planContext.ts';
import { render } from '../kit/renderForTest.tsx';
import { SectionRail } from '../workspace/SectionRail.tsx';
import { PlanRoutes } from './PlanRoutes.tsx';
import type { PageRecord } from './pageRecord.ts';
import { collectPages, PagesProvider } from './pages.tsx';

const screen = (text: string) => async () => () => <p>{text}</p>;

const PAGES: readonly PageRecord[] = [
  {
    kind: 'analysis',
    address: 'survivor',
    title: 'Survivor transition',
    rail: {
      group: 'Explore',
      place: 2,
      isFor: ({ household }) => household.filingStatus === 'marriedFilingJointly',
    },
    load: screen('Survivor'),
  },
  {
    kind: 'site',
    address: '/compare',
    title: 'Compare plans',
    rail: { group: 'Explore', place: 3 },
    load: screen('Compare'),
  },
  {
    kind: 'editor',
    address: 'assumptions',
    title: 'Assumptions',
    rail: { group: 'Enter', place: 1 },
    load: screen('Assumptions'),
  },
  {
    kind: 'analysis',
    address: 'assumptions-card',
    title: 'Assumptions card',
    partOf: 'assumptions',
    load: screen('Card'),
  },
  {
    kind: 'analysis',
    address: 'results',
    title: 'Old results',
    rail: { group: 'Explore', place: 9 },
    load: screen('Old'),
  },
  {
    kind: 'analysis',
    address: 'results',
    title: 'Results',
    rail: { group: 'Explore', place: 1 },
    load: screen('Results'),
  },
  { kind: 'sheet', address: 'report', title: 'Report', load: screen('The report, alone') },
];

function showRail(filingStatus: Plan['household']['filingStatus']) {
  const plan = createEmptyPlan();
  plan.household.filingStatus = filingStatus;
  const context = { plan, issues: [], saveState: 'saved' } as const;
  render(
    <MemoryRouter initialEntries={['/plan/ann/assumptions-card']}>
      <PagesProvider pages={collectPages(PAGES)}>
        <PlanCtx value={{ ...context, update: () => {}, discardPendingSave: () => {} }}>
          <SectionRail />
        </PlanCtx>
      </PagesProvider>
    </MemoryRouter>,
  );
}

test('the rail lists what the records say, for whom they say it', async () => {
  showRail('single');
  const links = page.getByRole('navigation').getByRole('link');
  const named = async (names: readonly string[]) =>
    expect.poll(() => links.elements().map(({ textContent }) => textContent)).toEqual(names);
  await named(['← My plans', 'Assumptions', 'Results', 'Compare plans']);
  const current = page.getByRole('link', { name: 'Assumptions' });
  await expect.element(current).toHaveAttribute('aria-current', 'page');
  const compare = page.getByRole('link', { name: 'Compare plans' });
  await expect.element(compare).toHaveAttribute('href', '/compare');
  showRail('marriedFilingJointly');
  await named(['← My plans', 'Assumptions', 'Results', 'Survivor transition', 'Compare plans']);
});

test('a sheet stands without the workspace', async () => {
  render(
    <MemoryRouter initialEntries={['/plan/ann/report']}>
      <PagesProvider pages={collectPages(PAGES)}>
        <Routes>
          <Route path="/plan/*" element={<PlanRoutes />} />
        </Routes>
      </PagesProvider>
    </MemoryRouter>,
  );
  await expect.element(page.getByText('The report, alone')).toBeVisible();
  expect(page.getByRole('navigation').elements()).toEqual([]);
});
