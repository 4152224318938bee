import { useNavigate } from 'react-router';
import type { Plan } from '#engine/model/plan.ts';
import { usePlan } from '../../form/planContext.ts';
import { addScenario, type NewScenario } from './addScenario.ts';

/** Adds what another page has found to the plan's scenarios, and goes to where it is compared. */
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
