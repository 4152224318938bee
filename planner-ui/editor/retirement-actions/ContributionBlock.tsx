/*
 * Collects one answer per tax year on a person's deductible IRA contributions. While no year is
 * answered, a button offers to record zero for all of them; below it, each year has a row with its
 * own amount and record button. Amounts are entered in dollars but recorded in cents, and both
 * ways of recording check for id conflicts before they write.
 */
import { useState } from 'react';
import type { Person } from '#engine/model/plan.ts';
import { possessiveOf } from '#engine/model/possessiveOf.ts';
import { MoneyField } from '../../form/MoneyField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { Button } from '../../kit/Button.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { Fold } from '../../kit/Fold.tsx';
import { Notice } from '../../kit/Notice.tsx';
import type { ContributionDonor } from './contributionDonors.ts';
import {
  bulkContributionConflictMessage,
  conflictingContributionYears,
  eligibilityEvidenceIdConflict,
} from './eligibilityEvidenceIds.ts';
import {
  deductibleContributionFor,
  recordDeductibleContribution,
  recordDeductibleContributionZeros,
  removeDeductibleContribution,
} from './eligibilityFacts.ts';
import { centsToPlanDollars, formatUsdCents, nonnegativeDollarsToCents } from './exactCents.ts';
import { FactIssue, FactRow } from './FactRow.tsx';

/**
 * Asks for a person's deductible IRA contributions since the year in which they turned 70½. Such
 * contributions reduce how much of a charitable gift can stay untaxed.
 */
export function ContributionBlock({ person, years }: ContributionDonor) {
  const { plan } = usePlan();
  // Tests for the record, not its amount, so a recorded $0.00 counts as an answer.
  const answered = years.filter((year) => deductibleContributionFor(plan, person.id, year));
  return (
    <Fold
      title={`${person.name}: deductible IRA contributions, ${years[0]} to ${years.at(-1)} (${answered.length} of ${years.length} years on record)`}
    >
      <p>
        Corvanta needs one answer for each of these tax years before it can model a charitable gift
        from {possessiveOf(person.name)} IRA. A year left blank stays unknown; it is not read as a
        year with no contributions.
      </p>
      {answered.length === 0 && <NoContributionsAtAll person={person} years={years} />}
      {years.map((year) => (
        <ContributionRow key={year} person={person} year={year} />
      ))}
    </Fold>
  );
}

/**
 * Rendered only while no year is answered. A successful press gives the years their answers, so
 * this block disappears together with any message in it.
 */
function NoContributionsAtAll({ person, years }: ContributionDonor) {
  const { plan, update } = usePlan();
  const [issue, setIssue] = useState<string | null>(null);
  const record = () => {
    // One conflicting year is enough to stop the whole batch, so the years are written together or
    // not at all.
    const conflicts = conflictingContributionYears(plan, person.id, years);
    if (conflicts.length > 0) setIssue(bulkContributionConflictMessage(conflicts));
    else update((draft) => recordDeductibleContributionZeros(draft, person.id, years));
  };
  return (
    <>
      <Notice
        kind="info"
        action={
          <Button small onClick={record}>
            Record $0.00 for all {years.length} of these years
          </Button>
        }
      >
        <p>No deductible IRA contributions in any of these years: {years.join(', ')}.</p>
        <p>
          Recording this writes one answer per year, and you can change any single year afterwards.
        </p>
      </Notice>
      <FactIssue issue={issue} />
    </>
  );
}

interface ContributionRowProps {
  readonly person: Person;
  readonly year: number;
}

function ContributionRow({ person, year }: ContributionRowProps) {
  const { plan, update } = usePlan();
  const recorded = deductibleContributionFor(plan, person.id, year);
  // Null stands for a blank field and differs from 0. The record is read only when the row mounts:
  // if zeros are recorded for all years afterwards, the title shows $0.00 while the field stays
  // blank.
  const [amount, setAmount] = useState(recorded ? centsToPlanDollars(recorded.amountCents) : null);
  const [issue, setIssue] = useState<string | null>(null);
  // Null if there is no usable amount, in which case the record button only shows a message.
  const cents = nonnegativeDollarsToCents(amount);

  const record = () => {
    if (cents === null) {
      setIssue(`Enter the exact amount contributed for ${year}, or $0.00 if there was none.`);
      return;
    }
    const claim = {
      role: 'deductibleContribution',
      donorPersonId: person.id,
      taxYear: year,
    } as const;
    const conflict = eligibilityEvidenceIdConflict(plan, claim);
    // Without a conflict this is null and clears the message of an earlier attempt.
    setIssue(conflict);
    if (conflict === null) {
      update((draft) => recordDeductibleContribution(draft, person.id, year, cents));
    }
  };
  const remove = () => {
    // The field has its own state, so removing the record alone would leave the old amount in it.
    setAmount(null);
    setIssue(null);
    update((draft) => removeDeductibleContribution(draft, person.id, year));
  };
  // The button names the sum only once it converts to cents: an amount of 1234.5 reads as
  // $1,234.50.
  const contributed = cents === null ? 'an amount' : formatUsdCents(cents);
  return (
    <FactRow
      title={recorded ? `${year} · ${formatUsdCents(recorded.amountCents)}` : String(year)}
      isOnRecord={recorded !== undefined}
      issue={issue}
      recordLabel={`Record: ${person.name} contributed ${contributed} to a deductible IRA for ${year}`}
      onRecord={record}
      onRemove={remove}
    >
      <Fields>
        <MoneyField
          label={`Deductible IRA contributions for ${year}`}
          hint="Blank is not $0.00. Enter $0.00 to state that there were none."
          allowNull
          fractionDigits={2}
          value={amount}
          onInvalid={() => setAmount(null)}
          onCommit={setAmount}
        />
      </Fields>
    </FactRow>
  );
}
