import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { Annuity, AnnuityPurchase, Plan } from '#engine/model/plan.ts';
import { samplePlan } from '#engine/model/testing/samplePlan.ts';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { AccountsSection } from './AccountsSection.tsx';
import { requalifiedPurchase } from './annuityPurchase.ts';
import {
  annuityStartAgeBounds,
  annuityStartAgeHelp,
  clampedAnnuityStartAge,
} from './annuityStartAge.ts';

const fromIra: AnnuityPurchase = {
  year: 2026,
  premium: 50_000,
  fundingAccountId: 'ira',
  taxQualification: 'qualified',
};

/** Ann's annuity and IRA, and the couple's savings. */
function planWithAnnuity(changes: Partial<Annuity>): { plan: Plan; annuity: Annuity } {
  const plan = samplePlan();
  const found = plan.accounts.find(({ type }) => type === 'annuity');
  if (found?.type !== 'annuity') throw new Error('The sample plan has no annuity');
  const annuity = { ...found, ...changes };
  const others = plan.accounts.filter(({ id }) => id === 'savings' || id === 'ira');
  plan.accounts = [annuity, ...others];
  return { plan, annuity };
}

test.each<[string, Partial<AnnuityPurchase>, number, number]>([
  ['1960-06-15', {}, 76, 85],
  ['1960-06-15', { qlac: true }, 85, 76],
  ['1960-12-15', { qlac: true }, 86, 76],
  ['1936-06-15', {}, 90, 85],
  ['1929-06-15', {}, 95, 85],
])('limits the start age of someone born on %s who buys with %j', (dob, terms, binding, other) => {
  const { plan, annuity } = planWithAnnuity({ purchase: { ...fromIra, ...terms }, startAge: 95 });
  plan.household.people[0] = {
    ...samplePlan().household.people[0],
    dob,
  } as Plan['household']['people'][0];
  const bounds = annuityStartAgeBounds(plan, annuity);
  expect(bounds).toMatchObject({ binding, ifToggled: other });
  expect(clampedAnnuityStartAge(plan, annuity)).toBe(binding < 95 ? binding : null);
  expect(clampedAnnuityStartAge(plan, { ...annuity, startAge: binding })).toBeNull();
  const help = bounds && annuityStartAgeHelp(bounds);
  expect(help).toContain(
    other > binding ? 'To start later than that' : 'would not buy a later start',
  );
});

test('sets no limit without a pre-tax purchase or a date of birth', () => {
  const { plan, annuity } = planWithAnnuity({ purchase: fromIra });
  const { purchase: _, ...owned } = annuity;
  expect(annuityStartAgeBounds(plan, owned)).toBeNull();
  const afterTax: Annuity = {
    ...annuity,
    purchase: { ...fromIra, taxQualification: 'nonQualified' },
  };
  expect(annuityStartAgeBounds(plan, afterTax)).toBeNull();
  for (const person of plan.household.people) person.dob = '';
  expect(annuityStartAgeBounds(plan, annuity)).toBeNull();
});

test('finds an account that may pay when the tax treatment changes', () => {
  const { accounts } = planWithAnnuity({}).plan;
  const longevity: AnnuityPurchase = { ...fromIra, qlac: true };
  expect(requalifiedPurchase(longevity, 'qualified', accounts)).toEqual(longevity);
  const afterTax = { ...fromIra, fundingAccountId: 'savings', taxQualification: 'nonQualified' };
  expect(requalifiedPurchase(longevity, 'nonQualified', accounts)).toEqual(afterTax);
  expect(requalifiedPurchase(longevity, 'nonQualified', [])).toMatchObject({
    fundingAccountId: '',
  });
});

test('moves the start age with the limit, in one change', async () => {
  const { plan } = planWithAnnuity({ purchase: { ...fromIra, qlac: true }, startAge: 85 });
  const open = await openPlan(plan, <AccountsSection />);
  await userEvent.click(page.getByRole('checkbox', { name: /^QLAC/ }));
  expect(open.issues).toEqual([]);
  expect(open.plan.accounts[0]).toMatchObject({ startAge: 76, purchase: fromIra });
  const startAge = page.getByLabelText('Start age');
  await startAge.fill('80');
  await expect.element(page.getByText('Must be at most 76')).toBeVisible();
  await startAge.fill('70.5');
  expect(open.plan.accounts[0]).toMatchObject({ startAge: 71 });
});

test('lowers the start age for an annuitant who has to start earlier', async () => {
  const { plan } = planWithAnnuity({
    ownerPersonId: 'ben',
    purchase: { ...fromIra, qlac: true },
    startAge: 86,
  });
  for (const account of plan.accounts) if (account.id === 'ira') account.ownerPersonId = 'ben';
  const open = await openPlan(plan, <AccountsSection />);
  await page.getByLabelText('Annuitant').selectOptions('Ann');
  expect(open.plan.accounts[0]).toMatchObject({ ownerPersonId: 'ann', startAge: 85 });
});

test('buys from savings at first, and guarantees ten years', async () => {
  const open = await openPlan(planWithAnnuity({}).plan, <AccountsSection />);
  for (const fold of document.querySelectorAll('details')) fold.open = true;
  await userEvent.click(page.getByRole('checkbox', { name: 'Model a purchase event' }));
  await page.getByLabelText('Payout form').selectOptions('Life with period certain');
  expect(open.issues).toEqual([]);
  expect(open.plan.accounts[0]).toMatchObject({
    purchase: { premium: 100_000, fundingAccountId: 'savings', taxQualification: 'nonQualified' },
    payoutForm: { kind: 'periodCertain', certainYears: 10 },
  });
  await page.getByLabelText('Payout form').selectOptions('Life only');
  expect(open.plan.accounts[0]).not.toHaveProperty('payoutForm');
});
