import { TAX_STRATEGY_OBJECTIVE_POLICY_IDS } from '#engine/compare/taxStrategy/storedFormat.ts';
import { objectivePolicies } from '#engine/decisions/objectivePolicies.ts';
import { Button } from '#planner-ui/kit/Button.tsx';
import { FilterSelect } from '#planner-ui/kit/FilterSelect.tsx';
import type { useCockpitBuild } from './useCockpitBuild.ts';

const AIMS = [
  { value: '', label: 'Choose one' },
  ...TAX_STRATEGY_OBJECTIVE_POLICY_IDS.map((id) => ({
    value: id,
    label: objectivePolicies[id].label,
  })),
] as const;

/**
 * Chooses the household's aim, and starts the build, which compares the proposal with the baseline.
 */
export function BuildControls({
  cockpit: { objectivePolicyId, chooseObjective, build, runComputation },
}: {
  readonly cockpit: ReturnType<typeof useCockpitBuild>;
}) {
  return (
    <>
      <FilterSelect
        label="Aim"
        caption="Aim"
        options={AIMS}
        value={objectivePolicyId ?? ''}
        onCommit={(id) => chooseObjective(id || null)}
      />
      {/* The button stays enabled during a build, because a new build replaces the running one. */}
      <Button small kind={build ? 'plain' : 'main'} onClick={runComputation}>
        {build ? 'Build again' : 'Build'}
      </Button>
    </>
  );
}
