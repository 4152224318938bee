/*
 * Lists one row per year for an IRA and lets the user state, with a plan year end date, whether
 * the employer contributed. What is entered stays in the row's own state until the record button
 * is pressed; findIssue then checks it, and only an answer without an issue is written to the
 * plan. The plan in turn feeds the list of years and each row's on-record status.
 */
import { useState } from 'react';
import type { TraditionalAccount } from '#engine/model/plan.ts';
import { parseCivilIsoDate } from '#engine/params/civilDates.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { DateField } from '../../form/DateField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { addAndFocus } from '../../kit/addAndFocus.ts';
import { Button } from '../../kit/Button.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { AddButtons } from '../EditorSection.tsx';
import { Subsection } from '../Subsection.tsx';
import { eligibilityEvidenceIdConflict } from './eligibilityEvidenceIds.ts';
import {
  namedQcdYearsForSource,
  recordSepSimpleActivity,
  removeSepSimpleActivity,
  sepSimpleActivityFor,
  sepSimpleActivityYears,
} from './eligibilityFacts.ts';
import { FactRow } from './FactRow.tsx';

/**
 * Asks in which years an employer still contributed to a SEP or SIMPLE IRA. In such a year, the IRA
 * cannot fund a charitable gift.
 */
export function ActivityBlock({ account }: { readonly account: TraditionalAccount }) {
  const { plan } = usePlan();
  const { id, name } = account;
  // Years added by the button are kept here, not in the plan, so one without a recorded answer can
  // be gone once the block unmounts.
  const [addedYears, setAddedYears] = useState<readonly number[]>([]);
  // The Set drops years that several sources name. The projection's start year is always included,
  // so there is at least one row and Math.max below gets a number. With 2025 on record and a start
  // year of 2026, the rows are 2025 and 2026, and the button adds 2027.
  const listed = new Set([
    ...sepSimpleActivityYears(plan, id),
    ...addedYears,
    ...namedQcdYearsForSource(plan, id),
    projectionStartYear(plan, new Date()),
  ]);
  const years = [...listed].sort((a, b) => a - b);
  return (
    <Subsection
      title={`Employer contributions to ${name}`}
      hint="Corvanta needs an answer for the year of a charitable gift before it can model one from a SEP or SIMPLE IRA. A year you have not answered stays unknown; it is not read as a year with no contribution."
    >
      {years.map((year) => (
        <ActivityRow key={year} accountId={id} year={year} />
      ))}
      <AddButtons>
        <Button
          small
          onClick={() => addAndFocus(() => setAddedYears([...addedYears, Math.max(...years) + 1]))}
        >
          + Year
        </Button>
      </AddButtons>
    </Subsection>
  );
}

const ANSWERS = [
  { value: 'none', label: 'No employer contribution was made for this plan year' },
  { value: 'made', label: 'An employer contribution was made for this plan year' },
] as const;

type Answer = (typeof ANSWERS)[number]['value'];

interface ActivityRowProps {
  readonly accountId: string;
  readonly year: number;
}

function ActivityRow({ accountId, year }: ActivityRowProps) {
  const { plan, update } = usePlan();
  const recorded = sepSimpleActivityFor(plan, accountId, year);
  // The record only supplies the initial values of the date and the answer; later changes to the
  // plan do not reach these fields.
  const [endDate, setEndDate] = useState(recorded?.planYearEndDate ?? '');
  const [answer, setAnswer] = useState<Answer | ''>(
    recorded ? (recorded.employerContributionMadeForPlanYear ? 'made' : 'none') : '',
  );
  const [issue, setIssue] = useState<string | null>(null);

  // Returns the first problem found, or null if the answer can be recorded.
  const findIssue = () => {
    if (answer === '') return `Choose an answer for ${year}, or leave the year off the record.`;
    // If parsing gives no result, the year is undefined here, so such a date is refused with the
    // same message as one in another year, for example 2026-12-31 for 2027.
    if (parseCivilIsoDate(endDate)?.year !== year) {
      return `Enter the plan year end date; it must fall in ${year}.`;
    }
    return eligibilityEvidenceIdConflict(plan, {
      role: 'sepSimpleActivity',
      sourceAccountId: accountId,
      actionTaxYear: year,
    });
  };
  const record = () => {
    const found = findIssue();
    // Set even when null, which clears the message of an earlier attempt.
    setIssue(found);
    if (found === null) {
      update((draft) =>
        recordSepSimpleActivity(draft, accountId, year, endDate, answer === 'made'),
      );
    }
  };
  // Resets both fields by hand, because removing the record alone would leave the old answer in
  // them.
  const remove = () => {
    setEndDate('');
    setAnswer('');
    setIssue(null);
    update((draft) => removeSepSimpleActivity(draft, accountId, year));
  };
  return (
    <FactRow
      title={String(year)}
      isOnRecord={recorded !== undefined}
      issue={issue}
      recordLabel={activityStatement(year, answer, endDate)}
      onRecord={record}
      onRemove={remove}
    >
      <Fields>
        <DateField
          label={`Plan year end date for ${year}`}
          hint={`Must fall in ${year}.`}
          value={endDate}
          onCommit={setEndDate}
        />
        <SelectField
          label={`Employer contribution for ${year}`}
          placeholder="Not on record"
          options={ANSWERS}
          value={answer}
          onCommit={setAnswer}
        />
      </Fields>
    </FactRow>
  );
}

/**
 * Words the button as the statement the user is about to make, so the label changes with the
 * fields.
 */
function activityStatement(year: number, answer: Answer | '', endDate: string): string {
  if (answer === '') return `Record ${year}`;
  const contribution = answer === 'made' ? 'an' : 'no';
  const planYear =
    endDate === '' ? 'the plan year you enter above' : `the plan year ending ${endDate}`;
  return `Record: this IRA received ${contribution} employer SEP or SIMPLE contribution for ${planYear}`;
}
