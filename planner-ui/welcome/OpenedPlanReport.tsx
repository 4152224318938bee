/*
 * Shows one plan of an opened file: a sentence about the household, a warning that lists the
 * repairs, and a table of the accounts. An account names its owner only by id, so the table looks
 * the name up among the people of the household. The functions below turn fields of the plan into
 * text and keep no state.
 */
import type { Account, Household, Person } from '#engine/model/plan.ts';
import { DataTable } from '../kit/DataTable.tsx';
import { Notice } from '../kit/Notice.tsx';
import { planRepairMessage } from '../shell/planRepairMessage.ts';
import type { OpenedPlan } from './openedPlanFile.ts';
import styles from './WelcomePage.module.css';

/** What a plan holds: whose it is, the accounts, and what was changed so that it could be read. */
export function OpenedPlanReport({ plan, repairs }: OpenedPlan) {
  const { household, accounts } = plan;
  return (
    <section className={styles['plan']} aria-label={plan.name}>
      <h3>{plan.name}</h3>
      <p>{householdSentence(household)}</p>
      {repairs.length > 0 && (
        <Notice kind="warn">
          <p>Some of the plan was stored in a way that is no longer used, and was changed:</p>
          <ul>
            {repairs.map((repair, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two accounts may need the same repair
              <li key={index}>{planRepairMessage(repair, plan)}</li>
            ))}
          </ul>
        </Notice>
      )}
      {accounts.length === 0 ? (
        <p>It has no accounts yet.</p>
      ) : (
        <DataTable
          label={`Accounts of ${plan.name}`}
          columns={[
            { title: 'Account', isText: true, cell: (account) => account.name },
            { title: 'Kind', isText: true, cell: (account) => KIND_NAMES[account.type] },
            {
              title: 'Owner',
              isText: true,
              cell: (account) => ownerOf(account, household.people),
            },
            { title: 'Amount', cell: amountOf },
          ]}
          rows={accounts}
          rowKey={(_, index) => index}
        />
      )}
    </section>
  );
}

/**
 * The Record type asks for a name for each account type, so a type added to the model fails to
 * compile until it is named here.
 */
const KIND_NAMES: Record<Account['type'], string> = {
  cash: 'Cash',
  taxable: 'Brokerage',
  equityComp: 'Employer shares',
  traditional: 'Traditional',
  roth: 'Roth',
  hsa: 'HSA',
  pension: 'Pension',
  annuity: 'Annuity',
  property: 'Property',
  debt: 'Debt',
};

/**
 * The year is the first four characters of the birth date: “1980-05-02” gives “born 1980”. Any
 * status but “single” reads as filing jointly.
 */
function householdSentence({ people, state, filingStatus }: Household): string {
  const persons = people.map(({ name, dob }) => `${name}, born ${dob.slice(0, 4)}`);
  const filing = filingStatus === 'single' ? 'files as single' : 'files jointly';
  return `${persons.join(', and ')}. The household lives in ${state} and ${filing}.`;
}

/**
 * Without an owner, the account reads “Both” for two or more people and “Household” otherwise. An
 * id that matches nobody leaves the cell empty.
 */
function ownerOf({ ownerPersonId }: Account, people: readonly Person[]): string {
  if (ownerPersonId === null) return people.length > 1 ? 'Both' : 'Household';
  return people.find(({ id }) => id === ownerPersonId)?.name ?? '';
}

const dollars = new Intl.NumberFormat('en-US', {
  style: 'currency',
  currency: 'USD',
  maximumFractionDigits: 0,
});

/**
 * The check for a monthly amount comes first, because it also narrows the type: what is left has a
 * value if it is property, and a balance otherwise.
 */
function amountOf(account: Account): string {
  if ('monthlyAmount' in account) return `${dollars.format(account.monthlyAmount)} a month`;
  return dollars.format(account.type === 'property' ? account.value : account.balance);
}
