import {
  accountAllocation,
  blendedReturnPct,
  blendedTaxableYield,
  resolveAssetClassParams,
  targetWeightsAt,
  type WeightVector,
} from '#engine/markets/assetClasses.ts';
import type {
  Account,
  AllocationWeights,
  AssetAllocationPolicy,
  Plan,
} from '#engine/model/plan.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { NumberField } from '../../form/NumberField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { ReadonlyField } from '../../form/ReadonlyField.tsx';
import { SelectField } from '../../form/SelectField.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { MixSteps, WeightsGrid } from './AllocationMix.tsx';
import styles from './AllocationPanel.module.css';
import { useAccountCommit } from './useAccountCommit.ts';

const MODES = [
  { value: 'static', label: 'Static target mix' },
  { value: 'linear', label: 'Linear glidepath (from → to)' },
  { value: 'staged', label: 'Staged (step changes)' },
  { value: 'custom', label: 'Custom year targets' },
] as const;

const REBALANCING = [
  { value: 'annual', label: 'Rebalance annually to target' },
  { value: 'none', label: 'No rebalancing (drift)' },
] as const;

interface AllocationPanelProps {
  readonly account: Account;
  readonly index: number;
}

/** Fields for an account's mix of asset classes. Nothing if it grows at a single return. */
export function AllocationPanel({ account, index }: AllocationPanelProps) {
  const { plan } = usePlan();
  const commit = useAccountCommit(index);
  const policy = accountAllocation(account);
  if (!policy) return null;
  const startYear = projectionStartYear(plan, new Date());
  const spread = targetWeightsAt(policy, startYear);
  const currentMix = inWholePercents(spread);
  const setPolicy = (changed: AssetAllocationPolicy) => commit('allocation', changed);
  const path = `accounts.${index}.allocation`;
  return (
    <div className={styles['panel']}>
      <Fields>
        <SelectField
          help="“Static” keeps one mix. “Linear” slides from a starting mix to an ending mix between two years. “Staged” jumps to a new mix in the years that you give. “Custom” moves evenly from each mix that you set to the next."
          path={`${path}.mode`}
          options={MODES}
          value={policy.mode}
          onCommit={(mode) =>
            setPolicy(policyOfMode(mode, policy.rebalancing, currentMix, startYear))
          }
        />
        <SelectField
          help="Rebalancing trades back to the mix each January. In a brokerage account the sales make gains that are taxed; in a retirement account they are free of tax. Without it, what rises takes up more and more of the account, and its risk moves away from what you chose."
          path={`${path}.rebalancing`}
          options={REBALANCING}
          value={policy.rebalancing}
          onCommit={(rebalancing) => setPolicy({ ...policy, rebalancing })}
        />
      </Fields>
      <PolicyFields policy={policy} path={path} currentMix={currentMix} onCommit={setPolicy} />
      <ReadonlyField
        label="This year's blend"
        help="What the mix is expected to return this year, before inflation, by the asset classes under Assumptions. In a brokerage account the mix also sets the interest and dividends that are taxed each year."
        value={blendWords(spread, account, plan)}
      />
    </div>
  );
}

/** Rounds each share by itself, so the total may differ from 100. */
function inWholePercents(spread: WeightVector): AllocationWeights {
  const [usStocks = 0, intlStocks = 0, bonds = 0, cash = 0] = spread.map((fraction) =>
    Math.round(fraction * 100),
  );
  return { usStocks, intlStocks, bonds, cash };
}

function policyOfMode(
  mode: AssetAllocationPolicy['mode'],
  rebalancing: AssetAllocationPolicy['rebalancing'],
  mix: AllocationWeights,
  startYear: number,
): AssetAllocationPolicy {
  switch (mode) {
    case 'static':
      return { mode, rebalancing, weights: mix };
    case 'linear':
      return { mode, rebalancing, from: mix, to: mix, startYear, endYear: startYear + 20 };
    case 'staged':
      return { mode, rebalancing, stages: [{ fromYear: startYear, weights: mix }] };
    case 'custom':
      return { mode, rebalancing, targets: [{ year: startYear, weights: mix }] };
  }
}

function blendWords(spread: WeightVector, { type }: Account, { assumptions }: Plan): string {
  const params = resolveAssetClassParams(assumptions.assetClassParams);
  const growth = `${blendedReturnPct(spread, params).toFixed(1)}% return`;
  if (type !== 'taxable') return growth;
  const { interestYieldPct, dividendYieldPct } = blendedTaxableYield(spread, params);
  return `${growth} · ${interestYieldPct.toFixed(1)}% interest + ${dividendYieldPct.toFixed(1)}% dividends`;
}

interface PolicyFieldsProps {
  readonly policy: AssetAllocationPolicy;
  readonly path: string;
  readonly currentMix: AllocationWeights;
  readonly onCommit: (policy: AssetAllocationPolicy) => void;
}

function PolicyFields({ policy, path, currentMix, onCommit }: PolicyFieldsProps) {
  switch (policy.mode) {
    case 'static':
      return (
        <WeightsGrid
          path={`${path}.weights`}
          weights={policy.weights}
          onCommit={(weights) => onCommit({ ...policy, weights })}
        />
      );
    case 'linear':
      return (
        <>
          <Fields>
            <NumberField
              path={`${path}.startYear`}
              value={policy.startYear}
              onCommit={(year) => onCommit({ ...policy, startYear: Math.round(year ?? 0) })}
            />
            <NumberField
              path={`${path}.endYear`}
              value={policy.endYear}
              onCommit={(year) => onCommit({ ...policy, endYear: Math.round(year ?? 0) })}
            />
          </Fields>
          <WeightsGrid
            title="Starting mix"
            path={`${path}.from`}
            weights={policy.from}
            onCommit={(from) => onCommit({ ...policy, from })}
          />
          <WeightsGrid
            title="Ending mix"
            path={`${path}.to`}
            weights={policy.to}
            onCommit={(to) => onCommit({ ...policy, to })}
          />
        </>
      );
    case 'staged':
      return (
        <MixSteps
          name="stage"
          path={`${path}.stages`}
          yearMember="fromYear"
          steps={policy.stages.map(({ fromYear, weights }) => ({ year: fromYear, weights }))}
          currentMix={currentMix}
          onCommit={(steps) =>
            onCommit({
              ...policy,
              stages: steps.map(({ year, weights }) => ({ fromYear: year, weights })),
            })
          }
        />
      );
    case 'custom':
      return (
        <MixSteps
          name="target"
          path={`${path}.targets`}
          yearMember="year"
          steps={policy.targets}
          currentMix={currentMix}
          onCommit={(targets) => onCommit({ ...policy, targets })}
        />
      );
  }
}
