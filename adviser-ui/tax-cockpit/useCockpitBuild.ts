/*
 * Runs the comparison of the two plans for the chosen objective and hands out the result only
 * while it still belongs to that choice. Each result is kept with the start year it was computed
 * for, so that callers can compare that year with `liveStartYear()` before they save anything.
 */
import { useState } from 'react';
import { compareStartYear } from '#engine/projection/projectionStartYear.ts';
import { useAnswer } from '#planner-ui/plannerWorker/useAnswer.ts';
import type { CockpitBuild, TaxObjectivePolicyId } from './checklistInput.ts';
import type { CockpitData } from './readCockpit.ts';
import type { runTaxCockpit } from './runTaxCockpit.ts';

/**
 * Compares the two plans for one aim. Choosing another aim or starting a new build hides the last
 * result.
 */
export function useCockpitBuild(
  { baselinePlan, proposalPlan }: CockpitData,
  run: typeof runTaxCockpit,
  clock: () => Date,
) {
  const [objectivePolicyId, setObjective] = useState<TaxObjectivePolicyId | null>(null);
  const liveStartYear = () => compareStartYear(baselinePlan, proposalPlan, clock());
  const question = useAnswer<CockpitBuild>({
    inputs: [objectivePolicyId],
    ask: async ({ signal }) => {
      if (objectivePolicyId === null) {
        throw new Error('Choose an objective before building the tax cockpit.');
      }
      // Taken before the wait, so the label matches the request. If a run starts with 2025 and
      // ends after New Year, its result still says 2025.
      const startYear = liveStartYear();
      const request = { baselinePlan, proposalPlan, startYear, objectivePolicyId };
      return { result: await run(request, { signal }), startYear };
    },
  });
  const { answer, isOutdated, isRunning, error } = question;
  return {
    objectivePolicyId,
    chooseObjective: (id: TaxObjectivePolicyId | null) => {
      // Stops the run for the previous objective before the choice changes.
      question.stop();
      setObjective(id);
    },
    build: isOutdated || isRunning ? null : answer,
    isBuilding: isRunning,
    buildError: error === null ? null : buildErrorText(error),
    runComputation: question.run,
    liveStartYear,
  };
}

const buildErrorText = (error: unknown): string =>
  error instanceof Error ? error.message : 'Tax cockpit build failed. Nothing was rendered.';
