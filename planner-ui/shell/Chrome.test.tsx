import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from '../kit/renderForTest.tsx';
import { Chrome } from './Chrome.tsx';

test('does not cover what a person reaches by keyboard', async () => {
  render(
    <MemoryRouter>
      <Chrome appVersion="1.0.0" />
      <div style={{ padding: '400px 0 3000px' }}>
        <button type="button">Reached</button>
      </div>
    </MemoryRouter>,
  );
  const button = await page.getByRole('button', { name: 'Reached' }).findElement();
  const bar = await page.getByRole('banner').findElement();
  // Scrolls until the bar covers the button.
  scrollBy(0, button.getBoundingClientRect().top - 10);
  button.focus();
  const ringTop = button.getBoundingClientRect().top - 5;
  expect(ringTop).toBeGreaterThanOrEqual(bar.getBoundingClientRect().bottom);
});

test.each([
  ['/plan/p1/report', 'Save as PDF…', 'Ann Lee'],
  ['/plan/p1/report/x', 'Ann Lee', 'Save as PDF…'],
  ['/packet/p1', 'Ann Lee', 'Save as PDF…'],
])('at %s, one place has “%s” and not “%s”', async (address, shown, hidden) => {
  vi.stubGlobal('desktop', {});
  render(
    <MemoryRouter initialEntries={[address]}>
      <Chrome appVersion="1.0.0" whoIsWorking={<span>Ann Lee</span>} />
    </MemoryRouter>,
  );
  await expect.element(page.getByText(shown)).toBeVisible();
  expect(page.getByText(hidden).elements()).toHaveLength(0);
});
