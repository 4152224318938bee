import type { BaselineSummary } from '#archive-parser/records/plans/baselineRules.ts';
import { formatUpdated } from '#planner-ui/explain/times.ts';
import type { Option } from '#planner-ui/kit/option.ts';

type NamedBaseline = Pick<BaselineSummary, 'id' | 'name' | 'archived' | 'createdAtIso'>;

/**
 * The baselines to choose from. Baselines of a plan often have the same name, so equal names are
 * followed by the time of locking.
 */
export function baselineOptions(baselines: readonly NamedBaseline[]): readonly Option<string>[] {
  const alike = Map.groupBy(baselines, ({ name }) => name);
  return baselines.map(({ id, name, archived, createdAtIso }) => {
    const isAlone = alike.get(name)?.length === 1;
    const told = isAlone ? name : `${name}, ${formatUpdated(createdAtIso)}`;
    return { value: id, label: archived ? `${told} (archived)` : told };
  });
}
