import type { CpaMemoClientFacts } from '#archive-parser/records/taxRecords/cpaMemoClientFacts.ts';
import { INCOME_LABEL } from '#planner-ui/editor/income/incomeDefaults.ts';
import { DataTable } from '#planner-ui/kit/DataTable.tsx';
import { usStateName } from '#planner-ui/kit/usStates.ts';
import { filingStatusLabel } from '#planner-ui/planFields/filingStatuses.ts';
import { ReportSection } from '#planner-ui/reports/ReportBlock.tsx';
import { ACCOUNT_LABEL } from '#report-model/planLabels.ts';
import { formatKestrixCivilDate } from '../../annual-review/formatKestrixCivilDate.ts';
import type { NamesById } from '../actionWords.ts';
import { formatScalar } from '../tradeoffFormats.ts';
import { formatBalance } from './memoTexts.ts';

interface MemoHouseholdProps {
  readonly facts: CpaMemoClientFacts;
  readonly names: NamesById;
}

/** The household as it was when the memo was drafted, or imported as a draft. */
export function MemoHousehold({ facts, names }: MemoHouseholdProps) {
  const { people, accounts, incomeSources, assumptions } = facts;
  const ownerOf = (personId: string | null) =>
    personId === null ? 'Joint' : (names.people.get(personId) ?? personId);
  return (
    <ReportSection title="The household" flows>
      <p>
        {filingStatusLabel(facts.filingStatus)}, {usStateName(facts.filingState)}.{' '}
        {people.map(({ name, dob }) => `${name}, born ${formatKestrixCivilDate(dob)}`).join('; ')}.
      </p>
      {incomeSources.length > 0 && (
        <p>
          Income:{' '}
          {incomeSources
            .map(({ type, personId, label }) => {
              const what = label ?? labelIn(INCOME_LABEL, type);
              return personId === null ? what : `${what} of ${ownerOf(personId)}`;
            })
            .join('; ')}
          .
        </p>
      )}
      <DataTable
        grow
        label="Accounts"
        columns={[
          { title: 'Account', isText: true, cell: ({ name }) => name },
          { title: 'Type', isText: true, cell: ({ type }) => labelIn(ACCOUNT_LABEL, type) },
          { title: 'Owner', isText: true, cell: ({ ownerPersonId }) => ownerOf(ownerPersonId) },
          { title: 'Balance', cell: ({ balance }) => formatBalance(balance) },
        ]}
        rows={accounts}
        rowKey={(_, index) => index}
      />
      <p className="report-note">
        From the plan “{facts.planName}”, which begins in {assumptions.startYear} and reckons with{' '}
        {formatScalar(assumptions.inflationPct)}% inflation a year.
      </p>
    </ReportSection>
  );
}

/**
 * The label for a type. A type that only another version of the program knows is shown as it is.
 */
const labelIn = (labels: Readonly<Record<string, string>>, type: string): string =>
  new Map(Object.entries(labels)).get(type) ?? type;
