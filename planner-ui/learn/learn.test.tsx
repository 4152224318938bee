import type { ReactNode } from 'react';
import { MemoryRouter, useLocation } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from '../kit/renderForTest.tsx';
import type { PlanPage } from '../routes/pageRecord.ts';
import { collectPages, PagesProvider } from '../routes/pages.tsx';
import type { LearnArticle } from './articleTypes.ts';
import { sharedBodies } from './bodyLoaders.ts';
import { LearnAboutScreen } from './LearnAboutScreen.tsx';
import { LearnLink } from './LearnLink.tsx';
import { readableFigures } from './ProvenancePanel.tsx';

function article(slug: string, more: Partial<LearnArticle> = {}): LearnArticle {
  const title = slug.toUpperCase();
  return {
    slug,
    title,
    description: '',
    category: '',
    relatedArticles: [],
    sourceUrls: [],
    review: 'stable',
    lastReviewed: '2026-06-01',
    isPlanned: false,
    ...more,
  };
}

vi.mock('./registry.ts', async () => {
  const { learningCenterOf } = await import('./learningCenter.ts');
  const articles = [
    article('planned', { isPlanned: true, priority: 'start' }),
    article('b'),
    article('a'),
    article('core', { priority: 'core' }),
  ];
  return learningCenterOf({ articles, categories: [], featuredSlugs: [] });
});

const scenarios: PlanPage = {
  kind: 'analysis',
  address: 'scenarios',
  title: 'Scenarios',
  articles: ['planned', 'b', 'a', 'unwritten', 'core'],
  load: async () => () => null,
};

function OnScenarios({ children }: { readonly children: ReactNode }) {
  return (
    <PagesProvider pages={collectPages([scenarios])}>
      <MemoryRouter initialEntries={['/plan/ann/scenarios?year=2030#top']}>{children}</MemoryRouter>
    </PagesProvider>
  );
}

function Address() {
  const { pathname, hash, state } = useLocation();
  return <output>{JSON.stringify([pathname + hash, state])}</output>;
}

test('leads to an article, which can lead back', async () => {
  render(
    <OnScenarios>
      <LearnLink slug="a" anchor="limits" label="Read" />
      <LearnLink slug="unwritten" label="Never shown" />
      <Address />
    </OnScenarios>,
  );
  await userEvent.click(page.getByRole('link', { name: 'Read' }));
  const from = { learnFrom: '/plan/ann/scenarios?year=2030', learnFromLabel: 'Scenarios' };
  await expect
    .element(page.getByRole('status'))
    .toHaveTextContent(JSON.stringify(['/learn/a#limits', from]));
  expect(page.getByRole('link').elements()).toHaveLength(1);
});

test('lists what explains a screen, planned articles last', async () => {
  render(
    <OnScenarios>
      <LearnAboutScreen exclude={['b']} />
    </OnScenarios>,
  );
  await expect.element(page.getByRole('region', { name: 'Learn about this screen' })).toBeVisible();
  const titles = page
    .getByRole('link')
    .elements()
    .map(({ textContent }) => textContent);
  expect(titles).toEqual(['CORE →', 'A →', 'PLANNED →']);
});

test('figures of the law name dates as people do, and leave addresses as they are', () => {
  const address = 'https://example.gov/2026-06-30.csv';
  expect(readableFigures(`As of 2026-06-30 (${address})`)).toBe(`As of June 30, 2026 (${address})`);
});

test('fetches the body of an article once, and again only after a failure', async () => {
  const load = vi.fn(async () => []).mockRejectedValueOnce(new Error('Offline'));
  const bodyOf = sharedBodies(new Map([['a', load]]));
  const failed = bodyOf('a');
  expect(bodyOf('a')).toBe(failed);
  await expect(failed).rejects.toThrow('Offline');
  const body = bodyOf('a');
  expect(await body).toEqual([]);
  expect(bodyOf('a')).toBe(body);
  expect(load).toHaveBeenCalledTimes(2);
  expect(await bodyOf('unknown')).toBeUndefined();
});
