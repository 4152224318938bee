import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { samplePlan } from '#engine/model/testing/samplePlan.ts';
import { exampleOf } from '../../examples/testing/exampleOf.ts';
import { usePlan } from '../../form/planContext.ts';
import { firstIssue, focusIssueTarget } from '../../workspace/issueFocus.ts';
import { openPlan } from '../../workspace/testing/openPlan.tsx';
import { RetirementAccountEditor } from './RetirementAccountEditor.tsx';

function RetirementAccounts() {
  return usePlan().plan.accounts.map((account, index) =>
    account.type === 'traditional' || account.type === 'roth' ? (
      <RetirementAccountEditor key={account.id} account={account} index={index} />
    ) : null,
  );
}

/** Opens the sample plan with a single account: the one with this id, changed as given. */
async function openAccount(id: string, changes: object = {}) {
  const plan = samplePlan();
  const [account] = plan.accounts.filter((one) => one.id === id);
  if (!account) throw new Error(`The sample plan has no account ${id}`);
  const changed = { ...plan, accounts: [{ ...account, ...changes }] };
  const open = await openPlan(changed, <RetirementAccounts />);
  for (const fold of document.querySelectorAll('details')) fold.open = true;
  return open;
}

const tick = (name: string) => userEvent.click(page.getByRole('checkbox', { name, exact: true }));
const field = (label: string) => page.getByLabelText(label, { exact: true });
const choose = (label: string, option: string) => field(label).selectOptions(option);

const schedule = [{ annualAmount: 5, fromAge: 60, toAge: null, escalationPct: 0 }];
const lastYear = new Date().getFullYear() - 1;

test('takes from an inherited IRA what only its owner could do with it', async () => {
  const open = await openAccount('ira', {
    annualContribution: 700,
    nondeductibleBasis: 5000,
    sepp: { startAge: 55, method: 'rmd' },
  });
  await tick('Inherited account');
  expect(open.issues).toEqual([]);
  const [account] = open.plan.accounts;
  expect(account).toMatchObject({
    annualContribution: 700,
    inherited: { ownerDeathYear: lastYear, decedentHadStartedRmds: false },
  });
  expect(account).not.toHaveProperty('nondeductibleBasis');
  expect(account).not.toHaveProperty('sepp');
  await expect.element(page.getByText('72(t) SEPP')).not.toBeInTheDocument();
  await field("Original owner's death year").fill('2021.5');
  expect(open.plan.accounts[0]).toMatchObject({ inherited: { ownerDeathYear: 2022 } });
  await tick('Inherited account');
  expect(open.plan.accounts[0]).not.toHaveProperty('inherited');
});

test('asks for the beneficiary of an inherited Roth account until it is known', async () => {
  const open = await openAccount('roth', {
    annualContribution: 700,
    contributionSchedule: schedule,
    contributionBasis: 10,
  });
  await tick('Inherited Roth account');
  expect(open.plan.accounts[0]).toMatchObject({ annualContribution: 0 });
  expect(open.plan.accounts[0]).not.toHaveProperty('contributionSchedule');
  expect(open.plan.accounts[0]).not.toHaveProperty('contributionBasis');
  expect(open.issues).toHaveLength(1);
  await expect.element(field('Beneficiary class')).toBeInvalid();

  await choose('Beneficiary class', 'Designated individual');
  await choose('Eligible designated beneficiary category', 'Surviving spouse');
  await field('Beneficiary birth year').fill('1964');
  await choose('Sole beneficiary', 'Yes, sole beneficiary');
  expect(open.issues).toEqual([]);

  const isOpen = page.getByText(/less than five tax years/);
  await field('Roth 5-year start year').fill(String(lastYear - 4));
  await expect.element(isOpen).not.toBeInTheDocument();
  await field('Roth 5-year start year').fill(String(lastYear - 3));
  await expect.element(isOpen).toBeVisible();
});

test('ends the contributions of a spouse’s IRA once, when it becomes their own', async () => {
  const open = await openAccount('ira', {
    annualContribution: 700,
    contributionSchedule: schedule,
    inherited: {
      ownerDeathYear: 2024,
      decedentHadStartedRmds: false,
      beneficiary: {
        beneficiaryClass: 'designated-individual',
        edbCategory: 'surviving-spouse',
        beneficiaryBirthYear: 1964,
        soleBeneficiary: true,
        provenance: { source: 'user-entered', asOf: '2026-01-02' },
      },
    },
  });
  const record = () => {
    const [account] = open.plan.accounts;
    return account?.type === 'traditional' ? account.inherited?.beneficiary : undefined;
  };
  await choose('Distribution election', 'Elect 10-year rule');
  expect(open.plan.accounts[0]).toMatchObject({ annualContribution: 700 });
  await tick('Owner had started RMDs');
  expect(record()).not.toHaveProperty('election');
  await choose('Distribution election', 'Treat as own IRA');
  expect(open.plan.accounts[0]).toMatchObject({ annualContribution: 0 });
  expect(open.plan.accounts[0]).not.toHaveProperty('contributionSchedule');

  await field('Treat-as-own election year').fill('2025');
  await tick('Spouse has unlimited withdrawal right');
  expect(open.issues).toEqual([]);
  await tick('Spouse has unlimited withdrawal right');
  await expect.element(field('Spouse has unlimited withdrawal right')).toBeInvalid();
  await choose('Distribution election', 'No separate election recorded');
  expect(record()).toMatchObject({ election: 'none' });
  expect(record()).not.toHaveProperty('treatAsOwnElectionYear');
});

test('adds the facts that the example leaves to an estimate', async () => {
  const plan = exampleOf('inherited-ira-beneficiary');
  plan.accounts = plan.accounts.filter(
    ({ name }) => name !== 'Inherited IRA, classified spouse schedule',
  );
  const estimated = plan.accounts;
  const open = await openPlan(plan, <RetirementAccounts />);
  await tick('Use beneficiary details');
  expect(open.plan.accounts).toEqual(estimated);
  await choose('Beneficiary class', 'Designated individual');
  await choose('Eligible designated beneficiary category', 'Surviving spouse');
  await field('Beneficiary birth year').fill('1947');
  await choose('Sole beneficiary', 'Yes, sole beneficiary');
  await choose("Owner's year-of-death RMD was satisfied", 'Yes, already taken');
  await userEvent.click(page.getByRole('button', { name: 'Add month/day precision' }));
  await expect.element(field('Original owner birth month')).toHaveFocus();
  await field('Original owner birth day').fill('31');
  expect(open.issues).toHaveLength(1);
  await field('Original owner birth month').fill('12');
  await field('Original owner birth year').fill('1945');
  expect(open.issues).toEqual([]);
  await tick('Use beneficiary details');
  expect(open.plan.accounts).toEqual(estimated);
  await expect.element(field('Beneficiary class')).not.toBeInTheDocument();
});

test('records beneficiaries of inherited workplace plans only where they are Roth', async () => {
  const inherited = { ownerDeathYear: 2024, decedentHadStartedRmds: false };
  await openAccount('ira', { kind: 'employer', inherited });
  await expect.element(page.getByText(/^Beneficiary details apply to/)).toBeVisible();
  await expect.element(page.getByText('Use beneficiary details')).not.toBeInTheDocument();

  const provenance = { source: 'custodian', asOf: '2026-01-02' };
  const beneficiary = { beneficiaryClass: 'trust', provenance };
  const open = await openAccount('roth', {
    kind: 'employer',
    inherited: { ...inherited, beneficiary },
  });
  await field('Fact source').fill('letter');
  await field('Facts as of').fill('2026-02-03');
  expect(open.plan.accounts[0]).toMatchObject({
    inherited: { beneficiary: { provenance: { source: 'letter', asOf: '2026-02-03' } } },
  });
});

test('stores whole ages for early payments, and an employer match of its own shape', async () => {
  const open = await openAccount('ira', { kind: 'employer' });
  await tick('72(t) SEPP (penalty-free early access)');
  await field('SEPP start age').fill('58.5');
  await field('SEPP start age').fill('59.5');
  await expect.element(page.getByText('Must be at most 59')).toBeVisible();
  await choose('SEPP method', 'Amortization: level payment (larger)');
  await tick('Employer match');
  expect(open.plan.accounts[0]).toMatchObject({
    sepp: { startAge: 59, method: 'amortization' },
    employerMatch: { matchPct: 100, capPctOfPay: 4 },
  });
  await field('Match percent').fill('');
  await field('Prior-year FICA wages (Box 3)').fill('150000.5');
  expect(open.plan.accounts[0]).toMatchObject({
    employerMatch: { matchPct: 0, capPctOfPay: 4 },
    priorCalendarYearFicaWages: 150_000.5,
  });
  expect(open.issues).toEqual([]);

  // An IRA cannot have an employer match, so the checkbox has to stay for removing the match.
  await choose('Kind', 'IRA');
  await expect.element(field('Prior-year FICA wages (Box 3)')).not.toBeInTheDocument();
  const match = page.getByRole('checkbox', { name: 'Employer match' });
  await expect.element(match).toHaveAccessibleDescription(/^Employer match can only be set on/);
  const issue = firstIssue(open.issues);
  expect(issue && focusIssueTarget(document.body, issue)).toBe(true);
  await expect.element(match).toHaveFocus();
  await tick('Employer match');
  expect(open.issues).toEqual([]);
});
