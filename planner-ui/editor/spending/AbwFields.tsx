/*
 * Renders the settings of the amortized spending mode and a callout that explains it and can apply
 * a preset. Both components read the policy through useSpendingPolicy and render nothing in
 * another mode. Fields show the stored value or a default, but showing a default does not write it
 * to the plan. Edits run through useAbwChange, which merges the changed member into the stored
 * settings, while the preset replaces the entire policy through usePlan.
 */
import { CURRENT_LIFE_TABLE_EDITION } from '#engine/longevity/lifeTableEdition.ts';
import type { AbwPolicy } from '#engine/model/plan.ts';
import type { FieldHelp } from '../../form/HelpTip.tsx';
import { NumberField, PercentField } from '../../form/NumberField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { Button } from '../../kit/Button.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { LEARN } from '../../learn/learnLinks.ts';
import { lifeTableName } from '../household/lifeTableCitation.ts';
import { useSpendingPolicy } from './useSpendingPolicy.ts';

/**
 * With CAPE, as the help below describes it, the defaults give 100 ÷ 25 = 4% for stocks, and at
 * 60% stocks and a 2% bond yield a blend of 0.6 × 4 + 0.4 × 2 = 3.2%. The TIPS choice would take
 * the 2% alone, the fixed one 3.8%.
 */
const RETURN_SOURCES = [
  { value: 'fixed', label: 'Fixed real return (VPW-style)' },
  { value: 'cape', label: 'CAPE earnings yield (valuation-aware)' },
  { value: 'tips', label: 'TIPS real yield (most conservative)' },
] as const;

const HORIZONS = [
  { value: 'planningAge', label: 'Planning age (plan horizon)' },
  { value: 'survival25', label: 'Age with 25% chance of reaching' },
  { value: 'survival10', label: 'Age with 10% chance of reaching' },
] as const;

/** The values that the projection uses if the plan contains none. */
const DEFAULTS = {
  fixedRealReturnPct: 3.8,
  startingCape: 25,
  equitySharePct: 60,
  bondRealYieldPct: 2,
  tiltPct: 0,
} as const;

/**
 * Shows the inputs that the chosen return source needs: one rate for fixed, three inputs for CAPE,
 * the bond yield alone for TIPS. Switching the source hides inputs but keeps their stored values,
 * so they return when the user switches back.
 */
export function AbwPolicyFields() {
  const { policy } = useSpendingPolicy();
  // Called before the early return, because React needs the same hooks in the same order on each
  // render, also when the mode changes.
  const change = useAbwChange();
  if (policy?.mode !== 'abw') return null;
  const { returnSource = 'fixed', horizon = 'planningAge' } = policy.abw ?? {};
  return (
    <Fields>
      <SelectField
        help="Fixed uses the rate that you enter: the VPW preset's published global returns, weighted 60/40, are about 3.8% a year above inflation. CAPE expects stocks to return 100 ÷ CAPE, blended with the bond yield at the stock share, so richer valuations mean lower planned spending. The TIPS yield prices the whole portfolio at a real bond yield, the most conservative reading."
        learn={LEARN.spendingBudget}
        path="expenses.spendingPolicy.abw.returnSource"
        options={RETURN_SOURCES}
        value={returnSource}
        onCommit={(source) => change({ returnSource: source })}
      />
      {returnSource === 'fixed' && (
        <AbwField
          help="The portfolio's expected return above inflation, by which the balance is spread over the years that remain. The published VPW table's global returns (stocks 5.0%, bonds 1.9% real), weighted 60/40, give about 3.8%. A higher rate means more spending early and a greater risk of deep cuts later."
          hint="%/yr above inflation. VPW 60/40 ≈ 3.8%."
          learn={LEARN.spendingBudget}
          member="fixedRealReturnPct"
          step={0.1}
        />
      )}
      {returnSource === 'cape' && (
        <>
          <AbwField
            help="About 25 matches the default of the market model that starts from CAPE. Check a current published CAPE."
            hint="Expected stock return = 100 ÷ CAPE."
            learn={LEARN.spendingBudget}
            member="startingCape"
            step={1}
          />
          <AbwField
            help="How much of the portfolio is priced at the CAPE earnings yield; the rest is priced at the real bond yield below."
            hint="Blends the CAPE yield with the bond yield."
            learn={LEARN.spendingBudget}
            member="equitySharePct"
            step={5}
          />
        </>
      )}
      {returnSource !== 'fixed' && (
        <AbwField
          help="Applies to the whole portfolio under the TIPS yield, and to what is not in stocks under CAPE."
          hint="%/yr above inflation; ~2% in mid-2026."
          learn={LEARN.spendingBudget}
          member="bondRealYieldPct"
          step={0.1}
        />
      )}
      <SelectField
        help={`The planning age is the plan's own horizon. The other two are the age that you, or either of you in a couple, have a 25% or 10% chance of reaching. They come from the ${lifeTableName(CURRENT_LIFE_TABLE_EDITION)}, without any adjustment for health, even where the planning age had one. That is a shorter horizon with more to spend than a cautious planning age, and it moves when the table is updated.`}
        learn={LEARN.longevity}
        path="expenses.spendingPolicy.abw.horizon"
        options={HORIZONS}
        value={horizon}
        onCommit={(age) => change({ horizon: age })}
      />
      <AbwField
        help="The planned change of spending a year, beyond inflation. Below 0, more is spent early, as retirees have been seen to do. Above 0, spending waits. 0 plans the same every year."
        hint="−1 to −1.5%/yr matches observed spending declines."
        learn={LEARN.spendingProfiles}
        member="tiltPct"
        step={0.5}
      />
    </Fields>
  );
}

interface AbwFieldProps extends FieldHelp {
  readonly member: keyof typeof DEFAULTS;
  readonly step: number;
}

/**
 * Binds one numeric member of the settings to a field. A stored 0 is shown as 0, since only a
 * missing value falls back to the default. An empty entry (null) is stored as 0 and not as a
 * removal, so it does not bring the default back.
 */
function AbwField({ member, ...field }: AbwFieldProps) {
  const { policy } = useSpendingPolicy();
  const change = useAbwChange();
  // The CAPE is a ratio, while the other members are percentages.
  const Field = member === 'startingCape' ? NumberField : PercentField;
  return (
    <Field
      {...field}
      path={`expenses.spendingPolicy.abw.${member}`}
      value={policy?.abw?.[member] ?? DEFAULTS[member]}
      onCommit={(value) => change({ [member]: value ?? 0 })}
    />
  );
}

function useAbwChange(): (changes: Partial<AbwPolicy>) => void {
  const { changePolicy } = useSpendingPolicy();
  return (changes) =>
    changePolicy((policy) => {
      // Later spreads win: the fixed source is only a fallback, stored members come next, and the
      // change overrides both. On a policy without settings, a new tilt of -1 gives {
      // returnSource: 'fixed', tiltPct: -1 }. The mode is tested again because the change applies
      // to the policy handed to this callback, not to the one rendered.
      if (policy.mode === 'abw') policy.abw = { returnSource: 'fixed', ...policy.abw, ...changes };
    });
}

export function AbwPolicyCallout() {
  const { policy } = useSpendingPolicy();
  const { update } = usePlan();
  if (policy?.mode !== 'abw') return null;
  const applyPreset = () =>
    update(({ expenses }) => {
      // Replaces the policy instead of merging, so members of the old one, such as a starting CAPE
      // or a stock share, are gone afterwards. Those inputs would show their defaults again if the
      // user then chose CAPE.
      expenses.spendingPolicy = {
        mode: 'abw',
        abw: {
          returnSource: 'fixed',
          fixedRealReturnPct: DEFAULTS.fixedRealReturnPct,
          horizon: 'planningAge',
          tiltPct: DEFAULTS.tiltPct,
        },
      };
    });
  return (
    <Notice kind="info" action={<Button onClick={applyPreset}>Apply the VPW preset</Button>}>
      <p>
        Amortized spending replaces the baseline, retirement phases and required/ideal/excess
        layers. Each year the portfolio gives its amortized payment and no more, and lasting income
        (Social Security, pensions, annuities, bond ladders) comes on top of it. Healthcare, debt
        payments, property costs, insurance premiums, one-time goals and taxes are paid out of both,
        and the rest is your lifestyle. Wages pay such costs first, and what they leave is saved.
        The payment is worked out again every year, so spending corrects itself after market
        surprises instead of failing. The price of that is a budget that varies.
      </p>
    </Notice>
  );
}
