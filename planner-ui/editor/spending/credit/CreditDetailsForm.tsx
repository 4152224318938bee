/*
 * Shows the form for credit details and keeps all entries in one local draft. The draft starts
 * from the run being edited, or from the first stretch of years without details, and each field
 * sends its part back through `change`. On Record, `finishedCredit` turns the draft into contracts
 * or gives a reason for refusal. Contracts go to the parent through `onRecord`, while a reason is
 * shown above the buttons and the form stays open. Nothing here writes to the plan.
 */
import { useEffect, useRef, useState } from 'react';
import type { AcaYearContract } from '#engine/model/acaYearContracts.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { MoneyField } from '../../../form/MoneyField.tsx';
import { NumberField } from '../../../form/NumberField.tsx';
import { usePlan } from '../../../form/planContext.ts';
import { SelectField } from '../../../form/SelectField.tsx';
import { Button } from '../../../kit/Button.tsx';
import { Fields } from '../../../kit/Fields.tsx';
import { Notice } from '../../../kit/Notice.tsx';
import { ActualPremiums } from './ActualPremiums.tsx';
import styles from './CreditDetailsForm.module.css';
import { CreditStatements } from './CreditStatements.tsx';
import {
  type CreditDraft,
  creditDraftOf,
  type DraftAmount,
  newCreditDraft,
} from './creditDraft.ts';
import type { CreditRun } from './creditRuns.ts';
import { finishedCredit } from './finishedCredit.ts';

/**
 * The values are those of `premiumBasis` in the draft. `as const` keeps them as literal types, so
 * that a choice is not widened to any string.
 */
const PREMIUM_BASES = [
  { value: 'premiumField', label: 'As above' },
  { value: 'stated', label: 'Actual ones of one year' },
] as const;

interface CreditDetailsFormProps {
  /** The years whose details are edited. Null to add details. */
  readonly run: CreditRun | null;
  /**
   * Matters only if `run` is null, and only for the first draft, which takes the unbroken stretch
   * at the start. With 2026, 2027 and 2029 missing, the form opens with 2026 to 2027.
   */
  readonly missingYears: readonly number[];
  readonly onRecord: (contracts: readonly AcaYearContract[]) => void;
  readonly onCancel: () => void;
}

/** Asks for the credit details of some years. The plan changes only when they are recorded. */
export function CreditDetailsForm({
  run,
  missingYears,
  onRecord,
  onCancel,
}: CreditDetailsFormProps) {
  const { plan } = usePlan();
  // The initializer runs once, when the form is mounted. Later changes to the plan or the props do
  // not reset what the user has entered.
  const [draft, setDraft] = useState(() =>
    run ? creditDraftOf(run) : newCreditDraft(missingYears, projectionStartYear(plan, new Date())),
  );
  // The reason why the last Record failed. Editing a field does not clear it, so it stays until
  // Record is pressed again.
  const [refusal, setRefusal] = useState<string | null>(null);
  const form = useRef<HTMLDivElement>(null);
  // Focuses the first select, which is the one for premiums. The empty dependency list limits this
  // to mounting, as otherwise each change would pull the focus back there.
  useEffect(() => form.current?.querySelector('select')?.focus(), []);

  // Merges into the latest draft, so that two changes before the next render both count. The merge
  // is shallow: nested values such as `assertions` must be passed whole.
  const change = (changes: Partial<CreditDraft>) =>
    setDraft((latest) => ({ ...latest, ...changes }));
  // The refusal is cleared before `onRecord`, because the form can stay open after a success too:
  // the parent may ask for confirmation, and the user may decline.
  const record = () => {
    const credit = finishedCredit(draft, plan);
    setRefusal(credit.ok ? null : credit.reason);
    if (credit.ok) onRecord(credit.contracts);
  };
  // Actual premiums belong to a single year, so the field for the last year is hidden. Its value
  // stays in the draft and shows again if the user switches back.
  const hasActualPremiums = draft.premiumBasis === 'stated';
  // The element with the status role is there even without a refusal, because screen readers
  // announce text reliably only when it enters a live region that already exists.
  return (
    <div ref={form} className={styles['form']}>
      <Fields>
        <SelectField
          label="Premiums"
          help="“As above” follows the pre-65 premium of this plan, and takes it for the benchmark too. Actual premiums are those of your policy, month by month."
          options={PREMIUM_BASES}
          value={draft.premiumBasis}
          onCommit={(premiumBasis) => change({ premiumBasis })}
        />
        <YearField
          label={hasActualPremiums ? 'Year' : 'First year'}
          year={draft.firstYear}
          onCommit={(firstYear) => change({ firstYear })}
        />
        {!hasActualPremiums && (
          <YearField
            label="Last year"
            year={draft.lastYear}
            onCommit={(lastYear) => change({ lastYear })}
          />
        )}
        <AmountAnswer
          label="Tax-exempt interest"
          help="Such as that of municipal bonds. It counts as income for the credit. While it is unknown, only years in which this plan's own accounts have some can bring a credit."
          answer={draft.taxExemptInterest}
          onChange={(taxExemptInterest) => change({ taxExemptInterest })}
        />
        <AmountAnswer
          label="Excluded foreign income"
          help="Earned abroad and left out of your tax return. It counts as income for the credit. While it is unknown, the credit is not counted."
          answer={draft.foreignExclusionAddback}
          onChange={(foreignExclusionAddback) => change({ foreignExclusionAddback })}
        />
      </Fields>
      {hasActualPremiums && <ActualPremiums draft={draft} change={change} />}
      <p>Select what is true. The credit is counted only if all six are.</p>
      <div>
        <CreditStatements
          assertions={draft.assertions}
          onChange={(assertions) => change({ assertions })}
        />
      </div>
      <div role="status">{refusal !== null && <Notice kind="bad">{refusal}</Notice>}</div>
      <div className={styles['actions']}>
        <Button onClick={onCancel}>Cancel</Button>
        <Button kind="main" onClick={record}>
          Record
        </Button>
      </div>
    </div>
  );
}

interface YearFieldProps {
  readonly label: string;
  readonly year: number;
  readonly onCommit: (year: number) => void;
}

/**
 * Keeps the years of the draft whole numbers: 2026.4 becomes 2026, and a null entry would become
 * 0.
 */
function YearField({ label, year, onCommit }: YearFieldProps) {
  return (
    <NumberField
      label={label}
      min={1900}
      max={2200}
      step={1}
      value={year}
      onCommit={(entry) => onCommit(Math.round(entry ?? 0))}
    />
  );
}

/**
 * The states of a `DraftAmount`, except that of an unanswered question. That one matches no option
 * here, which is why the select has a placeholder.
 */
const ANSWERS = [
  { value: 'notApplicable', label: 'None' },
  { value: 'known', label: 'An amount' },
  { value: 'unknown', label: 'Unknown' },
] as const;

interface AmountAnswerProps {
  readonly label: string;
  readonly help: string;
  readonly answer: DraftAmount;
  readonly onChange: (answer: DraftAmount) => void;
}

/**
 * Both callbacks spread the old answer, so a change of state keeps the amount. If 120 was entered,
 * choosing “None” and then “An amount” again brings back 120. The amount may also be null while
 * the state is “known”.
 */
function AmountAnswer({ label, help, answer, onChange }: AmountAnswerProps) {
  return (
    <>
      <SelectField
        label={label}
        help={help}
        placeholder="Choose"
        options={ANSWERS}
        value={answer.state}
        onCommit={(state) => onChange({ ...answer, state })}
      />
      {answer.state === 'known' && (
        <MoneyField
          label={`${label} a year`}
          allowNull
          value={answer.amount}
          onCommit={(amount) => onChange({ ...answer, amount })}
        />
      )}
    </>
  );
}
