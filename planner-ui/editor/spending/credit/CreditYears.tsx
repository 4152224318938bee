/*
 * Shows either the list of recorded credit details or the form for them, depending on the `form`
 * state. The list comes from `creditRunsOf`, which joins consecutive years with equal details into
 * one row. Recording and removing both go through `replace`, which asks first if actual premiums
 * would be lost, then updates the plan and closes the form.
 */
import { useState } from 'react';
import { formatYearRuns } from '#engine/foundation/yearLists.ts';
import type { AcaYearContract } from '#engine/model/acaYearContracts.ts';
import { LATEST_ACA_COVERAGE_YEAR } from '#engine/params/yearTables.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { useDialogs } from '../../../dialogs/plannerDialogs.tsx';
import { usePlan } from '../../../form/planContext.ts';
import { Button } from '../../../kit/Button.tsx';
import { Notice } from '../../../kit/Notice.tsx';
import { marketplaceYears } from '../../../planFields/marketplaceYears.ts';
import { CreditDetailsForm } from './CreditDetailsForm.tsx';
import styles from './CreditYears.module.css';
import {
  actualPremiumYearsLost,
  type CreditRun,
  creditRunsOf,
  hasActualPremiums,
  replaceCredit,
} from './creditRuns.ts';
import { missingDetailsSentences, yearsWithoutDetails } from './missingCreditYears.ts';

/**
 * Wraps the run because there are two kinds of null: a null `form` means that the list is shown,
 * while an `OpenForm` with a null `run` means that details are being added.
 */
interface OpenForm {
  /** The years whose details are edited. Null to add details. */
  readonly run: CreditRun | null;
}

/** Lists the details from which the premium tax credit of each year is computed. */
export function CreditYears() {
  const { plan, update } = usePlan();
  const { confirm, dialogs } = useDialogs();
  const [form, setForm] = useState<OpenForm | null>(null);
  const { healthcare, spendingPolicy } = plan.expenses;
  // A plan without a spending policy, or with one that has no mode, counts as having a fixed
  // target.
  const hasDynamicPolicy = (spendingPolicy?.mode ?? 'fixedTarget') !== 'fixedTarget';
  const years = marketplaceYears(plan, projectionStartYear(plan, new Date()));
  const missingYears = yearsWithoutDetails(healthcare, years);
  // Removing is replacing with no contracts. If the user declines, neither the plan nor the form
  // changes, so the entries in an open form are kept.
  const replace = async (run: CreditRun | null, contracts: readonly AcaYearContract[]) => {
    // Actual premiums recorded again for the same year are not lost. Moving those of 2026 to 2027
    // gives 2026 here and leads to the question, while editing them within 2026 does not.
    const lost = actualPremiumYearsLost(healthcare, run, contracts);
    if (lost.length > 0 && !(await confirm(removalOf(lost)))) return;
    // `replaceCredit` changes its argument, so it gets the expenses handed to the updater and not
    // the `healthcare` of this render.
    update(({ expenses }) => replaceCredit(expenses.healthcare, run, contracts));
    setForm(null);
  };
  // `dialogs` is rendered outside the choice between form and list, because `replace` can ask for
  // confirmation from either.
  return (
    <section className={styles['credit']} aria-labelledby="credit-details-title">
      <h3 id="credit-details-title">Credit details</h3>
      {years.some((year) => year > LATEST_ACA_COVERAGE_YEAR) && (
        <Notice kind="info">
          The credit's figures are published up to {LATEST_ACA_COVERAGE_YEAR}. In later years your
          plan pays the full premium, with details or without.
        </Notice>
      )}
      {form ? (
        <CreditDetailsForm
          run={form.run}
          missingYears={missingYears}
          onRecord={(contracts) => replace(form.run, contracts)}
          onCancel={() => setForm(null)}
        />
      ) : (
        <>
          {creditRunsOf(healthcare).map((run, index) => (
            <CreditRunRow
              // biome-ignore lint/suspicious/noArrayIndexKey: rows have no ids, and two may be alike
              key={index}
              run={run}
              onEdit={() => setForm({ run })}
              onRemove={() => replace(run, [])}
            />
          ))}
          {hasDynamicPolicy && (
            <Notice kind="warn">
              The credit is not counted under the dynamic spending policy of this plan.
            </Notice>
          )}
          {missingDetailsSentences(healthcare, missingYears).map((sentence) => (
            <Notice key={sentence} kind="warn">
              {sentence}
            </Notice>
          ))}
          <Button small onClick={() => setForm({ run: null })}>
            + Credit details
          </Button>
        </>
      )}
      {dialogs}
    </section>
  );
}

const removalOf = (years: readonly number[]) => ({
  title: `Remove the premiums of ${formatYearRuns(years)}?`,
  body: 'They were entered month by month, and would have to be entered again.',
  confirmLabel: 'Remove',
  danger: true,
});

interface CreditRunRowProps {
  readonly run: CreditRun;
  readonly onEdit: () => void;
  readonly onRemove: () => void;
}

function CreditRunRow({ run, onEdit, onRemove }: CreditRunRowProps) {
  const { firstYear, lastYear, contract } = run;
  // Gives “2026” for a single year and “2026 to 2028” for a longer run. The text is also part of
  // the button labels, which tell the rows apart for screen readers and tests.
  const years = firstYear === lastYear ? String(firstYear) : `${firstYear} to ${lastYear}`;
  // The contract of the first year speaks for the whole run, as the others differ only in the
  // year.
  const isCounted = !Object.values(contract.assertions).includes('unsupported');
  return (
    <div className={styles['run']}>
      <strong>{years}</strong>
      <span className={styles['premiums']}>
        {hasActualPremiums(contract) ? 'Actual premiums' : 'Premiums as above'}
        {!isCounted && '. Not counted: a statement is not ticked.'}
      </span>
      <Button small aria-label={`Edit credit details of ${years}`} onClick={onEdit}>
        Edit
      </Button>
      <Button small aria-label={`Remove credit details of ${years}`} onClick={onRemove}>
        Remove
      </Button>
    </div>
  );
}
