/*
 * Collects one new charitable gift in a local draft and appends it to the plan's retirement
 * actions once qcdRequestOf accepts it. QcdForm owns the draft, while SourceFields and GiftFields
 * read it and send back partial changes. Choosing another donor or year clears the chosen IRA,
 * because the IRAs on offer depend on both. Discarding loses the draft, but IRA types recorded
 * through MissingIraTypes go straight into the plan and remain there.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import { CheckboxField } from '../../form/CheckboxField.tsx';
import { DateField } from '../../form/DateField.tsx';
import { MoneyField } from '../../form/MoneyField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { TextField } from '../../form/TextField.tsx';
import { Button } from '../../kit/Button.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { JumpLink } from '../../kit/JumpLink.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { Record } from '../../kit/Record.tsx';
import { AddButtons } from '../EditorSection.tsx';
import { Subsection } from '../Subsection.tsx';
import { unclassifiedIraSourceAccounts } from './eligibilityFacts.ts';
import {
  RETIREMENT_ACTION_IRA_FACTS_ANCHOR,
  RETIREMENT_ACTION_IRA_FACTS_HEADING,
} from './FactsEditor.tsx';
import { ListNotice } from './ListNotice.tsx';
import { MissingIraTypes } from './MissingIraTypes.tsx';
import {
  emptyQcdAuthoringDraft,
  exactActionYear,
  QCD_CHARITY_ATTESTATIONS,
  QCD_DESIGNATION_KIND_OPTIONS,
  type QcdAuthoringDraft,
} from './qcdDraft.ts';
import { qcdRequestOf } from './qcdRequest.ts';
import { qcdSourceBoundaryIssues, qcdSourceOptions } from './qcdSources.ts';

interface QcdFormProps {
  /**
   * Used only to build the first draft, so a later change of this prop does not alter a form that
   * is already open.
   */
  readonly startYear: number;
  /**
   * Called after a gift has been scheduled and when the user discards the draft.
   */
  readonly onClose: () => void;
}

export function QcdForm({ startYear, onClose }: QcdFormProps) {
  const { plan, update } = usePlan();
  const [draft, setDraft] = useState(() => emptyQcdAuthoringDraft(startYear));
  const [issues, setIssues] = useState<readonly string[]>([]);
  const form = useRef<HTMLDivElement>(null);
  // Runs once after mounting. It takes the first input in the form, which is the tax year, so an
  // input placed above that one would get the focus instead.
  useEffect(() => form.current?.querySelector('input')?.focus(), []);

  // Merges into the latest state and not into the draft of this render, so two changes reported
  // before the next render both survive.
  const change = (changes: Partial<QcdAuthoringDraft>) =>
    setDraft((latest) => ({ ...latest, ...changes }));
  const schedule = () => {
    const result = qcdRequestOf(draft, plan);
    // A refused request leaves the plan untouched and the form open with all answers kept. The
    // reasons stay in view until the next attempt, because editing a field does not clear them.
    if (!result.ok) {
      setIssues(result.issues);
      return;
    }
    // Adds the gift after the existing actions and leaves those as they are.
    update(({ strategies }) => {
      strategies.retirementActions.push(result.request);
    });
    // Reached only after a successful request. QcdSection then unmounts the form, so the next gift
    // starts from an empty draft.
    onClose();
  };
  // Each checkbox uses the attestation's key as the name of a draft field, so an entry added to
  // QCD_CHARITY_ATTESTATIONS needs a boolean of that name in the draft. The number five in the
  // hint is fixed text and has to be kept in step by hand.
  return (
    <div ref={form}>
      <Record chip="New gift" title="Schedule a charitable gift">
        <SourceFields draft={draft} onChange={change} />
        <GiftFields draft={draft} onChange={change} />
        <Subsection
          title="What you're telling the model about this gift"
          hint="Corvanta models this gift only when all five are true. It cannot check them; those answers come from your custodian and the charity."
        >
          <div>
            {QCD_CHARITY_ATTESTATIONS.map(({ key, label }) => (
              <CheckboxField
                key={key}
                label={label}
                value={draft[key]}
                onCommit={(isTrue) => change({ [key]: isTrue })}
              />
            ))}
          </div>
        </Subsection>
        <div role="alert">
          {issues.length > 0 && (
            <ListNotice kind="bad" title="This gift was not created." items={issues} />
          )}
        </div>
        <AddButtons>
          <Button onClick={onClose}>Discard</Button>
          <Button kind="main" onClick={schedule}>
            Schedule this gift
          </Button>
        </AddButtons>
      </Record>
    </div>
  );
}

interface DraftFieldsProps {
  readonly draft: QcdAuthoringDraft;
  /**
   * Takes only the fields that change. A field left out keeps its value, so clearing one means
   * naming it with an empty string or null.
   */
  readonly onChange: (changes: Partial<QcdAuthoringDraft>) => void;
}

/** Fields for the donor, the year and the IRA. Donor and year decide which IRAs are offered. */
function SourceFields({ draft, onChange }: DraftFieldsProps) {
  const { plan } = usePlan();
  const { donorPersonId } = draft;
  // The draft keeps the year as typed text. The parsed year can be missing while that text is
  // unfinished, so code that uses it must allow for that.
  const year = exactActionYear(draft.year);
  // Both results come from the same three inputs, so the notice explains the same list that the
  // select offers. Typing an amount or a charity name changes none of the three and computes
  // nothing again, while recording an IRA type changes the plan and refreshes both.
  const sources = useMemo(
    () => ({
      options: qcdSourceOptions(plan, donorPersonId, year),
      exclusions: qcdSourceBoundaryIssues(plan, donorPersonId, year),
    }),
    [plan, donorPersonId, year],
  );
  // The link to the IRA facts appears only if resolvableInFacts is set, because other exclusions
  // cannot be lifted by recording a fact.
  const { issues, resolvableInFacts } = sources.exclusions;
  // The year and donor fields reset sourceAccountId in the same change, so an IRA picked for 2026
  // is not carried over when the year becomes 2027. The notice's title follows the options: with
  // none left it says that no IRA can fund the gift, otherwise that some cannot. MissingIraTypes
  // is keyed by donor because it remembers the accounts it has asked about, and a new donor must
  // start with a fresh list.
  return (
    <>
      <Fields>
        <TextField
          label="Tax year"
          hint="The year the gift is made. Corvanta models a gift only in a year it has a published QCD limit for."
          value={draft.year}
          onCommit={(typed) => onChange({ year: typed, sourceAccountId: '' })}
        />
        <SelectField
          label="Donor"
          placeholder="Choose the donor"
          options={plan.household.people.map(({ id, name }) => ({
            value: id,
            label: `${name} (ID ${id})`,
          }))}
          value={donorPersonId}
          onCommit={(id) => onChange({ donorPersonId: id, sourceAccountId: '' })}
        />
        <SelectField
          label="Source IRA"
          placeholder="Choose the source IRA"
          hint="The IRA the gift comes out of. Corvanta pays the whole gift from this one account."
          options={sources.options}
          value={draft.sourceAccountId}
          onCommit={(id) => onChange({ sourceAccountId: id })}
        />
      </Fields>
      {issues.length > 0 && (
        <Notice kind="warn">
          <strong>
            {sources.options.length === 0
              ? `No IRA in this plan can fund a gift by this donor in ${draft.year}.`
              : 'Some accounts cannot fund this gift.'}
          </strong>
          <ul>
            {issues.map((issue) => (
              <li key={issue}>{issue}</li>
            ))}
          </ul>
          {resolvableInFacts && (
            <p>
              Record what an IRA needs under{' '}
              <JumpLink to={RETIREMENT_ACTION_IRA_FACTS_ANCHOR}>
                {RETIREMENT_ACTION_IRA_FACTS_HEADING}
              </JumpLink>{' '}
              above or right here, then choose it.
            </p>
          )}
        </Notice>
      )}
      <MissingIraTypes
        key={donorPersonId}
        accounts={unclassifiedIraSourceAccounts(plan).filter(
          ({ ownerPersonId }) => ownerPersonId === donorPersonId,
        )}
      />
    </>
  );
}

/**
 * Edits the answers that do not affect which IRAs are offered, so none of these fields resets
 * another. An invalid amount is stored as null, since otherwise the last valid amount could be
 * scheduled while the field shows something else. The draft holds dollars and the request holds
 * cents: 1,000.50 here becomes 100050 there.
 */
function GiftFields({ draft, onChange }: DraftFieldsProps) {
  // Serves only the date hint, which reads "Must fall in 2026." for that year and speaks of the
  // gift's tax year while none can be parsed. A date outside the year is not stopped by this
  // field's code.
  const year = exactActionYear(draft.year);
  return (
    <Fields>
      <MoneyField
        label="Gift amount"
        allowNull
        fractionDigits={2}
        value={draft.giftAmountDollars}
        onInvalid={() => onChange({ giftAmountDollars: null })}
        onCommit={(dollars) => onChange({ giftAmountDollars: dollars })}
      />
      <DateField
        label="Gift date"
        hint={`Must fall in ${year ?? 'the gift’s tax year'}.`}
        value={draft.executionDate}
        onCommit={(date) => onChange({ executionDate: date })}
      />
      <TextField
        label="Execution sequence"
        hint="Positive whole number; actions on the same date run in this order."
        value={draft.executionSequence}
        onCommit={(typed) => onChange({ executionSequence: typed })}
      />
      <TextField
        label="Charity name"
        value={draft.charityName}
        onCommit={(name) => onChange({ charityName: name })}
      />
      <SelectField
        label="Charity type"
        placeholder="Choose the charity type"
        hint="Every type is listed. Corvanta models the gift for some of them and says so for the rest."
        options={QCD_DESIGNATION_KIND_OPTIONS}
        value={draft.designationKind}
        onCommit={(kind) => onChange({ designationKind: kind })}
      />
    </Fields>
  );
}
