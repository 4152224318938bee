/*
 * Checks how the error boundary treats a page whose code cannot be loaded, as against one that
 * throws while rendering. Reloads are caught as navigation events and cancelled, so they can be
 * counted without losing the test page.
 */
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from '../kit/renderForTest.tsx';
import { RouteErrorBoundary } from './RouteErrorBoundary.tsx';

const reload = vi.fn((event: NavigateEvent) => event.preventDefault());

beforeEach(() => {
  // A reload remembered from one test must not affect the next.
  sessionStorage.clear();
  reload.mockClear();
  // React logs errors that a boundary catches, which would clutter the output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  navigation.addEventListener('navigate', reload);
});

afterEach(() => {
  navigation.removeEventListener('navigate', reload);
  vi.restoreAllMocks();
});

function FailingPage({ message }: { readonly message: string }): never {
  throw new Error(message);
}

function fail(message: string) {
  render(
    <MemoryRouter>
      <RouteErrorBoundary>
        <FailingPage message={message} />
      </RouteErrorBoundary>
    </MemoryRouter>,
  );
}

test('reloads the window once for a page that an update has replaced, and then says so', async () => {
  const missing = 'Failed to fetch dynamically imported module: https://app/ResultsPage.js';
  fail(missing);
  await expect.element(page.getByRole('status', { name: 'Loading' })).toBeVisible();
  expect(reload).toHaveBeenCalledOnce();
  // Rendering again stands for the page after its reload. The count below stays at one, which
  // rules out an endless loop.
  fail(missing);
  await expect.element(page.getByText(/^Part of the app failed to load/)).toBeVisible();
  expect(reload).toHaveBeenCalledOnce();
});

test('shows what went wrong on a page that fails, and does not reload by itself', async () => {
  fail('No such account');
  await expect.element(page.getByText(/^This page hit an unexpected error/)).toBeVisible();
  await expect.element(page.getByText('No such account')).toBeVisible();
  expect(reload).not.toHaveBeenCalled();
  // The button still reloads when asked.
  await page.getByRole('button', { name: 'Reload' }).click();
  expect(reload).toHaveBeenCalledOnce();
});
