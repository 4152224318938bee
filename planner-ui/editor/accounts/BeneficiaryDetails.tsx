import { useState } from 'react';
import type { InheritedAccount, InheritedBeneficiary } from '#engine/model/inheritedAccount.ts';
import type { RothAccount, TraditionalAccount } from '#engine/model/plan.ts';
import { ROTH_FIVE_YEAR_INCOMPLETE_NOTE } from '#report-model/inheritedTexts.ts';
import { CheckboxField } from '../../form/CheckboxField.tsx';
import { DateField } from '../../form/DateField.tsx';
import { ReadonlyField } from '../../form/ReadonlyField.tsx';
import { SelectField } from '../../form/SelectField.tsx';
import { TextField } from '../../form/TextField.tsx';
import { addAndFocus } from '../../kit/addAndFocus.ts';
import { Button } from '../../kit/Button.tsx';
import { Fields } from '../../kit/Fields.tsx';
import styles from './BeneficiaryDetails.module.css';
import { answerOf, BeneficiaryFactField, type RecordEditing } from './BeneficiaryFactField.tsx';
import { beneficiaryWithClass, beneficiaryWithFact, electionChoices } from './beneficiaryRecord.ts';
import { IndividualBeneficiaryFields } from './IndividualBeneficiaryFields.tsx';
import { citedSource } from './legalCitations.ts';

const BENEFICIARY_CLASSES = [
  { value: 'designated-individual', label: 'Designated individual' },
  { value: 'estate', label: 'Estate (not modeled)' },
  { value: 'trust', label: 'Trust (not modeled)' },
  { value: 'entity', label: 'Entity (not modeled)' },
  { value: 'successor-beneficiary', label: 'Successor beneficiary (not modeled)' },
] as const;

const YEAR_OF_DEATH_ANSWERS = [
  { value: 'true', label: 'Yes, already taken' },
  { value: 'false', label: 'No or not sure' },
] as const;

const OWNER_BIRTH_SOURCE = citedSource('eCFR §1.401(a)(9)-5');

interface BeneficiaryDetailsProps {
  readonly account: TraditionalAccount | RothAccount;
  readonly index: number;
  readonly inherited: InheritedAccount;
  readonly planningYear: number;
  readonly onCommit: (inherited: InheritedAccount) => void;
}

/** Fields for who inherited an account, which decides how fast it has to be emptied. */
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
            help="Who was named for the account when its owner died. Estates, trusts, entities and successors are recorded but not modeled: the planner says so and does not guess a schedule."
            source={citedSource('eCFR §1.401(a)(9)-4(c)')}
            // If a Roth account has no record yet, the plan's checks report the missing record
            // itself.
            path={record ? `${path}.beneficiaryClass` : path}
            options={BENEFICIARY_CLASSES}
            placeholder="Choose beneficiary class"
            value={record?.beneficiaryClass ?? ''}
            onCommit={(chosen) => change(beneficiaryWithClass(chosen, record))}
          />
          {editing && (
            <>
              {editing.record.beneficiaryClass === 'designated-individual' && (
                <IndividualBeneficiaryFields {...editing} choices={electionChoices(inherited)} />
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

/** Shows month and day only if one is recorded or the user asks for them. */
function OwnerBirthFields(editing: RecordEditing) {
  const { record } = editing;
  const [isExact, setExact] = useState(
    record.ownerBirthMonth !== undefined || record.ownerBirthDay !== undefined,
  );
  return (
    <>
      <BeneficiaryFactField
        help="Shows whether the owner had reached the age at which distributions must begin. Some schedules also follow the owner's life expectancy. Close to that age, the year alone may not settle it."
        source={OWNER_BIRTH_SOURCE}
        fact="ownerBirthYear"
        {...editing}
      />
      {isExact ? (
        <>
          <BeneficiaryFactField
            help={BIRTHDAY_HELP}
            source={OWNER_BIRTH_SOURCE}
            fact="ownerBirthMonth"
            {...editing}
          />
          <BeneficiaryFactField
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
  // The five-year period includes the year of the first contribution, so it ends four years later.
  const isIncomplete = startYear !== undefined && startYear + 4 >= planningYear;
  return (
    <BeneficiaryFactField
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
        help="Who or what these facts come from. At first it says that you entered them. Better name a plan document or a custodian's statement."
        path={`${path}.provenance.source`}
        value={provenance.source}
        onCommit={(source) => change({ source })}
      />
      <DateField
        help="The calendar date these beneficiary facts were checked. It belongs to your planning, not to any legal or tax record."
        path={`${path}.provenance.asOf`}
        value={provenance.asOf}
        onCommit={(asOf) => change({ asOf })}
      />
    </>
  );
}
