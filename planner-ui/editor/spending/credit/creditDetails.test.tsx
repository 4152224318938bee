/*
 * Drives the healthcare card in a browser as a user would and compares the contracts that end up
 * in the plan. Most tests open the same plan through `openHealthcare`, act by visible labels, and
 * read the plan again after each step. They cover adding, editing, removing and refusing details,
 * and above all which years a change may touch. One test calls `missingDetailsSentences` directly,
 * without rendering.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { AcaYearContract } from '#engine/model/acaYearContracts.ts';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { LATEST_ACA_COVERAGE_YEAR } from '#engine/params/yearTables.ts';
import { openPlan } from '../../../workspace/testing/openPlan.tsx';
import { HealthcareCard } from '../HealthcareCard.tsx';
import { missingDetailsSentences } from './missingCreditYears.ts';

const press = (name: string) => userEvent.click(page.getByRole('button', { name }));
const field = (label: string) => page.getByLabelText(label);
/**
 * The clock is set to 1 June of this year, since months count from 0. Only `Date` is faked, so
 * real timers keep running for whatever waits on the page.
 */
const thisYear = 2026;

// Which years can be priced depends on the year in which the plan starts.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date(thisYear, 5, 1) }));
afterEach(() => void vi.useRealTimers());

/** Opens the card for someone who has Medicare from July of the year after next on. */
async function openHealthcare() {
  const plan = createEmptyPlan();
  const [me] = plan.household.people;
  // Gives 1963-07-10. The 65th birthday is then in July 2028, which leaves January to June, six
  // months, for marketplace coverage in that year.
  if (me) me.dob = `${thisYear + 2 - 65}-07-10`;
  Object.assign(plan.expenses.healthcare, {
    pre65MonthlyPremiumPerPerson: 900,
    applyAcaCredit: true,
  });
  const open = await openPlan(plan, <HealthcareCard />);
  // `healthcare` is a function so that each call reads the plan as it is then, not as it was on
  // opening.
  return { open, me, healthcare: () => open.plan.expenses.healthcare };
}

async function excludeOtherIncome() {
  await field('Tax-exempt interest').selectOptions('None');
  await field('Excluded foreign income').selectOptions('None');
}

/**
 * What `CreditStatements` stores when all six statements are ticked. It is spelled out here, so
 * that a change to the stored values makes the tests fail.
 */
const RULED_OUT = {
  coverageEligibility: 'supported',
  form8814: 'notApplicable',
  specialAllocation: 'notApplicable',
  marriedFilingSeparatelyException: 'notApplicable',
  selfEmployedHealthInsuranceDeduction: 'notApplicable',
  otherMaterialFacts: 'none',
} as const;
const NONE = { state: 'notApplicable', amount: null } as const;
/**
 * Contracts made with this differ only in the year, so consecutive ones appear as a single row.
 */
const fromPremiumField = (year: number): AcaYearContract => ({
  year,
  premiumBasis: 'premiumField',
  taxExemptInterest: NONE,
  foreignExclusionAddback: NONE,
  assertions: RULED_OUT,
});

test('records details of the years that lack them, once all is answered', async () => {
  const { open, healthcare } = await openHealthcare();
  await expect
    .element(page.getByText(/^2026.*: no details yet, so the credit is not counted\.$/))
    .toBeVisible();
  await press('+ Credit details');
  await press('Record');
  await expect.element(page.getByText(/^Say whether there is tax-exempt interest/)).toBeVisible();
  // A refused Record leaves the plan untouched.
  expect(healthcare().acaYears).toBeUndefined();
  // Choosing “An amount” without entering one does not count as an answer, so the same refusal is
  // expected again.
  await field('Tax-exempt interest').selectOptions('An amount');
  await press('Record');
  await expect.element(page.getByText(/^Say whether there is tax-exempt interest/)).toBeVisible();
  await excludeOtherIncome();
  // Picks only unticked boxes, as a click on a ticked one would undo it.
  for (const statement of page.getByRole('checkbox', { checked: false }).all()) {
    await userEvent.click(statement);
  }
  await press('Record');
  expect(open.issues).toEqual([]);
  // 2028 is included although Medicare begins in its course, because six months of it come before.
  expect(healthcare().acaYears).toEqual(
    [thisYear, thisYear + 1, thisYear + 2].map(fromPremiumField),
  );
  await expect.element(page.getByText(/no details yet/)).not.toBeInTheDocument();
});

// Only the last year with published figures gets a sentence. The year after it gets none, as its
// credit would not be counted with details either.
test('asks for no details of years whose credit is not counted with them either', () => {
  const years = [LATEST_ACA_COVERAGE_YEAR, LATEST_ACA_COVERAGE_YEAR + 1];
  expect(missingDetailsSentences(createEmptyPlan().expenses.healthcare, years)).toEqual([
    `${LATEST_ACA_COVERAGE_YEAR}: no details yet, so the credit is not counted.`,
  ]);
});

test('edits and removes the details of years in a row', async () => {
  const { open, healthcare } = await openHealthcare();
  open.context?.update(({ expenses }) => {
    expenses.healthcare.acaYears = [thisYear, thisYear + 1, thisYear + 2].map(fromPremiumField);
  });
  await press(`Edit credit details of ${thisYear} to ${thisYear + 2}`);
  await userEvent.click(field('Nothing else unusual affects the credit'));
  // The run becomes 2027 to 2028. Recording replaces the whole old run and not just the years
  // entered, so 2026 loses its details and two contracts remain.
  await field('First year').fill(String(thisYear + 1));
  await press('Record');
  expect(healthcare().acaYears).toHaveLength(2);
  await expect.element(page.getByText(/Not counted: a statement is not ticked/)).toBeVisible();
  await press(`Remove credit details of ${thisYear + 1} to ${thisYear + 2}`);
  // Checks for the key itself: `replaceCredit` deletes `acaYears` when no contract is left, and
  // does not store an empty list.
  expect(healthcare()).not.toHaveProperty('acaYears');
});

test('records actual premiums of one year', async () => {
  const { open, me, healthcare } = await openHealthcare();
  await press('+ Credit details');
  await excludeOtherIncome();
  await field('Premiums').selectOptions('Actual ones of one year');
  // Chooses 2028, the year with only six months before Medicare, so there must be no field for
  // July below.
  await field('Year').fill(String(thisYear + 2));
  await press('+ Dependent');
  await press('Record');
  await expect.element(page.getByText(/^Enter the monthly premiums/)).toBeVisible();
  await userEvent.click(page.getByText('Premiums of Me'));
  await expect.element(field('Premium of Me, July')).not.toBeInTheDocument();
  await field('Premium of Me, January').fill('812.40');
  await field('Benchmark of Me, January').fill('790');
  // Several people may have such a button. `insurablePeople` lists the people of the household
  // before dependents, so the first one is that of Me.
  await userEvent.click(page.getByText('Copy January to all months').first());
  await field('Must file a return').selectOptions('Yes');
  await press('Record');
  await expect.element(page.getByText(/^Enter the income of each dependent/)).toBeVisible();
  await field('Income (MAGI)').fill('9000');
  await press('Record');
  expect(open.issues).toEqual([]);
  // Contracts hold twelve months even if fewer can be covered. `halfYear(790)` is six times 790
  // and then six zeros.
  const halfYear = (amount: number) => Array.from({ length: 12 }, (_, m) => (m < 6 ? amount : 0));
  // The dependent is in the tax family but not among the covered members, because no premiums were
  // entered for them. Their id is created while the test runs, so any string will do.
  expect(healthcare().acaYears).toEqual([
    {
      year: thisYear + 2,
      premiumBasis: 'stated',
      fplRegion: 'contiguous',
      taxFamilyMembers: [
        { personId: me?.id, relationship: 'primary', requiredToFile: 'required', magi: 0 },
        {
          personId: expect.any(String),
          relationship: 'dependent',
          requiredToFile: 'required',
          magi: 9_000,
        },
      ],
      coveredMembers: [
        {
          personId: me?.id,
          enrollmentPremiumByMonth: halfYear(812.4),
          slcspBenchmarkPremiumByMonth: halfYear(790),
        },
      ],
      taxExemptInterest: NONE,
      foreignExclusionAddback: NONE,
      // None of these statements was ticked.
      assertions: Object.fromEntries(
        Object.keys(RULED_OUT).map((statement) => [statement, 'unsupported']),
      ),
    },
  ]);
});

// Here the run from 2026 to 2028 is opened, but actual premiums are recorded for 2026 only.
// `partedCredit` then replaces just that year, whereas details with the plan's premium would have
// replaced the whole run.
test('actual premiums of one year leave the years beside it as they were', async () => {
  const { open, healthcare } = await openHealthcare();
  const [first, second, third] = [0, 1, 2].map((years) => fromPremiumField(thisYear + years));
  open.context?.update(({ expenses }) => {
    expenses.healthcare.acaYears = [first, second, third] as AcaYearContract[];
  });
  await press(`Edit credit details of ${thisYear} to ${thisYear + 2}`);
  await field('Premiums').selectOptions('Actual ones of one year');
  await userEvent.click(page.getByText('Premiums of Me'));
  await field('Premium of Me, January').fill('800');
  await press('Record');
  const actual = expect.objectContaining({ year: thisYear, premiumBasis: 'stated' });
  expect(healthcare().acaYears).toEqual([actual, second, third]);
});

test('asks before actual premiums go, and brings them back with the plan’s premium', async () => {
  const byMonth = Array.from({ length: 12 }, () => 800);
  const { open, me, healthcare } = await openHealthcare();
  const personId = me?.id ?? '';
  // The region differs from the 'contiguous' that the test above gets for the same household. An
  // edit that derived it from the state again, without keeping the recorded one, would fail here.
  const recorded: AcaYearContract = {
    year: thisYear,
    premiumBasis: 'stated',
    fplRegion: 'alaska',
    taxFamilyMembers: [
      { personId, relationship: 'primary', requiredToFile: 'required', magi: 0 },
      { personId: 'child', relationship: 'dependent', requiredToFile: 'notRequired', magi: 0 },
    ],
    coveredMembers: [
      { personId, enrollmentPremiumByMonth: byMonth, slcspBenchmarkPremiumByMonth: byMonth },
    ],
    taxExemptInterest: { state: 'known', amount: 120 },
    foreignExclusionAddback: NONE,
    assertions: RULED_OUT,
  };
  open.context?.update(({ expenses }) => {
    expenses.healthcare.acaYears = [recorded];
  });
  await press(`Edit credit details of ${thisYear}`);
  await press('Record');
  // Opening and recording without a change must give back an equal contract. There is no question
  // either, since the premiums of the same year are entered again.
  expect(healthcare().acaYears).toEqual([recorded]);

  const premium = field('Pre-65 premium / person / month');
  await premium.fill('95');
  await expect.element(page.getByText(/removed by changing the pre-65 premium/)).toBeVisible();
  // Going back to the premium of 900 restores the contract, and nothing may remain in
  // `acaYearsRemoved`.
  await premium.fill('900');
  expect(healthcare().acaYears).toEqual([recorded]);
  expect(healthcare().acaYearsRemoved).toBeUndefined();

  await press(`Remove credit details of ${thisYear}`);
  // Declines the question about losing actual premiums. The contract must still be there before
  // the second attempt confirms it.
  await press('Cancel');
  expect(healthcare().acaYears).toEqual([recorded]);
  await press(`Remove credit details of ${thisYear}`);
  await press('Remove');
  expect(healthcare().acaYears).toBeUndefined();
});
