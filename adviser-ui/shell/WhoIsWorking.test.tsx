import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { answer } from '#archive-parser/records/answers.ts';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import type { SitePage } from '#planner-ui/routes/pageRecord.ts';
import { collectPages, PagesProvider } from '#planner-ui/routes/pages.tsx';
import { Chrome } from '#planner-ui/shell/Chrome.tsx';
import type { AdviserApi } from '#window-bridge/adviserApi.ts';
import { WhoIsWorking } from './WhoIsWorking.tsx';

const ENTRIES = {
  clients: ['Library', 'Intake'],
  monitoring: ['Scan', 'Review queue', 'Annual reviews'],
  office: ['Records', 'Firm', 'Settings'],
  reading: ['Examples', 'Learn'],
} as const;

const ALL_PAGES = Object.entries(ENTRIES).flatMap(([group, labels]) =>
  labels.map(
    (label, place): SitePage => ({
      kind: 'site',
      address: `/${label}`,
      title: label,
      navigation: { label, group: group as keyof typeof ENTRIES, place },
      load: async () => () => null,
    }),
  ),
);

const adviser = {
  getState: async () =>
    answer({
      acting: { accountId: 'm', displayName: 'Maximiliana '.repeat(7), email: 'm@firm.example' },
      known: [],
      libraryKind: 'firm',
    }),
} as Pick<AdviserApi, 'getState'> as AdviserApi;

test.each([
  ['/', 'link', /^Maximiliana/],
  ['/plan/p1/report', 'button', 'Save as PDF…'],
] as const)('the top line of %s is one line at 1,280 px', async (address, role, name) => {
  vi.stubGlobal('desktop', {});
  await page.viewport(1280, 800);
  render(
    <MemoryRouter initialEntries={[address]}>
      <PagesProvider pages={collectPages(ALL_PAGES)}>
        {/* Leaves room for a scroll bar, because a page under test has none. */}
        <div style={{ width: 1265 }}>
          <Chrome appVersion="0.10.0" whoIsWorking={<WhoIsWorking adviser={adviser} />} />
        </div>
      </PagesProvider>
    </MemoryRouter>,
  );
  await expect.element(page.getByRole('banner').getByRole(role, { name })).toBeVisible();
  await document.fonts.ready;
  const middles = [...document.querySelectorAll('header :is(a, button)')].map((target) => {
    const { top, bottom } = target.getBoundingClientRect();
    return Math.round((top + bottom) / 2);
  });
  expect(middles).toHaveLength(10 + 1 + 3);
  expect(new Set(middles).size).toBe(1);
});
