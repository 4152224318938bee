import { useState } from 'react';
import type { InheritedAccount, InheritedBeneficiary } from '#engine/model/inheritedAccount.ts';
import type { RothAccount, TraditionalAccount } from '#engine/model/plan.ts';
import { CheckboxField } from '../../form/CheckboxField.tsx';
import { DateField } from '../../form/DateField.tsx';
import type { PlanFieldProps } from '../../form/fieldHelp.tsx';
import { NumberField } from '../../form/NumberField.tsx';
import { ReadonlyField } from '../../form/ReadonlyField.tsx';
import { SelectField } from '../../form/SelectField.tsx';
import { TextField } from '../../form/TextField.tsx';
import { addAndFocus } from '../../kit/addAndFocus.ts';
import { Button } from '../../kit/Button.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { ROTH_FIVE_YEAR_INCOMPLETE_NOTE } from '../../reports/inheritedTexts.ts';
import styles from './BeneficiaryDetails.module.css';
import {
  beneficiaryWithCategory,
  beneficiaryWithClass,
  beneficiaryWithElection,
  beneficiaryWithFact,
  beneficiaryWithSoleAnswer,
  electionChoices,
} from './beneficiaryRecord.ts';
import { citedSource } from './legalCitations.ts';

const BENEFICIARY_CLASSES = [
  { value: 'designated-individual', label: 'Designated individual' },
  { value: 'estate', label: 'Estate (not modeled)' },
  { value: 'trust', label: 'Trust (not modeled)' },
  { value: 'entity', label: 'Entity (not modeled)' },
  { value: 'successor-beneficiary', label: 'Successor beneficiary (not modeled)' },
] as const;

const CATEGORIES = [
  { value: 'none', label: 'None (ordinary designated beneficiary)' },
  { value: 'surviving-spouse', label: 'Surviving spouse' },
  { value: 'minor-child', label: 'Minor child of the owner' },
  { value: 'disabled', label: 'Disabled' },
  { value: 'chronically-ill', label: 'Chronically ill' },
  { value: 'not-more-than-10-years-younger', label: 'Not more than 10 years younger' },
] as const;

const SOLE_ANSWERS = [
  { value: 'true', label: 'Yes, sole beneficiary' },
  { value: 'false', label: 'No, one of several' },
] as const;

const ELECTION_LABELS = {
  none: 'No separate election recorded',
  'remain-beneficiary': 'Remain beneficiary',
  'treat-as-own': 'Treat as own IRA',
  'ten-year-election': 'Elect 10-year rule',
} as const;

const YEAR_OF_DEATH_ANSWERS = [
  { value: 'true', label: 'Yes, already taken' },
  { value: 'false', label: 'No or not sure' },
] as const;

const EDB_SOURCE = citedSource('eCFR §1.401(a)(9)-4(e)');
const ELECTION_SOURCE = citedSource('eCFR §1.408-8(c)');
const TEN_YEAR_ELECTION_SOURCE = citedSource('eCFR §1.401(a)(9)-3(c)(5)(iii)');
const OWNER_BIRTH_SOURCE = citedSource('eCFR §1.401(a)(9)-5');

interface BeneficiaryDetailsProps {
  readonly account: TraditionalAccount | RothAccount;
  readonly index: number;
  readonly inherited: InheritedAccount;
  readonly planningYear: number;
  readonly onCommit: (inherited: InheritedAccount) => void;
}

/** Who inherited an account, which decides how fast it has to be emptied. */
export function BeneficiaryDetails({
  account,
  index,
  inherited,
  planningYear,
  onCommit,
}: BeneficiaryDetailsProps) {
  const { beneficiary: record } = inherited;
  const [isAskedFor, setAskedFor] = useState(false);
  const isRoth = account.type === 'roth';
  const isShown = isRoth || isAskedFor || record !== undefined;
  const path = `accounts.${index}.inherited.beneficiary`;
  const change = (beneficiary: InheritedBeneficiary) => onCommit({ ...inherited, beneficiary });
  const editing = record && { record, path, onChange: change };
  return (
    <fieldset className={styles['details']}>
      <legend>Beneficiary details</legend>
      {isRoth ? (
        <p>
          Inherited Roth accounts need beneficiary details; the simpler planning estimate never
          covered Roth.
        </p>
      ) : (
        <CheckboxField
          label="Use beneficiary details"
          help="Optional. Without them, the account keeps the simpler planning estimate. With them, withdrawals follow the IRS schedule that fits the facts."
          value={isShown}
          onCommit={(isUsed) => {
            setAskedFor(isUsed);
            if (isUsed) return;
            const { beneficiary: _, ...estimated } = inherited;
            onCommit(estimated);
          }}
        />
      )}
      {isShown && (
        <Fields>
          <SelectField
            label="Beneficiary class"
            help="Who was named for the account when its owner died. Estates, trusts, entities and successors are recorded but not modeled: the planner says so and does not guess a schedule."
            source={citedSource('eCFR §1.401(a)(9)-4(c)')}
            // Without a record, its absence is what may be wrong.
            path={record ? `${path}.beneficiaryClass` : path}
            options={BENEFICIARY_CLASSES}
            placeholder="Choose beneficiary class"
            value={record?.beneficiaryClass ?? ''}
            onCommit={(chosen) => change(beneficiaryWithClass(chosen, record))}
          />
          {editing && (
            <>
              {editing.record.beneficiaryClass === 'designated-individual' && (
                <IndividualFields {...editing} choices={electionChoices(inherited)} />
              )}
              <OwnerBirthFields {...editing} />
              {inherited.decedentHadStartedRmds && <YearOfDeathField {...editing} />}
              {isRoth && <RothStartYearField {...editing} planningYear={planningYear} />}
              <ProvenanceFields {...editing} />
            </>
          )}
        </Fields>
      )}
    </fieldset>
  );
}

interface RecordEditing {
  readonly record: InheritedBeneficiary;
  readonly path: string;
  readonly onChange: (record: InheritedBeneficiary) => void;
}

interface IndividualFieldsProps extends RecordEditing {
  readonly choices: ReturnType<typeof electionChoices>;
}

function IndividualFields({ choices, ...editing }: IndividualFieldsProps) {
  const { record, path, onChange } = editing;
  const { edbCategory, soleBeneficiary, election = 'none' } = record;
  return (
    <>
      <SelectField
        label="Eligible designated beneficiary category"
        help="Fixed when the owner died. Choose “None” for an ordinary designated beneficiary. Disability and chronic illness are legal findings: choose them only once they are established."
        source={EDB_SOURCE}
        path={`${path}.edbCategory`}
        options={CATEGORIES}
        placeholder="Choose EDB category"
        value={edbCategory ?? ''}
        onCommit={(category) => onChange(beneficiaryWithCategory(record, category))}
      />
      <FactNumberField
        label="Beneficiary birth year"
        help="For schedules that follow life expectancy, and to check that the beneficiary was alive when the owner died."
        source={citedSource('eCFR §1.401(a)(9)-4')}
        fact="beneficiaryBirthYear"
        {...editing}
      />
      <SelectField
        label="Sole beneficiary"
        help="With several beneficiaries, the schedule depends on how the account was divided, which is not modeled. The planner then says so and shows no schedule of its own."
        source={citedSource('eCFR §1.401(a)(9)-8(a)')}
        path={`${path}.soleBeneficiary`}
        options={SOLE_ANSWERS}
        placeholder="Choose..."
        value={answerOf(soleBeneficiary)}
        onCommit={(answer) => onChange(beneficiaryWithSoleAnswer(record, answer === 'true'))}
      />
      {choices.length > 1 && (
        <SelectField
          label="Distribution election"
          help="Record an explicit election only when it was made. The planner never takes silence for a choice. What can be chosen depends on the category. Treas. Reg. §1.408-8(c) governs what a spouse may elect, §1.401(a)(9)-3(c)(5)(iii) the 10-year rule."
          source={election === 'ten-year-election' ? TEN_YEAR_ELECTION_SOURCE : ELECTION_SOURCE}
          path={`${path}.election`}
          options={choices.map((choice) => ({ value: choice, label: ELECTION_LABELS[choice] }))}
          value={election}
          onCommit={(choice) => onChange(beneficiaryWithElection(record, choice))}
        />
      )}
      {election === 'treat-as-own' && (
        <>
          <FactNumberField
            label="Treat-as-own election year"
            help="The calendar year from which the account counts as the surviving spouse's own. Before it, the plan treats it as inherited."
            source={ELECTION_SOURCE}
            fact="treatAsOwnElectionYear"
            {...editing}
          />
          <CheckboxField
            label="Spouse has unlimited withdrawal right"
            help="Only a spouse who may withdraw without limit can treat the account as their own. If you are not sure, ask a professional to check the account's terms."
            source={ELECTION_SOURCE}
            value={record.spouseUnlimitedWithdrawalRight ?? false}
            onCommit={(hasRight) =>
              onChange(beneficiaryWithFact(record, 'spouseUnlimitedWithdrawalRight', hasRight))
            }
          />
        </>
      )}
    </>
  );
}

/** The year is mostly enough. */
function OwnerBirthFields(editing: RecordEditing) {
  const { record } = editing;
  const [isExact, setExact] = useState(
    record.ownerBirthMonth !== undefined || record.ownerBirthDay !== undefined,
  );
  return (
    <>
      <FactNumberField
        label="Original owner birth year"
        help="Shows whether the owner had reached the age at which distributions must begin. Some schedules also follow the owner's life expectancy. Close to that age, the year alone may not settle it."
        source={OWNER_BIRTH_SOURCE}
        fact="ownerBirthYear"
        {...editing}
      />
      {isExact ? (
        <>
          <FactNumberField
            label="Original owner birth month"
            help={BIRTHDAY_HELP}
            source={OWNER_BIRTH_SOURCE}
            fact="ownerBirthMonth"
            {...editing}
          />
          <FactNumberField
            label="Original owner birth day"
            help={BIRTHDAY_HELP}
            source={OWNER_BIRTH_SOURCE}
            fact="ownerBirthDay"
            {...editing}
          />
        </>
      ) : (
        <ReadonlyField
          label="Original owner birth date"
          value={
            <Button small onClick={() => addAndFocus(() => setExact(true))}>
              Add month/day precision
            </Button>
          }
        />
      )}
    </>
  );
}

const BIRTHDAY_HELP =
  'Optional, for an owner who was close to the age at which distributions must begin. Month and day have to form a real date with the year.';

function YearOfDeathField({ record, path, onChange }: RecordEditing) {
  const fact = 'ownerYearOfDeathRmdSatisfied';
  return (
    <SelectField
      label="Owner's year-of-death RMD was satisfied"
      help="Whether the distribution that the owner had to take in the year of death was taken. Without an answer, the schedule counts it as not taken. “No or not sure” records just that."
      source={citedSource('eCFR §1.408-8(e)')}
      path={`${path}.${fact}`}
      options={YEAR_OF_DEATH_ANSWERS}
      placeholder="Choose..."
      value={answerOf(record[fact])}
      onCommit={(answer) => onChange(beneficiaryWithFact(record, fact, answer === 'true'))}
    />
  );
}

interface RothStartYearFieldProps extends RecordEditing {
  readonly planningYear: number;
}

function RothStartYearField({ planningYear, ...editing }: RothStartYearFieldProps) {
  const { roth5YearStartYear: startYear } = editing.record;
  // The period ends with the fourth year after the one of the first contribution.
  const isIncomplete = startYear !== undefined && startYear + 4 >= planningYear;
  return (
    <FactNumberField
      label="Roth 5-year start year"
      help="The year of the original owner's first Roth contribution. Earnings come out untaxed once five tax years have passed. This is for planning and no tax record."
      source={citedSource('eCFR §1.408A-6')}
      warning={isIncomplete ? ROTH_FIVE_YEAR_INCOMPLETE_NOTE : null}
      fact="roth5YearStartYear"
      {...editing}
    />
  );
}

function ProvenanceFields({ record, path, onChange }: RecordEditing) {
  const { provenance } = record;
  const change = (changes: Partial<typeof provenance>) =>
    onChange({ ...record, provenance: { ...provenance, ...changes } });
  return (
    <>
      <TextField
        label="Fact source"
        help="Who or what these facts come from. At first it says that you entered them. Better name a plan document or a custodian's statement."
        path={`${path}.provenance.source`}
        value={provenance.source}
        onCommit={(source) => change({ source })}
      />
      <DateField
        label="Facts as of"
        help="The calendar date these beneficiary facts were checked. It belongs to your planning, not to any legal or tax record."
        path={`${path}.provenance.asOf`}
        value={provenance.asOf}
        onCommit={(asOf) => change({ asOf })}
      />
    </>
  );
}

interface FactNumberFieldProps extends RecordEditing, Omit<PlanFieldProps, 'path'> {
  readonly fact:
    | 'beneficiaryBirthYear'
    | 'treatAsOwnElectionYear'
    | 'ownerBirthYear'
    | 'ownerBirthMonth'
    | 'ownerBirthDay'
    | 'roth5YearStartYear';
  readonly warning?: string | null;
}

/** Takes the number as typed: a blank one is unknown, and the plan's check judges the rest. */
function FactNumberField({ fact, record, path, onChange, ...field }: FactNumberFieldProps) {
  return (
    <NumberField
      {...field}
      path={`${path}.${fact}`}
      allowNull
      value={record[fact] ?? null}
      onCommit={(value) => onChange(beneficiaryWithFact(record, fact, value ?? undefined))}
    />
  );
}

function answerOf(fact: boolean | undefined): 'true' | 'false' | '' {
  return fact === undefined ? '' : `${fact}`;
}
