import { expect, test } from 'vitest';
import { formatUpdated } from '#planner-ui/explain/times.ts';
import { baselineOptions } from './baselineOptions.ts';

test('baselines of one name are told apart by the time at which they were locked', () => {
  const [march, may] = ['2026-03-02T15:00:00.000Z', '2026-05-04T15:00:00.000Z'] as const;
  const baselines = [
    { id: 'c', name: 'Base case baseline', archived: false, createdAtIso: may },
    { id: 'b', name: 'As agreed', archived: false, createdAtIso: may },
    { id: 'a', name: 'Base case baseline', archived: true, createdAtIso: march },
  ];
  expect(baselineOptions(baselines).map(({ label }) => label)).toEqual([
    `Base case baseline, ${formatUpdated(may)}`,
    'As agreed',
    `Base case baseline, ${formatUpdated(march)} (archived)`,
  ]);
});
