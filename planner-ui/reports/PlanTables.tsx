import { accountWorth } from '#report-model/accountWorth.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ReportBlocks } from '#report-model/reportBlocks.ts';
import { DataTable } from '../kit/DataTable.tsx';
import { usStateName } from '../kit/usStates.ts';

// The components in this file are tables of what was entered in the plan.

export function HouseholdTable({ people, state, filingStatus }: ReportBlocks['household']) {
  return (
    <>
      <DataTable
        grow
        label="Household"
        columns={[
          { title: 'Person', isText: true, cell: ({ name }) => name },
          { title: 'Born', cell: ({ dob }) => dob.slice(0, 4) },
          {
            title: 'Retires',
            cell: ({ retirementAge }) => (retirementAge === null ? '—' : `at ${retirementAge}`),
          },
          { title: 'Planned to', cell: ({ planningAge }) => `age ${planningAge}` },
        ]}
        rows={people}
        rowKey={(_, index) => index}
      />
      <p className="report-note">
        {usStateName(state)}, {FILING_STATUS.get(filingStatus) ?? filingStatus}.
      </p>
    </>
  );
}

const FILING_STATUS: ReadonlyMap<string, string> = new Map([
  ['single', 'filing single'],
  ['marriedFilingJointly', 'married filing jointly'],
]);

export function IncomeTable({ rows }: ReportBlocks['income-sources']) {
  if (rows.length === 0) return <p>None.</p>;
  return (
    <DataTable
      grow
      label="Income"
      columns={[
        { title: 'Source', isText: true, cell: ({ label }) => label },
        { title: 'Pays', isText: true, cell: ({ detail }) => detail },
      ]}
      rows={rows}
      rowKey={(_, index) => index}
    />
  );
}

export function AccountsTable({ rows }: ReportBlocks['accounts']) {
  if (rows.length === 0) return <p>None.</p>;
  return (
    <DataTable
      grow
      label="Accounts"
      columns={[
        { title: 'Account', isText: true, cell: ({ name }) => name },
        { title: 'Type', isText: true, cell: ({ typeLabel }) => typeLabel },
        { title: 'Owner', isText: true, cell: ({ owner }) => owner },
        {
          title: 'Balance',
          cell: (account) => {
            const worth = accountWorth(account);
            return worth === null ? '—' : fmtMoney(worth);
          },
        },
      ]}
      rows={rows}
      rowKey={(_, index) => index}
    />
  );
}
