import { useId, useMemo } from 'react';
import { analyzePensionElections } from '#engine/insights/pensionElections.ts';
import type { Account, Pension, PensionLumpSumOffer, Plan } from '#engine/model/plan.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { CheckboxField } from '../../form/CheckboxField.tsx';
import { MoneyField } from '../../form/MoneyField.tsx';
import { NumberField } from '../../form/NumberField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { DataTable } from '../../kit/DataTable.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { Fold } from '../../kit/Fold.tsx';
import { usePlanPage } from '../../routes/pages.tsx';
import { accountOptions } from './accountTitles.ts';
import { updateAccountField } from './accountWrites.ts';
import styles from './PensionDecisionPanel.module.css';
import { useAccountCommit } from './useAccountCommit.ts';

interface LumpSumFieldsProps {
  readonly account: Pension;
  readonly index: number;
}

/** Fields for a lump sum that is offered instead of the pension. */
export function LumpSumFields({ account, index }: LumpSumFieldsProps) {
  const { plan, update } = usePlan();
  const { lumpSumOffer: offer } = account;
  return (
    <Fold title="Lump-sum offer" isSet={offer !== undefined}>
      <CheckboxField
        label="Lump-sum offer on record"
        help="For an offer to buy you out of the pension. Recording it shows what the pension's payments are worth today beside the offer, for several discount rates and ages at death, and how much of that a survivor's payments make up. The projection stays as it is until you take the lump sum."
        value={offer !== undefined}
        onCommit={(isOffered) =>
          update((draft) => {
            const electionYear = projectionStartYear(draft, new Date());
            updateAccountField(
              draft,
              index,
              'lumpSumOffer',
              isOffered ? { amount: 0, electionYear } : undefined,
            );
            updateAccountField(draft, index, 'lumpSumElection', undefined);
          })
        }
      />
      {offer && (
        <>
          <ElectionFields account={account} offer={offer} index={index} />
          <PensionDecisionPanel plan={plan} pensionId={account.id} />
        </>
      )}
    </Fold>
  );
}

const KEEP_ANNUITY = { value: 'annuity', label: 'Keep the annuity (undecided)' } as const;
const TAKE_LUMP_SUM = { value: 'lumpSum', label: 'Take the lump sum (rollover)' } as const;

interface ElectionFieldsProps extends LumpSumFieldsProps {
  readonly offer: PensionLumpSumOffer;
}

function ElectionFields({ account, offer, index }: ElectionFieldsProps) {
  const { plan, update } = usePlan();
  const commit = useAccountCommit(index);
  const { lumpSumElection: election } = account;
  const receivers = accountOptions(plan.accounts, mayReceiveRollover);
  const path = `accounts.${index}`;
  const elect = (choice: 'annuity' | 'lumpSum') =>
    update((draft) => {
      const receiver = choice === 'lumpSum' ? draft.accounts.find(mayReceiveRollover) : undefined;
      if (receiver) {
        const electionYear = Math.max(offer.electionYear, electionFloorYear(draft));
        updateAccountField(draft, index, 'lumpSumOffer', { ...offer, electionYear });
      }
      updateAccountField(
        draft,
        index,
        'lumpSumElection',
        receiver && { rolloverAccountId: receiver.id },
      );
    });
  return (
    <Fields>
      <MoneyField
        help="The one-time payment offered instead of the lifetime annuity (from your plan administrator's election packet)."
        path={`${path}.lumpSumOffer.amount`}
        value={offer.amount}
        onCommit={(amount) => commit('lumpSumOffer', { ...offer, amount: amount ?? 0 })}
      />
      <NumberField
        help="The year by which you have to decide, and in which the lump sum would be paid. You can take it only in a year that has not passed yet. If the money has moved already, remove the pension and add the amount to the balance of the account that received it."
        path={`${path}.lumpSumOffer.electionYear`}
        value={offer.electionYear}
        onCommit={(year) =>
          commit('lumpSumOffer', { ...offer, electionYear: Math.round(year ?? 0) })
        }
      />
      <SelectField
        label="Election"
        help="Taking the lump sum moves it in the election year, free of tax, into the traditional IRA or 401(k) that you choose, and the pension never pays. It has to be an account of the pension's owner, and not an inherited one. Keeping the annuity leaves the offer here for comparison only."
        options={receivers.length > 0 ? [KEEP_ANNUITY, TAKE_LUMP_SUM] : [KEEP_ANNUITY]}
        // The account chosen to receive the lump sum may have been removed.
        {...(election && receivers.length === 0
          ? { value: '', placeholder: 'No account can take the lump sum' }
          : { value: election ? 'lumpSum' : 'annuity' })}
        onCommit={elect}
      />
      {election && (
        <SelectField
          help="The traditional account receiving the tax-free direct rollover in the election year."
          path={`${path}.lumpSumElection.rolloverAccountId`}
          options={receivers}
          placeholder="Choose an account"
          value={
            receivers.some(({ value }) => value === election.rolloverAccountId)
              ? election.rolloverAccountId
              : ''
          }
          onCommit={(rolloverAccountId) => commit('lumpSumElection', { rolloverAccountId })}
        />
      )}
    </Fields>
  );
}

function mayReceiveRollover(account: Account): boolean {
  return account.type === 'traditional' && !account.inherited;
}

/** The first year in which a lump sum can be taken: the plan's first year. */
export function electionFloorYear(plan: Plan): number {
  return projectionStartYear(plan, new Date());
}

interface PensionDecisionPanelProps {
  readonly plan: Plan;
  readonly pensionId: string;
}

/** Compares the value of a pension's payments with the lump sum offered instead. */
export function PensionDecisionPanel({ plan, pensionId }: PensionDecisionPanelProps) {
  const insights = usePlanPage('insights');
  const titleId = useId();
  const startYear = projectionStartYear(plan, new Date());
  const analysis = useMemo(
    () => analyzePensionElections(plan, startYear).find((found) => found.pensionId === pensionId),
    [plan, pensionId, startYear],
  );
  if (!analysis) return null;
  const { lumpSum, presentValueAtCurveRate, presentValueSingleLife, sensitivity } = analysis;
  if (lumpSum <= 0) {
    return (
      <p className={styles['note']}>
        Enter the offered amount to see the decision view: the annuity's discounted value against
        the lump sum across discount rates and longevity.
      </p>
    );
  }
  const survivorValue = presentValueAtCurveRate - presentValueSingleLife;
  // `discountRatesPct` is not sorted: fixed rates follow those around `curveRatePct`.
  const ratesFromLowToHigh = sensitivity.discountRatesPct.toSorted((a, b) => a - b);
  const tableLabel = `Lump sum vs annuity: ${analysis.pensionName}`;
  return (
    <section className={styles['panel']} aria-labelledby={titleId}>
      <h4 id={titleId}>Lump sum vs annuity</h4>
      <p>
        At the {analysis.curveRatePct.toFixed(1)}% curve-anchored discount rate (TIPS real yield +
        your inflation assumption) to the owner's planning age, the annuity's payments are worth{' '}
        <strong>{fmtMoney(presentValueAtCurveRate)}</strong> against the{' '}
        <strong>{fmtMoney(lumpSum)}</strong> offer ({percent(presentValueAtCurveRate / lumpSum)}).
        {survivorValue > 1 &&
          ` The survivor continuation accounts for ${fmtMoney(survivorValue)} of that value.`}
      </p>
      <DataTable
        label={tableLabel}
        columns={[
          {
            title: 'Annuity value ÷ offer',
            isText: true,
            cell: ({ ownerDeathAge }) => `To age ${ownerDeathAge}`,
          },
          ...ratesFromLowToHigh.map((ratePct) => ({
            title: `${ratePct.toFixed(1)}%`,
            cell: ({ cells }: (typeof sensitivity.rows)[number]) => {
              const cell = cells[sensitivity.discountRatesPct.indexOf(ratePct)];
              return (
                cell && (
                  <span title={fmtMoney(cell.presentValue)}>{percent(cell.ratioToLumpSum)}</span>
                )
              );
            },
          })),
        ]}
        rows={sensitivity.rows}
        rowKey={({ ownerDeathAge }) => ownerDeathAge}
      />
      <p className={styles['note']}>
        Living longer or discounting at lower rates favors the annuity. Dying earlier, higher rates,
        money for your heirs and control over the money favor the lump sum. The table shows how the
        comparison moves
        {insights && ', and the Insights page can preview the rollover against the full plan'}. A
        tradeoff, not advice.
      </p>
    </section>
  );
}

function percent(ratio: number): string {
  return `${(ratio * 100).toFixed(0)}%`;
}
