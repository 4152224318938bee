import { useId, useState } from 'react';
import type { Pension } from '#engine/model/plan.ts';
import {
  PENSION_QUESTIONS,
  PENSION_QUESTIONS_HINT,
  PREVIOUSLY_TAXED_BASIS,
} from '#engine/tax/stateTax/worksheet/pensionQuestions.ts';
import { MoneyField } from '../../form/MoneyField.tsx';
import { NumberField, PercentField } from '../../form/NumberField.tsx';
import { OptionalBooleanSelect } from '../../form/OptionalBooleanSelect.tsx';
import { ReadonlyField } from '../../form/ReadonlyField.tsx';
import { SelectField } from '../../form/SelectField.tsx';
import { Button } from '../../kit/Button.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { Fold } from '../../kit/Fold.tsx';
import { StatusPill } from '../../kit/StatusPill.tsx';
import { setOrRemove } from './accountWrites.ts';
import { MonthlyPaymentFields } from './MonthlyPaymentFields.tsx';
import { LumpSumFields } from './PensionDecisionPanel.tsx';
import styles from './PensionEditor.module.css';
import {
  CONTRIBUTORY_STATUS_OPTIONS,
  DISTRIBUTION_REASON_OPTIONS,
  EARLY_DISTRIBUTION_OPTIONS,
  isPensionSourceLegacy,
  isPensionSourceUnconfirmed,
  PENSION_SOURCE_OPTIONS,
  PENSION_STATE_OPTIONS,
  pensionSourceLabel,
  pensionSourceNeedsEligibilityDetails,
  QUALIFIED_PLAN_TYPE_OPTIONS,
} from './pensionSources.ts';
import { useAccountCommit } from './useAccountCommit.ts';

interface PensionAccountEditorProps {
  readonly account: Pension;
  readonly index: number;
}

export function PensionAccountEditor({ account, index }: PensionAccountEditorProps) {
  const commit = useAccountCommit(index);
  const { startAge, survivorPct } = account;
  const path = `accounts.${index}`;
  return (
    <>
      <Fields>
        <NumberField
          path={`${path}.startAge`}
          value={startAge}
          onCommit={(age) => commit('startAge', Math.round(age ?? 0))}
        />
        <MonthlyPaymentFields account={account} index={index} />
        <PercentField
          path={`${path}.survivorPct`}
          value={survivorPct}
          onCommit={(pct) => commit('survivorPct', pct ?? 0)}
        />
      </Fields>
      <SourceFields account={account} index={index} />
      <LumpSumFields account={account} index={index} />
    </>
  );
}

type Source = Pension['source'];

const CLEAR_SOURCE = { value: '', label: 'Unknown (clear recorded source)' } as const;

/**
 * Fields for the source of the pension and for the other facts that states ask about. A chosen
 * source is stored only when the user presses “Record”.
 */
function SourceFields({ account, index }: PensionAccountEditorProps) {
  const titleId = useId();
  const commit = useAccountCommit(index);
  const { source, stateEligibility } = account;
  const [pending, setPending] = useState<Source>(
    source === 'public' ? 'unknownPublic' : (source ?? 'unknownPrivate'),
  );
  const [isRefused, setRefused] = useState(false);
  const isConfirmed = !isPensionSourceUnconfirmed(source);
  const record = () => {
    const mayRecord = pending === undefined || !isPensionSourceUnconfirmed(pending);
    setRefused(!mayRecord);
    if (mayRecord) commit('source', pending);
  };
  return (
    <>
      <section className={styles['source']} aria-labelledby={titleId}>
        <header>
          <h4 id={titleId}>Pension source for state tax</h4>
          <StatusPill tone={isConfirmed ? 'good' : 'warn'}>
            {isConfirmed ? 'Confirmed' : 'Unconfirmed'}
          </StatusPill>
        </header>
        <SelectField
          help="Some states leave certain pensions untaxed, so the plan has to know exactly what pays this one. Take it from the plan documents: the total on Form 1040, line 5b, does not tell a private pension from an employer plan, an IRA or a public system. Of Railroad Tier I, only the part on Form RRB-1099-R belongs here; enter the part on Form RRB-1099 as Social Security. The planner cannot mark that part as railroad money yet, so a state that taxes Social Security taxes it too, although federal law (45 U.S.C. 231m) bars any state tax on it."
          path={`accounts.${index}.source`}
          note={
            isConfirmed
              ? `On record: ${pensionSourceLabel(source)}. Source changes are saved only when you record them.`
              : `Source is unconfirmed: ${pensionSourceLabel(source)}. Choose and record a characterized source before editing eligibility.`
          }
          options={sourceOptions(pending)}
          value={pending ?? ''}
          onCommit={(chosen) => {
            setPending(chosen || undefined);
            setRefused(false);
          }}
        />
        <div className={styles['record']}>
          <Button small onClick={record}>
            Record: {pending === undefined ? 'Unknown (clear)' : pensionSourceLabel(pending)}
          </Button>
          <p role="alert">
            {isRefused &&
              'Choose a characterized source before recording. Unknown sources stay unconfirmed.'}
          </p>
        </div>
      </section>
      {(stateEligibility || pensionSourceNeedsEligibilityDetails(source)) && (
        <Fold
          title="State retirement eligibility details (optional)"
          isSet={stateEligibility !== undefined}
        >
          <EligibilityFields
            account={account}
            index={index}
            isLocked={!isConfirmed || pending !== source}
          />
        </Fold>
      )}
    </>
  );
}

/** The kind `private` of older plans is offered only while it is chosen in the field. */
function sourceOptions(pending: Source) {
  const options = [CLEAR_SOURCE, ...PENSION_SOURCE_OPTIONS];
  return pending !== undefined && isPensionSourceLegacy(pending)
    ? [{ value: pending, label: pensionSourceLabel(pending) }, ...options]
    : options;
}

type Eligibility = NonNullable<Pension['stateEligibility']>;

interface EligibilityFieldsProps extends PensionAccountEditorProps {
  readonly isLocked: boolean;
}

function EligibilityFields({ account, index, isLocked }: EligibilityFieldsProps) {
  const commit = useAccountCommit(index);
  const { source, stateEligibility: facts = {} } = account;
  const setFact = <Fact extends keyof Eligibility>(
    fact: Fact,
    value: Eligibility[Fact] | undefined,
  ) => {
    const changed: Eligibility = { ...facts };
    setOrRemove(changed, fact, value);
    commit('stateEligibility', changed);
  };
  return (
    <>
      <p className={styles['hint']}>{PENSION_QUESTIONS_HINT}</p>
      <p role="status" className={styles['status']}>
        {isLocked &&
          'Record the pension source above before editing eligibility. Existing eligibility facts are preserved.'}
      </p>
      <fieldset
        className={styles['facts']}
        aria-label="Recorded pension source eligibility"
        disabled={isLocked}
      >
        <Fields>
          <SelectField
            label="Qualified plan type"
            options={QUALIFIED_PLAN_TYPE_OPTIONS}
            value={facts.qualifiedPlanType ?? ''}
            onCommit={(type) => setFact('qualifiedPlanType', type || undefined)}
          />
          <SelectField
            label="Premature distribution disqualifier"
            help="Whether a state exclusion is disqualified by an early-distribution penalty. Never defaults to No; choose Unknown when you do not know."
            options={EARLY_DISTRIBUTION_OPTIONS}
            value={facts.earlyDistributionDisqualifier ?? ''}
            onCommit={(answer) => setFact('earlyDistributionDisqualifier', answer || undefined)}
          />
          <SelectField
            label="Contributory status"
            options={CONTRIBUTORY_STATUS_OPTIONS}
            value={facts.contributoryStatus ?? ''}
            onCommit={(status) => setFact('contributoryStatus', status || undefined)}
          />
          <SelectField
            label="Distribution reason"
            options={DISTRIBUTION_REASON_OPTIONS}
            value={facts.distributionReason ?? ''}
            onCommit={(reason) => setFact('distributionReason', reason || undefined)}
          />
          <SelectField
            label="Plan jurisdiction (state)"
            options={PENSION_STATE_OPTIONS}
            value={facts.planJurisdiction ?? ''}
            onCommit={(state) => setFact('planJurisdiction', state || undefined)}
          />
          <OptionalBooleanSelect
            label="Recipient disabled"
            value={facts.recipientDisabled}
            onCommit={(answer) => setFact('recipientDisabled', answer)}
          />
          <MoneyField
            {...PREVIOUSLY_TAXED_BASIS}
            path={`accounts.${index}.stateEligibility.knownPreviouslyTaxedBasis`}
            allowNull
            value={facts.knownPreviouslyTaxedBasis ?? null}
            onCommit={(basis) => setFact('knownPreviouslyTaxedBasis', basis ?? undefined)}
          />
          <SelectField
            label="Prior tax state"
            help="The state in which the contributions were taxed before, when records show it."
            options={PENSION_STATE_OPTIONS}
            value={facts.priorTaxState ?? ''}
            onCommit={(state) => setFact('priorTaxState', state || undefined)}
          />
          {PENSION_QUESTIONS.map(({ fact, ...field }) => (
            <OptionalBooleanSelect
              key={fact}
              {...field}
              value={facts[fact]}
              onCommit={(answer) => setFact(fact, answer)}
            />
          ))}
          {isPensionSourceLegacy(source) && (
            <ReadonlyField
              label="Legacy source on record"
              value={`${pensionSourceLabel(source)}; the engine preserves this identity until you record a characterized source above.`}
            />
          )}
        </Fields>
      </fieldset>
    </>
  );
}
