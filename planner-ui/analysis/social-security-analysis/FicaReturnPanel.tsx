import { type ReactNode, useMemo, useState } from 'react';
import type { Person, SocialSecurityIncome } from '#engine/model/plan.ts';
import { disabilityReplacesClaimAge } from '#engine/socialSecurity/disability.ts';
import { socialSecurityStreamFor } from '#engine/socialSecurity/openClaims.ts';
import { fmtMoney, fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import { piaAsOfPlan } from '../../explain/resolvedPia.ts';
import { CheckboxField } from '../../form/CheckboxField.tsx';
import { CardPart } from '../../kit/Card.tsx';
import { DataTable } from '../../kit/DataTable.tsx';
import { Fold } from '../../kit/Fold.tsx';
import { LearnLink } from '../../learn/LearnLink.tsx';
import { LEARN } from '../../learn/learnLinks.ts';
import { startYearDollarsWord } from '../../planFields/startYearWords.ts';
import type { AskedPlan } from '../../plannerWorker/askedPlan.ts';
import {
  type OasdiPaidIn,
  type OasdiReturn,
  oasdiPaidIn,
  oasdiReturnForPerson,
} from './benefits/oasdiPaidIn.ts';
import styles from './ClaimTabs.module.css';
import { disabilityNote, noBenefitEstimateReason } from './claimTexts.ts';

interface FicaReturnPanelProps extends AskedPlan {
  readonly discountPct: number;
}

interface Worker {
  readonly person: Person;
  readonly stream: SocialSecurityIncome;
}

/** Compares payroll taxes with the benefits that people get for them, if the plan knows both. */
export function FicaReturnPanel({ plan, startYear, discountPct }: FicaReturnPanelProps) {
  const [selfEmployed, setSelfEmployed] = useState(false);
  const workers = plan.household.people.flatMap((person): Worker[] => {
    const stream = socialSecurityStreamFor(plan, person.id);
    return stream?.earnings?.length ? [{ person, stream }] : [];
  });
  return (
    <Fold title="What you paid in vs. what you get back">
      <div className={styles['tab']}>
        <p>
          An illustrative "return on your Social Security taxes": the OASDI payroll tax you paid
          over your earnings history and the tax your projected work will pay, in{' '}
          {startYearDollarsWord(plan)} dollars, beside the benefits you are paid (on your record, or
          a former spouse's when larger): those already received and the survival-weighted expected
          value of the rest at your current claim age. This is an individual-level illustration, not
          the program's actuarial return, and it excludes the insurance value of disability and
          survivor benefits, benefits paid to others on your record, and Medicare.{' '}
          <LearnLink {...LEARN.ssTaxesVsBenefits} />
        </p>
        <CheckboxField
          label="Self-employed"
          help="Uses each year's self-employment tax rate, both halves of the tax (12.4% today), instead of the employee's share (6.2% today)."
          value={selfEmployed}
          onCommit={setSelfEmployed}
        />
        {workers.length === 0 && (
          <p>Enter an earnings history on the Social Security step to see what you paid in.</p>
        )}
        {workers.map((worker) => (
          <PersonReturn
            key={worker.person.id}
            {...worker}
            {...{ plan, startYear, discountPct, selfEmployed }}
          />
        ))}
      </div>
    </Fold>
  );
}

interface PersonReturnProps extends FicaReturnPanelProps, Worker {
  readonly selfEmployed: boolean;
}

function PersonReturn(props: PersonReturnProps) {
  const { plan, startYear, discountPct, selfEmployed, person, stream } = props;
  const found = useMemo(() => {
    const options = { startYear, discountRate: discountPct / 100, selfEmployed };
    return oasdiReturnForPerson(plan, person.id, options);
  }, [plan, startYear, discountPct, selfEmployed, person]);
  if (disabilityReplacesClaimAge(stream, person)) return <p>{disabilityNote(person.name)}</p>;
  if (found) {
    return (
      <PaidInTable
        name={person.name}
        label={`Paid in vs. received: ${person.name}`}
        paid={found.paid}
        rows={[...paidInSoFarRows(found.paid, startYear), ...returnRows(found, startYear)]}
      >
        At a {discountPct}% real discount rate. Paid in uses each year's tax rate and wage cap,
        adjusted to {startYear} dollars for price inflation with no interest added. The projected
        work is the earnings your benefit estimate assumes, taxed the same way (today's rate and
        wage cap for a year not yet set). The ratio divides by both. Benefits from {startYear} on
        count the earnings test on the plan's wages; benefits already received count as paid in
        full, since the plan doesn't record what was held back before it starts. Excludes Medicare
        tax, disability and survivor insurance value, and benefits paid to others on your record.
      </PaidInTable>
    );
  }
  const { inflationPct } = plan.assumptions;
  const paid = oasdiPaidIn(stream.earnings ?? [], { selfEmployed, startYear, inflationPct });
  return (
    <PaidInTable
      name={person.name}
      label={`Paid in: ${person.name}`}
      paid={paid}
      rows={paidInSoFarRows(paid, startYear)}
    >
      {noBenefitEstimateReason(person, stream, piaAsOfPlan(plan, startYear))} So the benefits and
      the ratio are not shown.
    </PaidInTable>
  );
}

interface ReturnRow {
  readonly label: string;
  readonly value: string;
  /** Whether the row is only for context and does not count towards the ratio. */
  readonly isContext?: boolean;
}

function paidInSoFarRows(
  { paidInToday, employerToday }: OasdiPaidIn,
  startYear: number,
): ReturnRow[] {
  return [
    { label: `Paid in so far (OASDI, ${startYear} dollars)`, value: fmtMoney(paidInToday) },
    ...contextRow('Employer paid so far (context)', employerToday),
  ];
}

const contextRow = (label: string, amount: number): ReturnRow[] =>
  amount > 0 ? [{ label, value: fmtMoney(amount), isContext: true }] : [];

function returnRows(
  { paid, receivedBeforeStart, getBackPv, ratio }: OasdiReturn,
  startYear: number,
): ReturnRow[] {
  const { projectedYears: years } = paid;
  return [
    ...(years.length > 0
      ? [
          {
            label: `What your projected work will pay (${years[0]}–${years.at(-1)}, ${startYear} dollars)`,
            value: fmtMoney(paid.projectedToday),
          },
        ]
      : []),
    ...contextRow("Employer's share of the projected work (context)", paid.projectedEmployerToday),
    ...(receivedBeforeStart > 0
      ? [
          {
            label: `Benefits already received (${startYear} dollars)`,
            value: fmtMoney(receivedBeforeStart),
          },
        ]
      : []),
    {
      label: `Expected lifetime benefits from ${startYear} (PV)`,
      value: fmtMoneyCompact(getBackPv),
    },
    {
      label: 'Ratio (get back ÷ paid in)',
      value: ratio === null ? '—' : `${ratio.toFixed(2)}×`,
    },
  ];
}

interface PaidInTableProps {
  readonly name: string;
  readonly label: string;
  readonly paid: OasdiPaidIn;
  readonly rows: readonly ReturnRow[];
  /** Explains the figures, or why some are missing. */
  readonly children: ReactNode;
}

function PaidInTable({ name, label, paid: { excludedYears }, rows, children }: PaidInTableProps) {
  const soft = (text: string, isContext = false) =>
    isContext ? <span className={styles['note']}>{text}</span> : text;
  return (
    <CardPart title={name}>
      <DataTable
        label={label}
        grow
        columns={[
          {
            title: 'Taxes and benefits',
            isText: true,
            cell: (row) => soft(row.label, row.isContext),
          },
          { title: 'Amount', cell: (row) => soft(row.value, row.isContext) },
        ]}
        rows={rows}
        rowKey={(row) => row.label}
      />
      {excludedYears.length > 0 && (
        <p className={styles['note']}>
          Not counted: earnings in {excludedYears.join(', ')}, from a year before Social Security
          taxed this kind of work.
        </p>
      )}
      <p className={styles['note']}>{children}</p>
    </CardPart>
  );
}
