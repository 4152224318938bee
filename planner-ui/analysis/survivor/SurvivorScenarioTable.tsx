import type { ReactNode } from 'react';
import type {
  FilingSegment,
  SurvivorTimingRow,
  YearSnapshot,
} from '#engine/decisions/survivorTransition.ts';
import { fmtMoney, fmtMoneyCompact, fmtSignedMoney } from '#report-model/moneyFormats.ts';
import { DataTable } from '../../kit/DataTable.tsx';
import { EmptyState } from '../../kit/EmptyState.tsx';
import { Fold } from '../../kit/Fold.tsx';
import hidden from '../../kit/hidden.module.css';
import { Toned } from '../../kit/Toned.tsx';
import { SectionLink } from '../../workspace/SectionLink.tsx';
import { partitionByContent } from './emptyTimings.ts';
import { leverWindowText } from './leverTexts.ts';
import styles from './SurvivorScenarioTable.module.css';

interface ScenarioTableProps {
  readonly rows: readonly SurvivorTimingRow[];
  readonly personName: string;
  /**
   * When the money runs out in the plan as it stands. Null if it lasts, or if the plan cannot be
   * projected.
   */
  readonly depletionYear: number | null;
}

/** Shows what changes for the survivor if one person dies earlier, by age at death. */
export function ScenarioTable({ rows, personName, depletionYear }: ScenarioTableProps) {
  if (rows.length === 0) {
    return (
      <p>
        No earlier-death timings to sweep for {personName}. The standard ages (70–90) all fall
        outside their current age and planning age.
      </p>
    );
  }
  const { live, degenerate } = partitionByContent(rows);
  if (live.length === 0) {
    const short =
      depletionYear === null
        ? ''
        : `; its steady-market projection runs out of money in ${depletionYear}`;
    return (
      <EmptyState>
        Every death timing here for {personName} (dies at {deathAges(rows)}) shows no income, tax,
        or balance on either side of the transition: Social Security $0 → $0, no tax, no surviving
        balance, no estate. This plan has nothing for a survivor transition to model at those
        timings
        {short}.{' '}
        <SectionLink section="insights">See what would change this in Insights</SectionLink>.
      </EmptyState>
    );
  }
  return (
    <>
      <DataTable
        label={`Death-timing scenarios for ${personName}`}
        grow
        columns={[
          {
            title: 'Dies at',
            cell: ({ deathAge, deathYear }) => (
              <Cell note={deathYear}>
                <strong>{deathAge}</strong>
              </Cell>
            ),
          },
          {
            title: 'Filing status',
            isText: true,
            cell: ({ filingTimeline }) => <TimelineCell timeline={filingTimeline} />,
          },
          {
            title: 'Household Social Security',
            isText: true,
            cell: ({ ssBeforeDeath, ssAfterDeath, lastJointYear, firstSurvivorYear }) => (
              <Cell note={`${lastJointYear.year} vs ${firstSurvivorYear.year}`}>
                <Change before={ssBeforeDeath} after={ssAfterDeath} />
              </Cell>
            ),
          },
          {
            title: 'Tax around the transition',
            isText: true,
            cell: ({ lastJointYear: before, firstSurvivorYear: after }) => (
              <Cell
                note={
                  <>
                    on MAGI <Change before={before.magi} after={after.magi} />,{' '}
                    {filingLabel(after.filingStatus)}
                  </>
                }
              >
                <Change before={before.tax} after={after.tax} />
              </Cell>
            ),
          },
          {
            title: 'IRMAA relief',
            unit: '(SSA-44)',
            isText: true,
            cell: (row) => <Ssa44Cell {...row} />,
          },
          {
            title: 'Survivor spending',
            isText: true,
            cell: ({ survivorShortfallYears, minSurvivorInvestable }) => (
              <Cell note={`low point ${fmtMoneyCompact(minSurvivorInvestable)}`}>
                {survivorShortfallYears === 0 ? (
                  <Toned tone="good">required spending covered</Toned>
                ) : (
                  <Toned tone="bad">{survivorShortfallYears} shortfall yrs</Toned>
                )}
              </Cell>
            ),
          },
          {
            title: 'Convert-early lever',
            isText: true,
            cell: (row) => <LeverCell row={row} personName={personName} />,
          },
        ]}
        rows={live}
        rowKey={({ deathAge }) => deathAge}
      />
      {degenerate.length > 0 && (
        <p className={styles['note']}>
          {degenerate.length} timing{degenerate.length !== 1 && 's'} (dies at{' '}
          {deathAges(degenerate)}) not shown: no income, tax, or balance on either side of that
          transition.
        </p>
      )}
    </>
  );
}

const deathAges = (rows: readonly SurvivorTimingRow[]): string =>
  [...new Set(rows.map(({ deathAge }) => deathAge))].join(', ');

interface ChangeProps {
  readonly before: number;
  readonly after: number;
}

const Change = ({ before, after }: ChangeProps) => (
  <span className={styles['change']}>
    {fmtMoneyCompact(before)} → {fmtMoneyCompact(after)}
  </span>
);

interface CellProps {
  /** Shown in small type below the figure. */
  readonly note: ReactNode;
  readonly children: ReactNode;
}

function Cell({ note, children }: CellProps) {
  return (
    <>
      <span className={styles['figure']}>{children}</span>
      <span className={styles['note']}>{note}</span>
    </>
  );
}

function filingLabel(status: YearSnapshot['filingStatus']): string {
  switch (status) {
    case 'marriedFilingJointly':
      return 'married filing jointly';
    case 'qualifyingSurvivingSpouse':
      return 'qualifying surviving spouse';
    case 'single':
      return 'single';
  }
}

function TimelineCell({ timeline }: { readonly timeline: readonly FilingSegment[] }) {
  return timeline.map(({ status, fromYear, toYear }, place) => (
    <span key={fromYear} className={styles['segment']}>
      {place > 0 && (
        <>
          <span aria-hidden="true">→ </span>
          <span className={hidden['hidden']}>then </span>
        </>
      )}
      {filingLabel(status)} ({fromYear === toYear ? fromYear : `${fromYear}–${toYear}`})
    </span>
  ));
}

function Ssa44Cell({
  ssa44PremiumSavings: savings,
  ssa44ReliefYearSavings: inReliefYears,
  irmaaYears,
}: SurvivorTimingRow) {
  const later = savings - inReliefYears;
  const laterText = Math.abs(later) >= 1 ? fmtMoney(later) : null;
  if (inReliefYears <= 0.5) {
    const differs = laterText === null ? '' : `; later years differ by ${laterText}`;
    return <Cell note={`no surcharge to relieve at this timing${differs}`}>—</Cell>;
  }
  const tiers = irmaaYears
    .filter(({ tierWithoutSsa44, tierWithSsa44 }) => tierWithoutSsa44 !== tierWithSsa44)
    .map(
      ({ year, tierWithoutSsa44, tierWithSsa44 }) =>
        `${year}: tier ${tierWithoutSsa44} → ${tierWithSsa44}`,
    );
  const reason = tiers.join('; ') || 'premium difference in the relief years';
  return (
    <Cell note={`${reason}${laterText === null ? '' : `, including ${laterText} in later years`}`}>
      <Toned tone="good">{fmtMoney(savings)}</Toned>
    </Cell>
  );
}

/** In dollars. Smaller changes of the estate stay uncolored. */
const WORTH_A_COLOUR = 500;

interface LeverCellProps {
  readonly row: SurvivorTimingRow;
  readonly personName: string;
}

function LeverCell({ row, personName }: LeverCellProps) {
  const { conversionLever, deathAge, deathYear, endYear } = row;
  const { estateDelta, lifetimeTaxDelta, years } = conversionLever;
  const { summary, notes } = leverWindowText(years);
  const estate = signed(estateDelta);
  return (
    <div className={styles['lever']}>
      <Cell note="after-tax estate">
        {Math.abs(estateDelta) > WORTH_A_COLOUR ? (
          <Toned tone={estateDelta > 0 ? 'good' : 'bad'}>{estate}</Toned>
        ) : (
          estate
        )}
      </Cell>
      <Fold
        title={
          <>
            Conversion details
            <span className={hidden['hidden']}>
              {' '}
              if {personName} dies at {deathAge}
            </span>
          </>
        }
      >
        <div className={styles['details']}>
          <p>
            after-tax estate ({signed(lifetimeTaxDelta)} lifetime tax), adding a 12% bracket fill
            through {deathYear}, in {endYear} dollars
          </p>
          <p>{summary}</p>
          {notes.length > 0 && <p>The ledger: {notes.join(' ')}</p>}
        </div>
      </Fold>
    </div>
  );
}

const signed = (amount: number): string => fmtSignedMoney(amount, fmtMoneyCompact);
