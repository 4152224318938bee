import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { noAnnuityBrokerage } from '../../examples/households/annuityPurchasesEstate.ts';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { InsightsPage } from './InsightsPage.tsx';

const runMonteCarlo = vi.hoisted(() => vi.fn());
vi.mock('../../plannerWorker/monteCarloClient.ts', () => ({ runMonteCarlo }));

test('markets that could not be simulated are tried again with the next preview', async () => {
  runMonteCarlo.mockRejectedValueOnce(new Error('The worker ended'));
  runMonteCarlo.mockResolvedValue({ successRate: 0.8, pathCount: 1_000 });
  await openPlan(noAnnuityBrokerage.build(), <InsightsPage />);
  const card = page.getByRole('article', { name: 'Preview dynamic spending guardrails' });
  const press = (name: string) => userEvent.click(card.getByRole('button', { name }));
  await press('Preview impact');
  await expect.element(card.getByText(/^Preview it again/)).toBeVisible();
  const markets = card.getByRole('definition').last();
  await expect.element(markets).toHaveTextContent('—');

  await press('Hide preview');
  await press('Preview impact');
  await expect.element(markets).toHaveTextContent('no change');
  expect(card.getByRole('alert').query()).toBeNull();
});
