/*
 * Drives the state tax worksheet in a browser and checks the facts that end up in the plan. Most
 * tests open an example couple with given year rows through `openWorksheet`; the last two build
 * the page themselves, because they need other content around the editor. The plan is read again
 * after the edits, and the steps within a test build on each other. Several checks turn on the
 * difference between a blank, which means unknown, and a 0, which is an answer.
 */
import { Link } from 'react-router';
import { expect, test, vi } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import type { StateTaxYearHouseholdFacts } from '#engine/model/householdYearFacts.ts';
import { exampleCouple } from '../../examples/households/exampleCouple.ts';
import { inItsYear } from '../../examples/testing/inItsYear.ts';
import { type OpenPlan, openPlan } from '../../workspace/testing/openPlan.tsx';
import { StateTaxFactsEditor } from './StateTaxFactsEditor.tsx';
import { STATE_TAX_WORKSHEET_ANCHOR } from './yearFacts.ts';

const press = (name: string) => userEvent.click(page.getByRole('button', { name }));
const field = (label: string | RegExp) => page.getByLabelText(label);
/** A money field shows its amount for editing once it has the focus. */
const enterMoney = async (money: Locator, amount: string) => {
  await userEvent.click(money);
  await money.fill(amount);
};
/**
 * A function, so that each call reads the rows as they are after the latest edit.
 */
const rowsOf = (open: OpenPlan) => open.plan.stateTaxFacts.householdYearFacts;

/**
 * Puts the given rows in place of the example's own, so a test knows exactly what the worksheet
 * starts with.
 */
async function openWorksheet(...rows: StateTaxYearHouseholdFacts[]): Promise<OpenPlan> {
  const plan = inItsYear(exampleCouple.build());
  plan.stateTaxFacts.householdYearFacts = rows;
  return openPlan(plan, <StateTaxFactsEditor />);
}

test('keeps one row a year, in the order of the years', async () => {
  const open = await openWorksheet({ year: 2024, connecticutAgi: 5 }, { year: 2030 });
  // 2026 is offered without any entry, because the year to add starts at the plan's first
  // projection year.
  await press('+ Add 2026 worksheet row');
  // 2023.5 is rounded to 2024, a year that already has a row.
  await field('Add tax year').fill('2023.5');
  await press('+ Add 2024 worksheet row');
  // Adding 2024 again neither duplicates its row nor wipes the 5 in it, and 2026 lands between its
  // neighbours.
  expect(rowsOf(open)).toEqual([{ year: 2024, connecticutAgi: 5 }, { year: 2026 }, { year: 2030 }]);
  for (const year of [2024, 2026, 2030]) {
    await press(`Remove state tax worksheet facts for ${year}`);
  }
  expect(rowsOf(open)).toEqual([]);
  await expect
    .element(page.getByText('No annual state worksheet rows on record yet.'))
    .toBeVisible();
});

test('puts many rows away, and opens the one that is added', async () => {
  // Gives the years 2027 to 2056, well above the number of rows that are shown unfolded.
  await openWorksheet(...Array.from({ length: 30 }, (_, index) => ({ year: 2027 + index })));
  // Lookups by role pass over what a closed fold hides, so only the few fields outside it are
  // counted.
  expect(page.getByRole('textbox').elements().length).toBeLessThan(5);
  await expect.element(page.getByText('Worksheet rows for 2027 to 2056')).toBeVisible();
  await press('+ Add 2026 worksheet row');
  // The focus has moved into the new row, and the nearest fold around it is that row's own.
  expect(document.activeElement?.closest('details')?.textContent).toMatch(/^Tax year 2026/);
});

test('stores what is known and forgets what is emptied, and nothing else', async () => {
  // A negative amount and a 0 that no step touches. Both must survive all the edits below.
  const kept = { year: 2026, missouriIncome: -3, iowaTestNetIncome: 0 };
  const open = await openWorksheet(kept);
  await field('Personal exemption count').fill('2.5');
  await field('Dependent exemption count').fill('0');
  await field('Iowa claimed as dependent').selectOptions('No');
  await field('State filing status (override)').selectOptions('Head of household');
  await enterMoney(field('Connecticut AGI'), '-12');
  // The count of 2.5 is rounded to 3, while 0, 'No' and -12 are kept as answers and not taken for
  // blanks.
  expect(rowsOf(open)).toEqual([
    {
      ...kept,
      exemptionTaxpayerCount: 3,
      exemptionDependentCount: 0,
      iowaClaimedAsDependent: false,
      stateFilingStatus: 'headOfHousehold',
      connecticutAgi: -12,
    },
  ]);
  await field('Personal exemption count').fill('-1');
  await expect.element(page.getByText('Must be at least 0')).toBeVisible();
  // The refused -1 leaves the earlier 3 in place.
  expect(rowsOf(open)[0]?.exemptionTaxpayerCount).toBe(3);
  await field('Personal exemption count').fill('');
  await field('Dependent exemption count').fill('');
  await field('Iowa claimed as dependent').selectOptions('Unknown');
  await field('State filing status (override)').selectOptions('Unknown (use household default)');
  await enterMoney(field('Connecticut AGI'), '');
  // Emptying each field takes back just what was entered there, which leaves the row as it began.
  expect(rowsOf(open)).toEqual([kept]);
  expect(open.issues).toEqual([]);
});

test('asks West Virginia’s exemptions as unknown, zero with its reason, or a count', async () => {
  const open = await openWorksheet({ year: 2026 });
  await field('Show fields for').selectOptions('WV');
  // Under the West Virginia filter, neither the Iowa fields nor the amounts per person are shown.
  await expect.element(field('Iowa claimed as dependent')).not.toBeInTheDocument();
  await expect.element(page.getByText(/^Per-person Social Security/)).not.toBeInTheDocument();
  const mode = field('Federal personal exemption count');
  const count = field('Federal exemption count (value)');
  await mode.selectOptions('Known count');
  await count.fill('2');
  await count.fill('');
  // Emptying the field removes the count but not the field, which the next entry relies on.
  expect(rowsOf(open)).toEqual([{ year: 2026 }]);
  await count.fill('0');
  // A typed 0 moves the mode from a known count to zero, and only then is the reason asked for.
  await expect.element(mode).toHaveDisplayValue('Explicitly zero federal exemptions');
  await field('Zero federal exemption reason').selectOptions('Another reason');
  expect(rowsOf(open)).toEqual([
    {
      year: 2026,
      federalExemptionCount: { known: true, value: 0 },
      zeroFederalExemptionReason: 'other',
    },
  ]);
  await mode.selectOptions('Unknown (not recorded)');
  // Going back to unknown removes the count and its reason together.
  expect(rowsOf(open)).toEqual([{ year: 2026 }]);
});

test('records a person’s four amounts together, and keeps them while one is blank', async () => {
  const open = await openWorksheet({ year: 2026 });
  const [alex, sam] = open.plan.household.people;
  await userEvent.click(page.getByText(/^Per-person Social Security/));
  // Fills the first fields of the person's group in their order on the page. Fewer than four
  // amounts leave the remaining fields as they were, and '' empties one.
  const enter = async (name: string, ...amounts: string[]) => {
    const fields = page.getByRole('group', { name }).getByRole('textbox');
    for (const [index, amount] of amounts.entries()) await enterMoney(fields.nth(index), amount);
  };
  const recorded = () => rowsOf(open)[0]?.recipientSocialSecurity;
  const alexRecord = {
    ownerPersonId: alex?.id,
    grossSocialSecurity: 20,
    federallyIncludedSocialSecurity: 10,
    grossRailroadTier1: 0,
    federallyIncludedRailroadTier1: 0,
  };
  // Differs from Alex's record only in the owner and the gross amount, 40 instead of 20.
  const samRecord = { ...alexRecord, ownerPersonId: sam?.id, grossSocialSecurity: 40 };
  const completionLine = page.getByText(/^Complete all four recipient amounts/);

  await enter('Sam', '40', '10', '0');
  // Three of four amounts are not enough for a record, although the third is a 0.
  expect(recorded()).toBeUndefined();
  await expect.element(completionLine).toBeVisible();
  await enter('Sam', '40', '10', '0', '0');
  await expect.element(completionLine).not.toBeInTheDocument();
  await enter('Alex', '20', '10', '0', '0');
  // Sam comes first because his amounts were completed first. The order of the household does not
  // matter.
  expect(recorded()).toEqual([samRecord, alexRecord]);

  // An emptied amount must not come back with the next entry.
  await enter('Sam', '', '15');
  // With the gross amount blank, the record keeps 40 and 10, although 15 has already been typed.
  expect(recorded()).toEqual([samRecord, alexRecord]);
  await enter('Sam', '50');
  // Completing the set applies 50 and the waiting 15 at once, and puts Sam's record behind Alex's.
  expect(recorded()).toEqual([
    alexRecord,
    { ...samRecord, grossSocialSecurity: 50, federallyIncludedSocialSecurity: 15 },
  ]);
});

test('corrects what was said once of an account', async () => {
  const pressed = vi.fn();
  const plan = inItsYear(exampleCouple.build());
  // Relies on the order of the example's accounts: the first traditional one serves as the
  // employer plan, the second as the IRA.
  const [employerPlan, ira] = plan.accounts.filter(({ type }) => type === 'traditional');
  Object.assign(employerPlan ?? {}, { employerPlanType: '401k' });
  plan.stateTaxFacts.basisPoolEvidence = [
    {
      taxYear: 2026,
      state: 'MA',
      accountId: ira?.id ?? '',
      ownerPersonId: ira?.ownerPersonId ?? '',
      kind: 'pension',
      openingBasis: 0,
      provenance: { source: 'user-entered', asOf: '2026-01-01' },
    },
  ];
  const open = await openPlan(
    plan,
    <>
      <StateTaxFactsEditor />
      <button type="button" onClick={pressed}>
        Below
      </button>
    </>,
  );
  await field(/^Employer plan type/).selectOptions('403(b)');
  await enterMoney(field(/^Previously taxed basis/), '9000');
  const evidence = () => open.plan.stateTaxFacts.basisPoolEvidence;
  expect(open.plan.accounts.find(({ id }) => id === employerPlan?.id)).toMatchObject({
    employerPlanType: '403b',
  });
  expect(evidence()).toMatchObject([{ openingBasis: 9_000 }]);
  await enterMoney(field(/^Previously taxed basis/), '');
  // The emptied basis removes the whole record, not just its amount.
  expect(evidence()).toEqual([]);
  // Types without clicking again, so the field must still be there and hold the focus after its
  // record has gone.
  await userEvent.keyboard('700');
  expect(evidence()).toMatchObject([{ openingBasis: 700, taxYear: 2026 }]);
  await field(/^Employer plan type/).selectOptions('Unknown');
  await enterMoney(field(/^Previously taxed basis/), '');
  // The field disappears only after the press, because otherwise the button below it would move
  // away under the pointer.
  await press('Below');
  // Shows that the click reached the button although the field above it was about to disappear.
  expect(pressed).toHaveBeenCalled();
  await expect.element(field(/^Previously taxed basis/)).not.toBeInTheDocument();
});

// The tall blocks above and below keep the worksheet off the screen at first, so it can be in the
// viewport only if following the link scrolled to it.
test('is where a link to the worksheet leads', async () => {
  const plan = inItsYear(exampleCouple.build());
  await openPlan(
    plan,
    <>
      <Link to={`#${STATE_TAX_WORKSHEET_ANCHOR}`}>To the worksheet</Link>
      <div style={{ height: '300vh' }} />
      <StateTaxFactsEditor />
      <div style={{ height: '300vh' }} />
    </>,
  );
  await userEvent.click(page.getByText('To the worksheet'));
  await expect.element(page.getByText('State tax worksheet facts')).toBeInViewport();
});
