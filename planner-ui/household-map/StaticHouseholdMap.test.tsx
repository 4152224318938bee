/*
 * Renders the static map in a real browser, first fitted to a width and with amounts, then with
 * amounts hidden.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { exampleOf } from '../examples/testing/exampleOf.ts';
import { render } from '../kit/renderForTest.tsx';
import { StaticHouseholdMap } from './StaticHouseholdMap.tsx';

/**
 * Locators search anew at each use, so both still work after the second render.
 */
const drawing = page.getByRole('group', { name: 'Household map diagram' });
const mortgage = page.getByRole('row', { name: /^Mortgage/ });

test('a map on paper fits its page, and says everything in words too', async () => {
  await page.viewport(1100, 900);
  const plan = exampleOf('example-couple');
  const show = render(<StaticHouseholdMap plan={plan} fitWidthPx={640} variant="packet" />);
  await expect.element(page.getByText(/^As entered: assets \$2,525,000/)).toBeVisible();
  const { width } = (await drawing.findElement()).getBoundingClientRect();
  // With 0 digits, the width may differ from 640 by less than half a pixel.
  expect(width).toBeCloseTo(640, 0);
  await expect.element(mortgage).toMatchTextContent('$180,000 owed');

  show(<StaticHouseholdMap plan={plan} hideAmounts />);
  await expect.element(page.getByText('Amounts hidden')).toBeVisible();
  await expect.element(mortgage).toMatchTextContent('hidden');
  // Searches the whole document, so an amount left in either the drawing or the list fails the
  // test.
  expect(document.body.textContent).not.toMatch(/\$\d/);
});
