import { useNavigate } from 'react-router';
import type { Plan } from '#engine/model/plan.ts';
import { usePlan } from '../../form/planContext.ts';
import { addScenario, type NewScenario } from './addScenario.ts';

/**
 * Returns a function with which other pages add a scenario to the plan. It then opens the page that
 * compares the scenario.
 */
export function useAddScenario(): (scenarioFor: (plan: Plan) => NewScenario) => void {
  const { plan, update } = usePlan();
  const navigate = useNavigate();
  return (scenarioFor) => {
    let scenarioId = '';
    update((draft) => {
      scenarioId = addScenario(draft, scenarioFor(draft));
    });
    navigate(`/plan/${plan.id}/scenarios`, { state: { scenarioId } });
  };
}
