import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { exampleCouple } from '../../examples/households/exampleCouple.ts';
import { headlineMcRun } from '../../headline/successRate.ts';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { MonteCarloPage } from './MonteCarloPage.tsx';

const answer = page.getByText(/^In [\d,]+ of 1,000 markets, the money lasts to 2059$/);
const outdated = page.getByText('From before your last change.').first();
const choose = (name: RegExp) => userEvent.click(page.getByRole('button', { name }));

test('answers for the headline, and keeps its answer while other markets are tried', async () => {
  const open = await openPlan(exampleCouple.build(), <MonteCarloPage />);
  await expect.element(answer).toBeVisible();
  const headline = answer.element().textContent;
  const { rate } = await headlineMcRun(open.plan);
  expect(headline).toContain(`In ${Math.round(rate * 1_000)} of`);

  await choose(/^Stress test/);
  await expect.element(page.getByText(/^Year one is 2026,/)).toBeVisible();
  await expect.element(outdated).toBeVisible();
  expect(answer.element().textContent).toBe(headline);
  await expect.element(outdated).not.toBeInTheDocument();
  expect(answer.element().textContent).not.toBe(headline);
  const otherMarkets = page.getByText(/^This is for the markets that you chose/);
  await expect.element(otherMarkets).toBeVisible();

  const { calls } = vi.spyOn(Worker.prototype, 'postMessage').mock;
  await choose(/^Smooth randomness/);
  await expect.element(page.getByText(headline ?? '')).toBeVisible();
  await expect.element(otherMarkets).not.toBeInTheDocument();
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect(calls).toHaveLength(0);

  open.context?.update((plan) => {
    plan.expenses.baseAnnual *= 2;
  });
  await expect.element(outdated).toBeVisible();
  await expect.element(outdated).not.toBeInTheDocument();
  await expect.element(page.getByText('This plan depletes in many markets.')).toBeVisible();
});
