/*
 * Runs the plan through three scenarios and states what care would cost the estate and what the
 * LTC policies change about that. `LtcStressPanel` decides whether there is anything to test and
 * whether the plan is fit for it; `StressTest` then computes on a delayed copy of the plan, and
 * `Verdict` puts the differences into words. The insured scenario is the plan's ordinary
 * projection, which is handed to `compareLtcStress` along with the start year and tax calculator.
 * Until the first result arrives, dots stand in for the figures.
 */
import { useDeferredValue, useMemo } from 'react';
import type { Plan } from '#engine/model/plan.ts';
import { compareLtcStress, type LtcStress } from '#engine/projection/ltcStress.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { taxCalculatorFor } from '#engine/tax/taxCalculator.ts';
import { fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import { moneyLastsValue } from '#report-model/moneyLastsValue.ts';
import { IssueSectionsSentence } from '../../form/IssueList.tsx';
import { usePlan } from '../../form/planContext.ts';
import { DataTable } from '../../kit/DataTable.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { useAfterPaint } from '../../workspace/useAfterPaint.ts';
import { figuresIfAny, projectionOf } from '../../workspace/useProjection.ts';
import { Subsection } from '../Subsection.tsx';
import { liveCareEvents } from './careEvents.ts';
import styles from './LtcStressPanel.module.css';

const TITLE = 'LTC stress test';

/** Compares the plan without care, with care paid by the household, and with insured care. */
export function LtcStressPanel() {
  const { plan, issues } = usePlan();
  // Comes before the check for issues, so a plan without live care events shows no panel, not even
  // a paused one.
  if (liveCareEvents(plan).length === 0) return null;
  if (issues.length === 0) return <StressTest plan={plan} />;
  return (
    <Subsection title={TITLE}>
      <Notice kind="warn">
        <p>
          Paused while the plan has {issues.length === 1 ? 'an issue' : `${issues.length} issues`}{' '}
          to fix, which may be anywhere in the plan: these scenarios are full projections, and a
          projection is not re-run on a plan the engine will not store, so the last result no longer
          applies.
        </p>
        <p>
          <IssueSectionsSentence />
        </p>
      </Notice>
    </Subsection>
  );
}

/**
 * Each `run` is a key of the stress result and of its `lasts`, so it selects a row's figures and
 * serves as the row's key.
 */
const SCENARIOS = [
  { run: 'noCare', title: 'No care needed' },
  { run: 'careUninsured', title: 'Care, self-funded' },
  { run: 'careInsured', title: 'Care, insured' },
] as const;

function StressTest({ plan }: { readonly plan: Plan }) {
  // Runs only after the page shows what was typed, because the projections take time.
  const testedPlan = useDeferredValue<Plan | null>(useAfterPaint(plan), null);
  // Tied to the identity of the delayed plan, so renders that only show new typing reuse the last
  // result. Until the copy catches up, older figures stay visible and the container is marked
  // busy.
  const stress = useMemo(() => testedPlan && stressOf(testedPlan), [testedPlan]);
  const { episodes, happen, them } = episodeWords(plan);
  // Tells waiting from failing: a null `testedPlan` means that nothing has been tested yet and
  // shows dots, while a tested plan without a result hides the panel. It has to stay below the
  // hooks, which must run in the same order on each render.
  if (testedPlan && !stress) return null;
  return (
    <Subsection
      title={TITLE}
      hint={`Ending net worth if ${episodes} ${happen}, with and without your LTC coverage offsetting ${them}.`}
    >
      <div className={styles['test']} aria-busy={testedPlan !== plan}>
        <DataTable
          label="LTC stress test scenarios"
          columns={[
            { title: 'Scenario', isText: true, cell: ({ title }) => title },
            {
              title: 'Ending net worth',
              cell: ({ run }) => (stress ? fmtMoneyCompact(stress[run].endingNetWorth) : '…'),
            },
            {
              title: 'Money lasts',
              cell: ({ run }) =>
                stress ? moneyLastsValue(stress.lasts[run], startYearOf(plan)) : '…',
            },
          ]}
          rows={SCENARIOS}
          rowKey={({ run }) => run}
        />
        <p>{stress ? <Verdict plan={plan} stress={stress} /> : '…'}</p>
      </div>
    </Subsection>
  );
}

/**
 * Returns null if the plan has no projection, or if `figuresIfAny` yields none for the comparison.
 */
function stressOf(plan: Plan): LtcStress | null {
  const startYear = startYearOf(plan);
  // The same start year goes into this projection and into the comparison, so that the scenarios
  // cover the same years.
  const insured = projectionOf(plan, startYear);
  if (insured === null) return null;
  const run = { startYear, taxCalculator: taxCalculatorFor(plan) };
  return figuresIfAny(() => compareLtcStress(plan, run, insured.result));
}

/**
 * Today's date is only an input: `projectionStartYear` also looks at the plan, and can give an
 * example plan a fixed year.
 */
const startYearOf = (plan: Plan): number => projectionStartYear(plan, new Date());

/**
 * Keeps noun, verb and pronoun in agreement for both the hint and the verdict. Counts live events
 * only, like the check that shows the panel.
 */
function episodeWords(plan: Plan) {
  return liveCareEvents(plan).length > 1
    ? { episodes: 'the care episodes', happen: 'happen', them: 'them' }
    : { episodes: 'the care episode', happen: 'happens', them: 'it' };
}

interface VerdictProps {
  readonly plan: Plan;
  readonly stress: LtcStress;
}

function Verdict({ plan, stress }: VerdictProps) {
  const { noCare, careUninsured, careInsured } = stress;
  // Both differences are measured from the uninsured ending. With endings of $2,000k without care,
  // $1,900k uninsured and $1,948k insured, the shock is $100k and the policies are worth $48k.
  const careShock = noCare.endingNetWorth - careUninsured.endingNetWorth;
  // Premiums are paid in the insured scenario, so this is already net of them and turns negative
  // when they exceed the benefits. The sign is then dropped for display, because the sentence
  // itself says which side is larger.
  const policyValue = careInsured.endingNetWorth - careUninsured.endingNetWorth;
  // Zero gets a sentence of its own, before `policyValue` is looked at; beyond that, the count
  // only chooses between singular and plural.
  const policies = plan.insurance.filter(({ kind }) => kind === 'ltc').length;
  const { episodes, them } = episodeWords(plan);
  return (
    <>
      Unprotected, {episodes} would cost your estate <strong>{fmtMoneyCompact(careShock)}</strong>.{' '}
      {policies === 0 ? (
        `You have no LTC policy to offset ${them}.`
      ) : policyValue >= 0 ? (
        <>
          Your LTC {policies > 1 ? 'policies improve' : 'policy improves'} the outcome by{' '}
          <strong>{fmtMoneyCompact(policyValue)}</strong>, net of {policies > 1 ? 'their' : 'its'}{' '}
          premiums.
        </>
      ) : (
        <>
          Here the{' '}
          {policies > 1
            ? "policies' lifetime premiums outweigh their"
            : "policy's lifetime premiums outweigh its"}{' '}
          benefits by <strong>{fmtMoneyCompact(-policyValue)}</strong>.
        </>
      )}
    </>
  );
}
