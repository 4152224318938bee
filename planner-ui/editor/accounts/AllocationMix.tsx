import { DEFAULT_ASSET_CLASS_PARAMS } from '#engine/markets/assetClassDefaults.ts';
import {
  type AllocationWeights,
  ASSET_CLASS_IDS,
  allocationWeightsSchema,
} from '#engine/model/plan.ts';
import { NumberField, PercentField } from '../../form/NumberField.tsx';
import { addAndFocus } from '../../kit/addAndFocus.ts';
import { Button } from '../../kit/Button.tsx';
import { RemovedLine } from '../../kit/RemovedLine.tsx';
import { useListRemovals } from '../../kit/removals.ts';
import styles from './AllocationPanel.module.css';

interface MixStep {
  readonly year: number;
  readonly weights: AllocationWeights;
}

interface MixStepsProps {
  readonly name: 'stage' | 'target';
  readonly path: string;
  /** The name that the year of a step has in the plan: `fromYear` or `year`. */
  readonly yearMember: string;
  readonly steps: readonly MixStep[];
  readonly currentMix: AllocationWeights;
  readonly onCommit: (steps: MixStep[]) => void;
}

/**
 * Fields for the steps of a mix that changes over the years, in the order in which they were
 * entered.
 */
export function MixSteps({ name, path, yearMember, steps, currentMix, onCommit }: MixStepsProps) {
  const change = (position: number, changes: Partial<MixStep>) =>
    onCommit(steps.map((step, at) => (at === position ? { ...step, ...changes } : step)));
  const add = () =>
    onCommit([...steps, { year: (steps.at(-1)?.year ?? 0) + 5, weights: currentMix }]);
  const { list, removed, remove, putBack } = useListRemovals(path);
  return (
    <div ref={list} className={styles['steps']}>
      {steps.map(({ year, weights }, at) => (
        <fieldset
          // biome-ignore lint/suspicious/noArrayIndexKey: steps have no ids, and two may be alike
          key={at}
          data-item={path}
          className={styles['step']}
          aria-label={`${name} ${at + 1}`}
        >
          <NumberField
            path={`${path}.${at}.${yearMember}`}
            value={year}
            onCommit={(entry) => change(at, { year: Math.round(entry ?? 0) })}
          />
          <WeightsGrid
            path={`${path}.${at}.weights`}
            weights={weights}
            onCommit={(changed) => change(at, { weights: changed })}
          />
          {steps.length > 1 && (
            <Button
              small
              aria-label={`Remove ${name} ${at + 1}`}
              onClick={({ currentTarget }) =>
                remove(currentTarget, `${name} ${at + 1}`, () =>
                  onCommit(steps.filter((_, other) => other !== at)),
                )
              }
            >
              Remove
            </Button>
          )}
        </fieldset>
      ))}
      {removed && <RemovedLine name={removed.name} onPutBack={putBack} />}
      <Button small onClick={() => addAndFocus(add)}>
        + Add {name}
      </Button>
    </div>
  );
}

interface WeightsGridProps {
  readonly title?: string;
  readonly path: string;
  readonly weights: AllocationWeights;
  readonly onCommit: (weights: AllocationWeights) => void;
}

/** The share of each asset class, and their total. */
export function WeightsGrid({ title, path, weights, onCommit }: WeightsGridProps) {
  const total = ASSET_CLASS_IDS.reduce((sum, id) => sum + weights[id], 0);
  const isWhole = allocationWeightsSchema.safeParse(weights).success;
  return (
    <fieldset className={styles['mix']} data-path={path} tabIndex={-1}>
      {title && <legend>{title}</legend>}
      <div className={styles['weights']}>
        {ASSET_CLASS_IDS.map((id) => (
          <PercentField
            key={id}
            label={DEFAULT_ASSET_CLASS_PARAMS[id].label}
            min={0}
            max={100}
            step={5}
            value={weights[id]}
            onCommit={(weight) => onCommit({ ...weights, [id]: weight ?? 0 })}
          />
        ))}
      </div>
      {isWhole ? (
        <p key="whole" role="status">
          Total {total.toFixed(0)}%
        </p>
      ) : (
        <p key="off" role="alert">
          Total {total.toFixed(0)}% (weights must sum to 100%; not saved until they do)
        </p>
      )}
    </fieldset>
  );
}
