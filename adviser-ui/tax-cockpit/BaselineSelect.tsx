import type { BaselineSummary } from '#archive-parser/records/plans/baselineRules.ts';
import { FilterSelect } from '#planner-ui/kit/FilterSelect.tsx';

interface BaselineSelectProps {
  readonly baselines: readonly BaselineSummary[];
  /** Null until somebody chooses one. */
  readonly chosenId: string | null;
  readonly onChoose: (id: string) => void;
}

/** What the proposal is weighed against. */
export function BaselineSelect({ baselines, chosenId, onChoose }: BaselineSelectProps) {
  const options = baselines.map(({ id, name, archived }) => ({
    value: id,
    label: archived ? `${name} (archived)` : name,
  }));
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
