import { useMemo, useState } from 'react';
import {
  CartesianGrid,
  Line,
  LineChart,
  ResponsiveContainer,
  Tooltip,
  XAxis,
  YAxis,
} from 'recharts';
import type { Assumptions } from '#engine/model/plan.ts';
import { possessiveOf } from '#engine/model/possessiveOf.ts';
import { disabilityReplacesClaimAge } from '#engine/socialSecurity/disability.ts';
import { isClaimAlreadyMade } from '#engine/socialSecurity/openClaimAges.ts';
import {
  canChooseClaimAge,
  type SocialSecurityClaimant,
} from '#engine/socialSecurity/openClaims.ts';
import { fmtMoney, fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import { AXIS } from '../../charts/axes.tsx';
import { ChartFrame } from '../../charts/ChartFrame.tsx';
import { ChartTooltip } from '../../charts/ChartTooltip.tsx';
import { dataColor } from '../../charts/chartStyle.ts';
import { yearTicks } from '../../charts/ticks.ts';
import { ALREADY_CLAIMED_LIMITS, alreadyClaimedText } from '../../explain/claimAgeTexts.ts';
import { HelpTip } from '../../form/HelpTip.tsx';
import { DataTable } from '../../kit/DataTable.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { SegmentedSwitch } from '../../kit/SegmentedSwitch.tsx';
import type { AskedPlan } from '../../plannerWorker/askedPlan.ts';
import {
  type BreakEven,
  type BreakEvenCrossing,
  breakEvenClaimAges,
  claimBreakEven,
} from './benefits/breakEven.ts';
import { planWages } from './benefits/planWages.ts';
import styles from './ClaimTabs.module.css';
import { disabilityNote } from './claimTexts.ts';
import type { NameOf } from './sweepTexts.ts';
import { WagesWithholdNote } from './WagesWithholdNote.tsx';

interface BreakEvenTabProps extends AskedPlan {
  readonly claimants: readonly SocialSecurityClaimant[];
  readonly personName: NameOf;
}

const RETURNS = ['0', '3', '5', '7'].map((value) => ({ value, label: `${value}% return` }));

/** Adds up one person's own benefit by age, for a few ages at which to claim it. */
export function BreakEvenTab({ plan, startYear, claimants, personName }: BreakEvenTabProps) {
  const [chosenId, setChosenId] = useState('');
  const [chosenReturn, setReturn] = useState('0');
  const claimant = claimants.find(({ person }) => person.id === chosenId) ?? claimants[0];
  const growthPct = Number(chosenReturn);
  const breakEven = useMemo(
    () => claimant && breakEvenOf(claimant, { plan, startYear }, growthPct),
    [claimant, plan, startYear, growthPct],
  );
  if (!claimant) return null;
  const { person } = claimant;
  const people = claimants.length > 1 && (
    <SegmentedSwitch
      label="Person"
      options={claimants.map((one) => ({ value: one.person.id, label: one.person.name }))}
      value={person.id}
      onCommit={setChosenId}
    />
  );
  if (!breakEven) {
    return (
      <div className={styles['tab']}>
        {people}
        <p>{nothingToCompareText(claimant, startYear)}</p>
      </div>
    );
  }
  const { withheldClaimAges: claimAges, crossings } = breakEven;
  const { planningAge } = person.longevity;
  return (
    <div className={styles['tab']}>
      <div className={styles['text']}>
        Claim early and collect sooner, or wait for a bigger check? This compares the cumulative
        lifetime benefit from {possessiveOf(person.name)} own retirement benefit at each claim age,
        in the plan's dollars for each year ({increasesText(plan.assumptions)}), with checks
        invested at the chosen return <HelpTip text={LENS_HELP} />. It's the simple lens. The
        In-your-plan tab is the complete one.
      </div>
      {people}
      <WagesWithholdNote
        withheld={claimAges.length > 0 ? [{ personId: person.id, claimAges }] : []}
        personName={personName}
        counted="The chart counts that"
      />
      <SegmentedSwitch
        label="Investment return on benefits"
        options={RETURNS}
        value={chosenReturn}
        onCommit={setReturn}
      />
      <Notice kind="info">
        {crossings.map((crossing) => (
          <p key={`${crossing.early} ${crossing.late}`}>
            <strong>
              {crossing.early} vs {crossing.late}:
            </strong>{' '}
            <Crossing {...crossing} planningAge={planningAge} growthPct={growthPct} />
          </p>
        ))}
        {crossings.some(({ age }) => age !== null) && (
          <p>Counted by calendar year, so the exact age is up to a year later.</p>
        )}
      </Notice>
      <BreakEvenChart breakEven={breakEven} />
      <p className={styles['note']}>
        Cumulative benefits received through each age, in each year's dollars
        {growthPct > 0 && `, with each check invested at ${growthPct}%`}.
      </p>
    </div>
  );
}

const LENS_HELP =
  "Pedagogical view. It shows this person's own benefit alone, leaving out spousal and survivor benefits, taxes, and the rest of your portfolio; the In-your-plan sweep is the complete answer. Each year's benefit is the amount the projection pays that year. The earnings test counts this person's own wages against this benefit only. In the projection, a worker's wages are charged against all the benefits paid on the worker's record, a spouse's benefit included, so when a spouse is paid on this person's record the chart can show more held back from the worker's own benefit than the plan does. A higher assumed return rewards claiming early, pushing break-even later.";

/**
 * Adds up a person's benefit for several claim ages. Null if fewer than two of them are left to
 * choose from.
 */
function breakEvenOf(
  claimant: SocialSecurityClaimant,
  { plan, startYear }: AskedPlan,
  growthPct: number,
): BreakEven | null {
  const { person, piaMonthly } = claimant;
  const claimAges = breakEvenClaimAges(person, startYear);
  if (!canChooseClaimAge(claimant, startYear) || claimAges.length < 2) return null;
  return claimBreakEven({
    person,
    piaMonthly,
    claimAges,
    startYear,
    assumptions: plan.assumptions,
    growthPct,
    throughAge: person.longevity.planningAge,
    wages: planWages(plan, startYear),
  });
}

function nothingToCompareText(
  { person, stream }: SocialSecurityClaimant,
  startYear: number,
): string {
  const { name } = person;
  if (disabilityReplacesClaimAge(stream, person)) return disabilityNote(name);
  if (isClaimAlreadyMade(person, stream.claimAge, startYear)) {
    return `${alreadyClaimedText([stream], () => name)}, before the plan starts in ${startYear}, so there is no claim age left to compare. ${ALREADY_CLAIMED_LIMITS}`;
  }
  return `${name} is already past most claim ages, so there's nothing left to compare here.`;
}

function increasesText({ ssCola, ssHaircut, inflationPct }: Assumptions): string {
  const increases =
    ssCola.mode === 'fixed'
      ? `a ${ssCola.annualPct}% yearly cost-of-living increase`
      : `cost-of-living increases that match the plan's ${inflationPct}% inflation`;
  const cut = ssHaircut
    ? ` and the plan's ${ssHaircut.cutPct}% benefit cut from ${ssHaircut.fromYear}`
    : '';
  return increases + cut;
}

interface CrossingProps extends BreakEvenCrossing {
  readonly planningAge: number;
  readonly growthPct: number;
}

function Crossing({ late, age, planningAge, growthPct }: CrossingProps) {
  if (age === null) {
    const withReturn = growthPct > 0 ? ` at a ${growthPct}% return` : '';
    return `claiming at ${late} never catches up by age ${planningAge}${withReturn}.`;
  }
  return (
    <>
      waiting until {late} pulls ahead around age <strong>{age.toFixed(1)}</strong>.
    </>
  );
}

const BREAKEVEN_COLORS = [dataColor(2), dataColor(1), dataColor(3)];

function BreakEvenChart({ breakEven: { series, factors } }: { readonly breakEven: BreakEven }) {
  const claimAges = [...factors.keys()];
  const lines = claimAges.map((age, place) => ({
    key: `claim${age}`,
    label: `Claim ${age}`,
    color: BREAKEVEN_COLORS[place % BREAKEVEN_COLORS.length] ?? '',
  }));
  const rows = series.map(({ age, cumulative }) => ({
    age,
    ...Object.fromEntries(claimAges.map((claim) => [`claim${claim}`, cumulative.get(claim) ?? 0])),
  }));
  const ages = series.map(({ age }) => age);
  const title = 'Cumulative benefits by age';
  return (
    <ChartFrame
      title={title}
      height={320}
      series={lines}
      figures={
        <DataTable
          label={title}
          columns={[
            { title: 'Age', cell: ({ age }) => age },
            ...claimAges.map((claim) => ({
              title: `Claim ${claim}`,
              cell: ({ cumulative }: BreakEven['series'][number]) =>
                fmtMoney(cumulative.get(claim) ?? 0),
            })),
          ]}
          rows={series}
          rowKey={({ age }) => age}
        />
      }
    >
      <ResponsiveContainer>
        <LineChart
          data={rows}
          margin={{ top: 8, right: 20, bottom: 0, left: 8 }}
          aria-label={title}
        >
          <CartesianGrid vertical={false} stroke="var(--line)" />
          <XAxis dataKey="age" ticks={yearTicks(ages[0] ?? 62, ages.at(-1) ?? 62)} {...AXIS} />
          <YAxis width={64} tickFormatter={fmtMoneyCompact} {...AXIS} />
          <Tooltip
            isAnimationActive={false}
            labelFormatter={(age) => `Age ${age}`}
            content={<ChartTooltip format={fmtMoney} />}
          />
          {lines.map(({ key, label, color }) => (
            <Line
              key={key}
              dataKey={key}
              name={label}
              stroke={color}
              strokeWidth={3}
              dot={false}
              isAnimationActive={false}
            />
          ))}
        </LineChart>
      </ResponsiveContainer>
    </ChartFrame>
  );
}
