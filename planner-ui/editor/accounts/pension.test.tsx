/*
 * Runs the pension editor in a real browser page and checks what it writes to the plan. Each test
 * builds a small plan, opens it through `openPension`, works the fields by their labels, and then
 * compares the pension record or the plan's issues with what is expected. The tests fall into
 * three groups: the pension's source, the facts that states ask for, and the lump-sum offer with
 * its rollover.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { Pension, Plan } from '#engine/model/plan.ts';
import { samplePlan } from '#engine/model/testing/samplePlan.ts';
import { usePlan } from '../../form/planContext.ts';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { PensionAccountEditor } from './PensionEditor.tsx';

const press = (name: string | RegExp) => userEvent.click(page.getByRole('button', { name }));
const field = (label: string) => page.getByLabelText(label, { exact: true });
const thisYear = new Date().getFullYear();
/**
 * A click toggles the box, so the same helper adds an offer where there is none and withdraws one
 * that exists.
 */
const tickOffer = () =>
  userEvent.click(page.getByRole('checkbox', { name: 'Lump-sum offer on record' }));

/** Ben's pension, the couple's savings and, unless `withIra` is false, Ann's IRA. */
function planWithPension(changes: Partial<Pension> = {}, withIra = true): Plan {
  const plan = samplePlan();
  const pension = plan.accounts.find(({ type }) => type === 'pension');
  if (pension?.type !== 'pension') throw new Error('The sample plan has no pension');
  const others = plan.accounts.filter(
    ({ type }) => type === 'cash' || (withIra && type === 'traditional'),
  );
  // The pension must come first: `FirstPension` edits index 0, and `openPension` reads the record
  // back from there.
  plan.accounts = [{ ...pension, ...changes }, ...others];
  return plan;
}

/**
 * Takes the account from the plan context instead of a fixed prop, so that the editor is drawn
 * again with the record that its own edits have produced.
 */
function FirstPension() {
  const [account] = usePlan().plan.accounts;
  return account?.type === 'pension' ? <PensionAccountEditor account={account} index={0} /> : null;
}

async function openPension(plan: Plan) {
  const open = await openPlan(plan, <FirstPension />);
  // Fields inside a closed `details` element are not visible, and the tests could not click or
  // fill them.
  for (const fold of document.querySelectorAll('details')) fold.open = true;
  return {
    open,
    // A function, not a value, so that each assertion looks up the account after the latest edit.
    pension: () => {
      const [account] = open.plan.accounts;
      if (account?.type !== 'pension') throw new Error('The pension is gone');
      return account;
    },
  };
}

// Choosing in the list is only a draft. The plan still says `unknownPrivate` after Railroad Tier
// II is chosen, and changes when the button is pressed.
test('records a source only when told to, and never an unknown one', async () => {
  const { pension } = await openPension(planWithPension({ source: 'unknownPrivate' }));
  const source = field('Pension source');
  await expect.element(page.getByText(/^Source is unconfirmed: Private pension/)).toBeVisible();
  await press('Record: Private pension of unknown kind');
  const refusal = page.getByText(/Unknown sources stay unconfirmed\.$/);
  await expect.element(refusal).toBeVisible();
  await source.selectOptions('Railroad Tier II');
  await expect.element(refusal).not.toBeInTheDocument();
  expect(pension().source).toBe('unknownPrivate');
  await press('Record: Railroad Tier II');
  expect(pension().source).toBe('railroadTier2');
  await expect.element(page.getByText(/^On record: Railroad Tier II\./)).toBeVisible();
  await source.selectOptions('Unknown (clear recorded source)');
  await press('Record: Unknown (clear)');
  expect(pension()).not.toHaveProperty('source');
});

test.each<[Pension['source'], string]>([
  ['public', 'Public pension of unknown kind'],
  ['private', 'Private pension'],
  [undefined, 'Private pension of unknown kind'],
])('starts from a recorded source of %s', async (source, shown) => {
  // For an undefined source this passes undefined, so the default `{}` applies and the sample
  // pension is used unchanged.
  await openPension(planWithPension(source && { source }));
  await expect.element(field('Pension source')).toHaveDisplayValue(shown);
  await expect
    .element(page.getByRole('button', { name: `Record: ${shown}`, exact: true }))
    .toBeVisible();
});

// No field shows `planSystemCode`, so an edit that rebuilt the facts from the fields alone would
// lose it. It has to survive each step, down to the last assertion.
test('keeps facts about a source while another is chosen, and facts that have no field', async () => {
  const stateEligibility = { planSystemCode: 'KPERS', survivorSpouse: true };
  const { open, pension } = await openPension(
    planWithPension({ source: 'stateLocalPublic', stateEligibility }),
  );
  // A basis of 0 is a known amount and must be stored. Only the empty field further down means
  // that nothing is recorded.
  await field('Previously taxed basis (Massachusetts)').fill('0');
  await field('Qualified plan type').selectOptions('401(a) pension plan');
  await field('Plan jurisdiction (state)').selectOptions('Kansas');
  expect(pension().stateEligibility).toEqual({
    ...stateEligibility,
    knownPreviouslyTaxedBasis: 0,
    qualifiedPlanType: '401a',
    planJurisdiction: 'KS',
  });
  await field('Previously taxed basis (Massachusetts)').fill('');
  await field('Qualified plan type').selectOptions('Unknown (not recorded)');
  await field('Plan jurisdiction (state)').selectOptions('Unknown (not recorded)');
  expect(pension().stateEligibility).toEqual(stateEligibility);
  expect(open.issues).toEqual([]);

  // The facts belong to the recorded source, which is still the state pension. They stay locked
  // until IRA is recorded, or they would be entered for the wrong one.
  await field('Pension source').selectOptions('IRA');
  await expect.element(field('Survivor benefit to spouse')).toBeDisabled();
  await expect
    .element(page.getByText(/^Record the pension source above before editing/))
    .toBeVisible();
  await press('Record: IRA');
  await field('Survivor benefit to spouse').selectOptions('Unknown');
  expect(pension().stateEligibility).toEqual({ planSystemCode: 'KPERS' });
});

test('prices an offer once it has an amount', async () => {
  const { pension } = await openPension(planWithPension());
  await tickOffer();
  // A new offer starts at 0 dollars in the current year, and an amount of 0 brings up a prompt
  // instead of a comparison.
  expect(pension().lumpSumOffer).toEqual({ amount: 0, electionYear: thisYear });
  await expect.element(page.getByText(/^Enter the offered amount/)).toBeVisible();
  await field('Lump sum offered').fill('150000');
  await expect
    .element(page.getByText(/against the \$150,000 offer .+ The survivor continuation accounts/))
    .toBeVisible();
  await expect.element(page.getByRole('row', { name: /^To age 90/ })).toBeVisible();
  // The first heading stands above the row labels, such as “To age 90”, so it is skipped.
  // `parseFloat` reads the number at the start of each other heading, and the rates must rise from
  // left to right.
  const [, ...rates] = page.getByRole('columnheader').elements();
  const ratesPct = rates.map((head) => Number.parseFloat(head.textContent));
  expect(ratesPct).toEqual(ratesPct.toSorted((a, b) => a - b));
});

// The pension is given to Ann because the IRA is hers, which keeps the plan free of issues. Taking
// the offer also moves its election year from two years ago to this year.
test('takes the lump sum into the first account that may receive it', async () => {
  const lumpSumOffer = { amount: 150_000, electionYear: thisYear - 2 };
  const { open, pension } = await openPension(
    planWithPension({ ownerPersonId: 'ann', lumpSumOffer }),
  );
  await field('Election').selectOptions('Take the lump sum (rollover)');
  expect(pension()).toMatchObject({
    lumpSumOffer: { amount: 150_000, electionYear: thisYear },
    lumpSumElection: { rolloverAccountId: 'ira' },
  });
  await field('Election').selectOptions('Keep the annuity (undecided)');
  expect(pension()).not.toHaveProperty('lumpSumElection');
  await field('Election').selectOptions('Take the lump sum (rollover)');
  // The lump sum has just been elected again, so this withdraws an offer that is in use. The plan
  // must have no issues afterwards.
  await tickOffer();
  expect(open.issues).toEqual([]);
  expect(pension()).not.toHaveProperty('lumpSumOffer');
});

// Here the pension stays Ben's while the only IRA is Ann's. The election is written all the same,
// and the mismatch appears as one issue on the rollover field.
test('says under the account that it is not the owner’s', async () => {
  const lumpSumOffer = { amount: 1000, electionYear: 2040 };
  const { open } = await openPension(planWithPension({ lumpSumOffer }));
  await field('Election').selectOptions('Take the lump sum (rollover)');
  expect(open.issues).toHaveLength(1);
  await expect.element(field('Rollover account')).toBeInvalid();
});

test('tells accounts of one name apart that may take the lump sum', async () => {
  const plan = planWithPension({ lumpSumOffer: { amount: 1000, electionYear: 2040 } });
  const ira = plan.accounts.find(({ type }) => type === 'traditional');
  // The copy shares the name and differs only in its id, so the list has to number it. The check
  // on `other` proves that the second account was picked.
  if (ira) plan.accounts.push({ ...ira, id: 'other' });
  await openPension(plan);
  await field('Election').selectOptions('Take the lump sum (rollover)');
  await field('Rollover account').selectOptions(`${ira?.name} (2)`);
  await expect.element(field('Rollover account')).toHaveValue('other');
});

// Without the IRA only cash is left beside the pension. `expect.element` fails if several elements
// match, so this also checks that there is a single option.
test('offers no lump sum where no account may receive it', async () => {
  const lumpSumOffer = { amount: 1000, electionYear: 2040 };
  await openPension(planWithPension({ lumpSumOffer }, false));
  await expect
    .element(field('Election').getByRole('option'))
    .toHaveTextContent('Keep the annuity (undecided)');
});
