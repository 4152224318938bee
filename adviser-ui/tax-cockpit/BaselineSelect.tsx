import type { BaselineSummary } from '#archive-parser/records/plans/baselineRules.ts';
import { FilterSelect } from '#planner-ui/kit/FilterSelect.tsx';
import { baselineOptions } from '../library/baselineOptions.ts';

interface BaselineSelectProps {
  readonly baselines: readonly BaselineSummary[];
  /** Null until one is chosen. */
  readonly chosenId: string | null;
  readonly onChoose: (id: string) => void;
}

/** Chooses the baseline with which the proposal is compared. */
export function BaselineSelect({ baselines, chosenId, onChoose }: BaselineSelectProps) {
  const options = baselineOptions(baselines);
  return (
    <FilterSelect
      label="Baseline"
      caption="Baseline"
      options={chosenId === null ? [{ value: '', label: 'Choose one' }, ...options] : options}
      value={chosenId ?? ''}
      onCommit={onChoose}
    />
  );
}
