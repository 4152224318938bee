import { useState } from 'react';
import type { StateTaxYearHouseholdFacts } from '#engine/model/householdYearFacts.ts';
import { OptionalBooleanSelect } from '../../form/OptionalBooleanSelect.tsx';
import { usePlan } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { Record } from '../../kit/Record.tsx';
import { FederalExemptionFields } from './FederalExemptionFields.tsx';
import { IowaFields } from './IowaFields.tsx';
import { OptionalCountField, OptionalMoneyField } from './OptionalNumberFields.tsx';
import { RecipientAmounts } from './RecipientAmounts.tsx';
import { useRecipientEntries } from './recipientEntries.ts';
import styles from './YearRowEditor.module.css';
import {
  patchHouseholdYearFacts,
  removeHouseholdYearFacts,
  type YearFactChanges,
} from './yearFacts.ts';

/** The states that ask for facts of their own. */
export const STATE_TAX_WORKSHEET_STATES = ['CT', 'IA', 'MA', 'OR', 'VT', 'WI', 'WV'] as const;

/** Empty: the fields of all states show. */
export type StateFilter = (typeof STATE_TAX_WORKSHEET_STATES)[number] | '';

interface YearRowEditorProps {
  readonly facts: StateTaxYearHouseholdFacts;
  readonly stateFilter: StateFilter;
}

/** What is typed but not recorded yet is kept here, or another filter would lose it. */
export function YearRowEditor({ facts, stateFilter }: YearRowEditorProps) {
  const { update } = usePlan();
  const [isEnteringExemptions, setEnteringExemptions] = useState(false);
  const recipients = useRecipientEntries(facts);
  const { year } = facts;
  const patch = (changes: YearFactChanges) =>
    update((draft) => patchHouseholdYearFacts(draft, year, changes));
  const isShownFor = (...states: StateFilter[]) =>
    stateFilter === '' || states.includes(stateFilter);
  return (
    <Record
      chip={`Tax year ${year}`}
      title="Household worksheet row"
      removeLabel={`Remove state tax worksheet facts for ${year}`}
      onRemove={() => update((draft) => removeHouseholdYearFacts(draft, year))}
    >
      <p className={styles['hint']}>
        This row is shared across every state you lived in during {year}. Generic counts apply to
        the whole household; state-prefixed amounts stay on this row when you move. Use the state
        filter above to show only the fields that matter for a jurisdiction.
      </p>
      <Fields>
        <SelectField
          label="State filing status (override)"
          help="Leave unknown to use the household filing status from the Household screen for this year."
          options={STATE_FILING_OPTIONS}
          value={facts.stateFilingStatus ?? ''}
          onCommit={(status) => patch({ stateFilingStatus: status || undefined })}
        />
        <OptionalCountField
          label="Personal exemption count"
          help="Taxpayers claiming a personal exemption on the state return. Blank stays unknown; enter 0 when none apply."
          value={facts.exemptionTaxpayerCount}
          onCommit={(exemptionTaxpayerCount) => patch({ exemptionTaxpayerCount })}
        />
        <OptionalCountField
          label="Dependent exemption count"
          help="Dependents claimed on the state return. Blank stays unknown; enter 0 when none apply."
          value={facts.exemptionDependentCount}
          onCommit={(exemptionDependentCount) => patch({ exemptionDependentCount })}
        />
        <OptionalCountField
          label="Age 65+ exemption count"
          help="Household members age 65 or older qualifying for a state age exemption (Massachusetts, Illinois, Wisconsin, and similar). Derived from dates of birth when left blank."
          value={facts.age65EligibleCount}
          onCommit={(age65EligibleCount) => patch({ age65EligibleCount })}
        />
        {isShownFor('VT', 'MA') && (
          <OptionalCountField
            label="§63(f) qualification count"
            help="Vermont and Massachusetts age-blindness §63(f) qualifications. Blank stays unknown."
            value={facts.section63fQualificationCount}
            onCommit={(section63fQualificationCount) => patch({ section63fQualificationCount })}
          />
        )}
        {isShownFor('WV') && (
          <FederalExemptionFields
            facts={facts}
            patch={patch}
            isEntering={isEnteringExemptions}
            setEntering={setEnteringExemptions}
          />
        )}
        {isShownFor('WI') && (
          <>
            <OptionalBooleanSelect
              label="Claimed as dependent (Wisconsin)"
              help="Whether anyone could claim you as a dependent on a federal return."
              value={facts.claimedAsDependent}
              onCommit={(claimedAsDependent) => patch({ claimedAsDependent })}
            />
            <OptionalMoneyField
              label="Wisconsin worksheet income (standard deduction)"
              help="The Wisconsin Form 1 income line used for the standard deduction worksheet, not federal AGI."
              value={facts.wisconsinIncomeForStandardDeduction}
              onCommit={(wisconsinIncomeForStandardDeduction) =>
                patch({ wisconsinIncomeForStandardDeduction })
              }
            />
          </>
        )}
        {isShownFor('CT') && (
          <OptionalMoneyField
            label="Connecticut AGI"
            help="Connecticut adjusted gross income from your CT return, not copied from federal AGI."
            value={facts.connecticutAgi}
            onCommit={(connecticutAgi) => patch({ connecticutAgi })}
          />
        )}
        {isShownFor('OR') && (
          <OptionalMoneyField
            label="Oregon household income"
            help="Oregon household income for the retirement income credit worksheet."
            value={facts.oregonHouseholdIncome}
            onCommit={(oregonHouseholdIncome) => patch({ oregonHouseholdIncome })}
          />
        )}
        {isShownFor('VT') && (
          <>
            <OptionalMoneyField
              label="Vermont U.S. obligation adjustment"
              help="Interest on U.S. obligations subtracted on the Vermont return."
              value={facts.vermontUsObligationAdjustment}
              onCommit={(vermontUsObligationAdjustment) => patch({ vermontUsObligationAdjustment })}
            />
            <SelectField
              label="Vermont retirement election"
              help="When both civil-service and Social Security exclusions could apply, which election you made."
              options={VT_ELECTION_OPTIONS}
              value={facts.vermontRetirementElection ?? ''}
              onCommit={(election) => patch({ vermontRetirementElection: election || undefined })}
            />
          </>
        )}
        {isShownFor('IA') && <IowaFields facts={facts} patch={patch} />}
      </Fields>
      {isShownFor('VT', 'OR') && <RecipientAmounts recipients={recipients} />}
    </Record>
  );
}

const STATE_FILING_OPTIONS = [
  { value: '', label: 'Unknown (use household default)' },
  { value: 'single', label: 'Single' },
  { value: 'marriedFilingJointly', label: 'Married filing jointly' },
  { value: 'marriedFilingSeparately', label: 'Married filing separately' },
  { value: 'headOfHousehold', label: 'Head of household' },
  { value: 'qualifyingSurvivingSpouse', label: 'Qualifying surviving spouse' },
] as const;

const VT_ELECTION_OPTIONS = [
  { value: '', label: 'Unknown (not recorded)' },
  { value: 'civilService', label: 'Civil-service exclusion' },
  { value: 'socialSecurity', label: 'Social Security exclusion' },
] as const;
