import { useState } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { exampleOf } from '../../examples/testing/exampleOf.ts';
import { PrivacyProvider, usePrivacy } from '../../workspace/privacy.tsx';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { HouseholdMapPage } from './HouseholdMapPage.tsx';

const totals = page.getByRole('status');
const box = (name: string | RegExp) =>
  page.getByRole('group', { name: /^Household map diagram/ }).getByRole('link', { name });
const attention = page.getByRole('region', { name: 'What needs attention' });

beforeEach(() => page.viewport(1280, 900));

test('focus and groups say what is shown, and how to see all of it again', async () => {
  await openPlan(exampleOf('example-couple'), <HouseholdMapPage />);
  await expect
    .element(totals)
    .toHaveTextContent('As entered: assets $2,525,000 · debts $180,000 · net $2,345,000');
  await expect
    .element(box(/^Mortgage/))
    .toHaveAttribute('href', expect.stringMatching(/\/accounts$/));

  await userEvent.selectOptions(page.getByRole('combobox', { name: 'Focus on' }), 'Sam');
  await expect.element(totals).toMatchTextContent(/^As entered for Sam: assets /);
  await expect
    .element(attention)
    .toMatchTextContent('Listed for Sam; clear Focus to see the whole household.');

  await userEvent.click(page.getByRole('checkbox', { name: 'Property and debts' }));
  await expect.element(totals).toMatchTextContent(/^As entered for the items shown: /);
  await expect.element(attention).toMatchTextContent('clear Focus and the group filters to see');
  await expect.element(box(/^Home/)).not.toBeInTheDocument();
});

test('amounts stay hidden as long as the page is open', async () => {
  await openPlan(
    exampleOf('example-couple'),
    <PrivacyProvider>
      <LeavablePage />
    </PrivacyProvider>,
  );
  await userEvent.click(page.getByRole('button', { name: 'Hide amounts' }));
  await expect.element(totals).toHaveTextContent('Amounts hidden');
  await expect.element(box('Home, Property, amount hidden')).toMatchTextContent('•••');
  expect(document.body.textContent).not.toMatch(/\$\d/);
  await userEvent.click(page.getByRole('button', { name: 'Show amounts' }));
  await userEvent.click(page.getByRole('button', { name: 'Hide amounts' }));
  await userEvent.click(page.getByRole('button', { name: 'Leave' }));
  await expect.element(page.getByText('All is shown')).toBeVisible();
});

function LeavablePage() {
  const { hideAmounts } = usePrivacy();
  const [isOpen, setOpen] = useState(true);
  if (!isOpen) return hideAmounts ? 'Still hidden' : 'All is shown';
  return (
    <>
      <button type="button" onClick={() => setOpen(false)}>
        Leave
      </button>
      <HouseholdMapPage />
    </>
  );
}

test('arrow keys lead from box to box, and never scroll the page', async () => {
  await openPlan(exampleOf('example-couple'), <HouseholdMapPage />);
  await expect.element(box(/^Sam, Person/)).toBeVisible();
  (await box(/^Sam, Person/).findElement()).focus();
  const before = scrollY;
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(box(/^Sam, Person/)).toHaveFocus();
  expect(scrollY).toBe(before);
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(box(/^Joint brokerage/)).toHaveFocus();
});
