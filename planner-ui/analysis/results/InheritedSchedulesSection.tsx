import { useMemo } from 'react';
import type { Plan } from '#engine/model/plan.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import {
  buildInheritedSchedules,
  type InheritedSchedule,
  inheritedDeadlineExplanation,
} from '#report-model/inheritedSchedules.ts';
import { standInSentence } from '#report-model/inheritedTexts.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { citationHref } from '../../editor/accounts/legalCitations.ts';
import { Card } from '../../kit/Card.tsx';
import { DataTable } from '../../kit/DataTable.tsx';
import { Fold } from '../../kit/Fold.tsx';
import { Notice } from '../../kit/Notice.tsx';
import type { DollarAdjuster } from './dollarAdjuster.ts';
import { plainRefusalCause } from './plainRefusalCause.ts';

interface InheritedSchedulesSectionProps {
  readonly plan: Plan;
  readonly years: readonly YearResult[];
  readonly startYear: number;
  readonly adj: DollarAdjuster;
}

export function InheritedSchedulesSection({
  plan,
  years,
  startYear,
  adj,
}: InheritedSchedulesSectionProps) {
  const { accounts } = useMemo(() => buildInheritedSchedules(plan, years), [plan, years]);
  if (accounts.length === 0) return null;
  return (
    <div id="inherited-schedules">
      <Card
        title="Inherited account schedules"
        hint="Required distribution schedules for the inherited accounts on this plan. Accounts with beneficiary details follow IRS schedules matched to the facts when supported; accounts without beneficiary details, and inherited workplace plans, use the simpler planning estimate. Planning illustration only, not tax or legal advice."
      >
        {accounts.map((schedule) => (
          <Fold key={schedule.accountId} title={`${schedule.accountName}: ${schedule.regimeLabel}`}>
            <InheritedAccountSchedule details={schedule} startYear={startYear} adj={adj} />
          </Fold>
        ))}
      </Card>
    </div>
  );
}

interface InheritedAccountScheduleProps {
  readonly details: InheritedSchedule;
  readonly startYear: number;
  readonly adj: DollarAdjuster;
}

function InheritedAccountSchedule({ details, startYear, adj }: InheritedAccountScheduleProps) {
  const { years, classification } = details;
  const money = (year: number, amount: number) => fmtMoney(adj(year, amount));
  const first = years.find(({ year }) => year === startYear) ?? years[0];
  const tableLabel = `Distribution schedule of ${details.accountName} by year`;
  return (
    <>
      <Limits {...details} />
      <ul>
        <li>
          <strong>Why this schedule</strong>: {details.regimeLabel}.
          {classification === 'unsettled' &&
            ' This schedule follows a reading of rules that are not yet settled.'}
        </li>
        <li>
          <strong>Final deadline year</strong>: {inheritedDeadlineExplanation(details)}
        </li>
        {first && (
          <li>
            <strong>First year ({first.year})</strong>: {first.kindLabel}, required{' '}
            {money(first.year, first.requiredAmount)}, executed{' '}
            {money(first.year, first.executedRequiredAmount)}, voluntary{' '}
            {money(first.year, first.voluntaryAmount)}.
          </li>
        )}
      </ul>
      <Evidence title="Facts used" items={details.facts} />
      <Evidence title="Notes" items={details.notes} />
      <Evidence title="Citations" items={details.citations} hrefOf={citationHref} />
      <DataTable
        label={tableLabel}
        columns={[
          { title: 'Year', cell: ({ year }) => year },
          { title: 'Kind', isText: true, cell: ({ kindLabel }) => kindLabel },
          { title: 'Required', cell: (row) => money(row.year, row.requiredAmount) },
          { title: 'Executed', cell: (row) => money(row.year, row.executedRequiredAmount) },
          {
            title: 'Voluntary',
            cell: (row) => row.voluntaryAmount > 0.5 && money(row.year, row.voluntaryAmount),
          },
        ]}
        rows={years}
        rowKey={({ year }) => year}
      />
    </>
  );
}

/** Says which facts the schedule does not cover, and where it is only an estimate. */
function Limits({
  isSuccessorScope,
  isRefusal,
  isLegacyApproximation,
  needsProfessionalConfirmation,
  refusalReason,
  refusalCode,
}: InheritedSchedule) {
  return (
    <>
      {isSuccessorScope && (
        <p>
          After the beneficiary's death the account passes to a successor; successor schedules are
          not modeled and no amounts are forced.
        </p>
      )}
      {isRefusal && (
        <div role="status">
          <Notice kind="warn">
            <p>
              <strong>Needs review</strong>
            </p>
            <p>
              The model does not cover these facts, so it shows the limitation rather than guessing.{' '}
              {standInSentence(isLegacyApproximation)}
              {refusalReason !== null &&
                ` The model does not cover these facts: ${plainRefusalCause(refusalReason, refusalCode)}.`}
            </p>
            {refusalReason !== null && (
              <Fold title="Technical detail">
                <p>{refusalReason}</p>
              </Fold>
            )}
          </Notice>
        </div>
      )}
      {isLegacyApproximation && !isRefusal && (
        <p>
          <strong>Planning estimate.</strong> Beneficiary details were not supplied (or the death
          was before 2020), so this account uses the simpler planning estimate rather than a
          fact-matched IRS schedule.
        </p>
      )}
      {needsProfessionalConfirmation && <ProfessionalConfirmationMarker />}
    </>
  );
}

interface EvidenceProps {
  readonly title: string;
  readonly items: readonly string[];
  readonly hrefOf?: (item: string) => string | null;
}

function Evidence({ title, items, hrefOf }: EvidenceProps) {
  if (items.length === 0) return null;
  return (
    <div>
      <strong>{title}</strong>
      <ul>
        {items.map((item) => {
          const href = hrefOf?.(item);
          return (
            <li key={item}>
              {href ? (
                <a href={href} target="_blank" rel="noopener noreferrer">
                  {item} ↗
                </a>
              ) : (
                item
              )}
            </li>
          );
        })}
      </ul>
    </div>
  );
}

/** Advises the user to confirm a schedule with a tax professional. */
export function ProfessionalConfirmationMarker({
  compact = false,
}: {
  readonly compact?: boolean;
}) {
  return (
    <div role="note">
      <Notice kind="warn">
        {compact
          ? 'Confirm with a tax professional.'
          : 'Confirm this schedule with a tax professional before acting on it. Planning illustration only, not tax advice.'}
      </Notice>
    </div>
  );
}
