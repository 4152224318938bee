/*
 * Renders the assumptions part of the plan editor and writes each edit back to the plan. Values
 * come from `usePlan`, and the commits made here go through `change`, which hands the draft's
 * assumptions to a mutator. Plain numbers share one binding, `figure`, while the COLA has its own
 * setter because it is an object whose shape depends on its mode. Heir tax by class, asset
 * classes, state tax facts and the benefit cut are components that get no props from here.
 */
import { Link } from 'react-router';
import type { Assumptions } from '#engine/model/assumptions.ts';
import { createEmptyPlan } from '#engine/model/plan.ts';
import { LATEST_PACK_YEAR } from '#engine/params/packForYear.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { projectedParametersSentence } from '#report-model/projectedParameterTexts.ts';
import { MoneyField } from '../../form/MoneyField.tsx';
import { PercentField } from '../../form/NumberField.tsx';
import { usePlan, usePlanDollarsWord } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { LearnAboutScreen } from '../../learn/LearnAboutScreen.tsx';
import { LEARN } from '../../learn/learnLinks.ts';
import { usePlanPage } from '../../routes/pages.tsx';
import { EditorSection } from '../EditorSection.tsx';
import { AssetClassAssumptions } from './AssetClassAssumptions.tsx';
import styles from './AssumptionsSection.module.css';
import { HeirTaxByClassFields } from './HeirTaxByClassFields.tsx';
import { parameterSource } from './parameterSource.ts';
import { StateTaxFactsEditor } from './StateTaxFactsEditor.tsx';
import { TrustFundCut } from './TrustFundCut.tsx';

/**
 * Built once when the module loads and shared by all later commits, so it must only be read. It
 * supplies the number that takes the place of a null.
 */
const NEW_PLAN = createEmptyPlan().assumptions;

/**
 * The COLA rate field exists only in fixed mode. Choosing that mode stores 2% at once, so the
 * field has a number to show when it appears. The closing sentence is worked out from the current
 * date on each render, so its start year can move on while the plan stays the same.
 */
export function AssumptionsSection() {
  const { plan, update } = usePlan();
  const { assumptions } = plan;
  // `annualPct` belongs to the fixed mode alone, so `mode` has to be checked before it is read.
  const { ssCola } = assumptions;
  // The link to the card at the foot of the section is left out when this yields nothing.
  const assumptionsCard = usePlanPage('assumptions-card');
  const change = (mutator: (draft: Assumptions) => void) =>
    update((draft) => mutator(draft.assumptions));
  // Returns the props that tie a field to one number, to be spread into it. The fields get no
  // label or limits here, so the path is what tells them which setting they edit. The same name
  // builds the path and picks the value, which keeps the two from drifting apart.
  const figure = (name: PlainFigure) => ({
    path: `assumptions.${name}`,
    value: assumptions[name],
    onCommit: (value: number | null) =>
      change((draft) => {
        // Only null falls back to the new plan's number, so an entered 0 is kept. For
        // `safeWithdrawalRatePct`, null gives 4 and 0 gives 0.
        draft[name] = value ?? NEW_PLAN[name];
      }),
  });
  const setCola = (cola: Assumptions['ssCola']) =>
    change((draft) => {
      // Replaces the whole object instead of changing its mode, so that no `annualPct` is left
      // behind under `matchInflation`.
      draft.ssCola = cola;
    });

  return (
    <EditorSection
      section="assumptions"
      hint="Sensible defaults; every projection is only as good as these. Monte Carlo varies returns and inflation around them."
      below={<LearnAboutScreen limit={10} />}
    >
      <Fields>
        <PercentField
          help={`How fast prices rise each year. Results are shown in ${usePlanDollarsWord()} dollars, so this sets how much future dollars are discounted back.`}
          learn={LEARN.generalInflation}
          {...figure('inflationPct')}
        />
        <PercentField
          help="Additional inflation applied to healthcare and Medicare costs."
          hint="On top of general inflation."
          learn={LEARN.healthcareInflation}
          {...figure('healthcareExtraInflationPct')}
        />
        <PercentField
          help="Assumed long-term nominal return rate for investment accounts."
          hint="For accounts without their own."
          learn={LEARN.investmentReturns}
          {...figure('defaultReturnPct')}
        />
        <PercentField
          help="At 0, the tax brackets of the states you live in apply. Any higher rate takes their place everywhere: to correct a state, or to come close to one that is taxed in its own way."
          hint="0 = use modeled state brackets."
          learn={LEARN.stateTaxOverride}
          source={parameterSource('state-income-tax')}
          {...figure('stateEffectiveTaxPct')}
        />
        <PercentField
          help="The income tax of your city or county, if it has one. It is taken from the income that the state taxes, or added to the state rate that you set yourself."
          hint="For MD counties, NYC, OH municipalities."
          {...figure('localIncomeTaxPct')}
        />
        <MoneyField
          help="Used to seed the two-year lookback for Medicare premium calculations during your first two years."
          hint="Seeds IRMAA's two-year lookback."
          learn={LEARN.recentMagi}
          source={parameterSource('medicare-irmaa')}
          {...figure('recentAnnualMagi')}
        />
        <PercentField
          help="The part of your savings that you could safely spend in the first year of retirement, and later with inflation. 4% is the common rule of thumb."
          learn={LEARN.fiNumber}
          {...figure('safeWithdrawalRatePct')}
        />
        <SelectField
          label="Social Security COLA"
          help="How the annual cost-of-living adjustment is modeled: matched to general inflation, or set at a fixed rate."
          learn={LEARN.ssCola}
          options={COLA_MODES}
          value={ssCola.mode}
          onCommit={(mode) =>
            setCola(mode === 'fixed' ? { mode, annualPct: FIXED_COLA_PCT } : { mode })
          }
        />
        {ssCola.mode === 'fixed' && (
          <PercentField
            help="The annual cost-of-living adjustment rate."
            learn={LEARN.ssCola}
            path="assumptions.ssCola.annualPct"
            value={ssCola.annualPct}
            onCommit={(rate) => setCola({ mode: 'fixed', annualPct: rate ?? FIXED_COLA_PCT })}
          />
        )}
        <PercentField
          help="Assumed tax rate heirs pay on inherited traditional pre-tax balances, used for the after-tax estate metric."
          learn={LEARN.heirTaxRate}
          {...figure('heirTaxRatePct')}
        />
        <HeirTaxByClassFields />
      </Fields>
      <AssetClassAssumptions />
      <StateTaxFactsEditor />
      <TrustFundCut />
      <p className={styles['closing']}>
        Tax brackets, contribution limits, RMD factors, Medicare/IRMAA, and per-state rules start
        from the figures loaded for {LATEST_PACK_YEAR}.{' '}
        {projectedParametersSentence(projectionStartYear(plan, new Date()), assumptions)}
      </p>
      <p className={styles['links']}>
        <Link to="/disclaimer">See where the numbers come from →</Link>
        {assumptionsCard && (
          <Link to={`/plan/${plan.id}/assumptions-card`}>
            See every live assumption on one card →
          </Link>
        )}
      </p>
    </EditorSection>
  );
}

/**
 * Names the assumptions that are a single number, which is what `figure` can bind. A setting that
 * is an object, like `ssCola`, or that may be absent, like `heirTaxByClass`, needs its own way to
 * commit.
 */
type PlainFigure =
  | 'inflationPct'
  | 'healthcareExtraInflationPct'
  | 'defaultReturnPct'
  | 'stateEffectiveTaxPct'
  | 'localIncomeTaxPct'
  | 'recentAnnualMagi'
  | 'safeWithdrawalRatePct'
  | 'heirTaxRatePct';

/**
 * The values are stored in the plan as the COLA's `mode`. `as const` keeps them as literal types,
 * so that comparing with 'fixed' tells the two shapes apart when the object is built.
 */
const COLA_MODES = [
  { value: 'matchInflation', label: 'Match inflation' },
  { value: 'fixed', label: 'Fixed rate' },
] as const;

/**
 * Used both when the fixed mode is chosen and when its rate is committed as null. After 1.5, then
 * matching inflation, then fixed again, the rate is therefore 2.
 */
const FIXED_COLA_PCT = 2;
