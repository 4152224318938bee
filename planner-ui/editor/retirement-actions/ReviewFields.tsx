/*
 * Edits the answers needed to review one migrated withdrawal or conversion, while the parent holds
 * the draft. Person and execution date decide which source accounts are offered, so changing
 * either can take back a source already chosen. The confirmation of the full amount applies to one
 * source and is cleared whenever the source changes. A withdrawal also asks for its purpose, and a
 * conversion for its destination and tax funding.
 */
import { useMemo } from 'react';
import type { Plan } from '#engine/model/plan.ts';
import { CheckboxField } from '../../form/CheckboxField.tsx';
import { DateField } from '../../form/DateField.tsx';
import { MoneyField } from '../../form/MoneyField.tsx';
import { SelectField } from '../../form/SelectField.tsx';
import { TextField } from '../../form/TextField.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { formatPositiveUsdCents } from './exactCents.ts';
import { ListNotice } from './ListNotice.tsx';
import type { ManualEditorDraft } from './manualIntent.ts';
import {
  type ReviewTarget,
  retirementActionManualPersonSupportIssue,
  retirementActionManualSourceSupportIssue,
} from './manualSupport.ts';
import { destinationOptions, sourceBoundaryIssues, sourceOptions } from './reviewChoices.ts';

interface ReviewFieldsProps {
  readonly plan: Plan;
  /**
   * Supplies the year, amount and kind, which this review shows but does not let the user change.
   */
  readonly target: ReviewTarget;
  readonly draft: ManualEditorDraft;
  /**
   * Receives only the changed fields, which the parent merges into its draft. Fields that must
   * change together therefore go into one call.
   */
  readonly onChange: (changes: Partial<ManualEditorDraft>) => void;
}

/**
 * The const assertion keeps each value as a literal type, so a committed purpose is more exact
 * than a plain string.
 */
const PURPOSES = [
  { value: 'spending', label: 'Spending' },
  { value: 'goal', label: 'Goal' },
  { value: 'taxPayment', label: 'Tax payment' },
  { value: 'other', label: 'Other' },
] as const;

export function ReviewFields({ plan, target, draft, onChange }: ReviewFieldsProps) {
  const { year, requestedAmount } = target;
  const { personId, sourceAccountId, executionDate } = draft;
  const amount = formatPositiveUsdCents(requestedAmount);
  // The date is an input because an account can be ruled out on one day and allowed on another.
  // Both lists use the same choice, so the reasons shown match the options offered.
  const sources = useMemo(() => {
    const choice = { plan, target, personId, executionDate };
    return { options: sourceOptions(choice), issues: sourceBoundaryIssues(choice) };
  }, [plan, target, personId, executionDate]);
  // A null issue means that the person can act in the target year. Others are left out of the
  // select and their reasons are listed above it.
  const people = plan.household.people.map((person) => ({
    person,
    issue: retirementActionManualPersonSupportIssue(person, year),
  }));
  // A null issue adds nothing and a text adds itself, so null followed by one reason gives a list
  // with just that reason.
  const absences = people.flatMap(({ issue }) => issue ?? []);

  // Keeps the chosen source if it still fits the new date, and otherwise clears it along with its
  // confirmation. An account allowed only from 2028-08-31 survives a move to 2028-09-01, but not
  // one to 2028-06-15.
  const changeDate = (date: string) => {
    const source = plan.accounts.find(({ id }) => id === sourceAccountId);
    // Uses the new date from the argument, because the draft still holds the old one at this
    // point.
    const choice = { plan, target, personId, executionDate: date };
    // With no source chosen the lookup finds nothing, and clearing the fields is then harmless
    // because the source is already blank.
    const staysPossible =
      source !== undefined && retirementActionManualSourceSupportIssue(source, choice) === null;
    // Spreading false adds no fields, so a source that still fits is not mentioned. Date and
    // cleared answers travel in one change, which leaves no moment with a new date and an
    // unsuitable source.
    onChange({
      executionDate: date,
      ...(!staysPossible && { sourceAccountId: '', fullSourceAmountConfirmed: false }),
    });
  };
  // Choosing a person also clears the destination, since the Roth accounts on offer depend on that
  // person. Choosing a source clears just the confirmation, so the user has to confirm the full
  // amount again for the new account.
  return (
    <>
      {absences.length > 0 && (
        <ListNotice
          kind="warn"
          title="Some household members are unavailable for this action year."
          items={absences}
        />
      )}
      <Fields>
        <SelectField
          label="Person"
          placeholder="Choose a person"
          options={people
            .filter(({ issue }) => issue === null)
            .map(({ person }) => ({
              value: person.id,
              label: `${person.name} (ID ${person.id})`,
            }))}
          value={personId}
          onCommit={(id) =>
            onChange({
              personId: id,
              sourceAccountId: '',
              destinationRothAccountId: '',
              fullSourceAmountConfirmed: false,
            })
          }
        />
        <SelectField
          label="Source account"
          placeholder="Choose a source account"
          hint={`This bounded review assigns one source. The exact preserved amount is ${amount}.`}
          options={sources.options}
          value={sourceAccountId}
          onCommit={(id) => onChange({ sourceAccountId: id, fullSourceAmountConfirmed: false })}
        />
      </Fields>
      {sources.issues.length > 0 && (
        <ListNotice
          kind="warn"
          title={
            sources.options.length === 0
              ? 'No currently executable source is available for this person.'
              : 'Some source accounts are unavailable for this review.'
          }
          items={sources.issues}
        />
      )}
      <CheckboxField
        label={`Assign the full ${amount} to this source`}
        value={draft.fullSourceAmountConfirmed}
        onCommit={(confirmed) => onChange({ fullSourceAmountConfirmed: confirmed })}
      />
      <Fields>
        <DateField
          label="Execution date"
          hint={`Must fall in ${year}; the action will not be moved to another date.`}
          value={executionDate}
          onCommit={changeDate}
        />
        <TextField
          label="Execution sequence"
          hint="Positive whole number; actions on the same date run in this order."
          value={draft.executionSequence}
          onCommit={(executionSequence) => onChange({ executionSequence })}
        />
        {target.kind === 'legacyAggregateWithdrawal' && (
          <SelectField
            label="Withdrawal purpose"
            placeholder="Choose a purpose"
            options={PURPOSES}
            value={draft.withdrawalPurpose}
            onCommit={(withdrawalPurpose) => onChange({ withdrawalPurpose })}
          />
        )}
      </Fields>
      {target.kind === 'legacyAggregateRothConversion' && (
        <ConversionFields plan={plan} draft={draft} onChange={onChange} />
      )}
    </>
  );
}

/**
 * Withholding can be chosen although it is unsupported. The choice brings up a notice that names
 * the two usable ways.
 */
const FUNDINGS = [
  { value: 'externalCash', label: 'External cash' },
  {
    value: 'conversionPrincipalWithholding',
    label: 'Withhold conversion principal (unsupported)',
  },
  { value: 'noneExpected', label: 'No tax funding expected' },
] as const;

/**
 * Asks where a conversion goes and how its tax is paid. The amount and its confirmation appear
 * only for external cash.
 */
function ConversionFields({ plan, draft, onChange }: Omit<ReviewFieldsProps, 'target'>) {
  const { personId, conversionTaxFunding } = draft;
  // Depends on the plan and the person alone, so a change of source or date leaves the
  // destinations as they are.
  const destinations = useMemo(() => destinationOptions(plan, personId), [plan, personId]);
  // Shared by a change of funding and an invalid amount. If 1.25 was entered and confirmed,
  // switching to no funding and back gives an empty amount and an unticked box.
  const withoutAmount = { taxFundingAmountDollars: null, externalCashAttested: false };
  // A newly committed amount clears the confirmation too, because the user confirmed the cash for
  // a different sum.
  return (
    <>
      <Fields>
        <SelectField
          label="Roth destination account"
          placeholder="Choose a Roth IRA"
          options={destinations}
          value={draft.destinationRothAccountId}
          onCommit={(id) => onChange({ destinationRothAccountId: id })}
        />
        <SelectField
          label="Conversion tax funding"
          placeholder="Choose tax funding"
          options={FUNDINGS}
          value={conversionTaxFunding}
          onCommit={(funding) => onChange({ conversionTaxFunding: funding, ...withoutAmount })}
        />
        {conversionTaxFunding === 'externalCash' && (
          <MoneyField
            label="Tax-funding amount"
            allowNull
            fractionDigits={2}
            value={draft.taxFundingAmountDollars}
            onInvalid={() => onChange(withoutAmount)}
            onCommit={(dollars) =>
              onChange({ taxFundingAmountDollars: dollars, externalCashAttested: false })
            }
          />
        )}
      </Fields>
      {conversionTaxFunding === 'externalCash' && (
        <CheckboxField
          label="I confirm this external cash is available"
          value={draft.externalCashAttested}
          onCommit={(externalCashAttested) => onChange({ externalCashAttested })}
        />
      )}
      {conversionTaxFunding === 'conversionPrincipalWithholding' && (
        <Notice kind="warn">
          Conversion-principal withholding is not supported.
          <p>Choose external cash or no tax funding expected to complete this review.</p>
        </Notice>
      )}
    </>
  );
}
