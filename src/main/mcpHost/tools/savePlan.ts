import * as z from 'zod';
import { askPlanner } from '../plannerClient.ts';
import { defineTool, NO_SESSION_PLAN } from '../tool.ts';
import { answered, refused } from '../toolAnswer.ts';

export const savePlan = defineTool({
  name: 'save_plan',
  title: 'Save the session plan',
  description:
    'Saves the session plan into the client library of Corvanta Kestrix, where the person can open it. Only use it when they want that: they are asked each time. Under a new name it becomes a plan of its own, and the one that it was made from stays as it is. Under the name of a saved plan it replaces that one, which takes overwrite.',
  input: z.object({
    name: z.string().describe('What the plan is to be called, such as "Retire at 62".'),
    clientId: z
      .string()
      .optional()
      .describe(
        'The id of the household that the plan belongs to. Each new plan needs one, also one that was made from a saved plan: list_library_plans tells the household of each plan, list_library_clients has them all.',
      ),
    overwrite: z
      .boolean()
      .optional()
      .describe('True replaces the saved plan of this name. Only when the person wants that.'),
  }),
  permission: 'allowLibraryWrite',
  isReadOnly: false,
  obstacle({ name, clientId }, { sessionPlan }) {
    if (!sessionPlan) return NO_SESSION_PLAN;
    const isNew = name.trim() !== sessionPlan.storedName;
    return isNew && clientId === undefined ? refused(NEEDS_HOUSEHOLD) : null;
  },
  async answer({ name, clientId, overwrite }, call) {
    if (!call.sessionPlan) return NO_SESSION_PLAN;
    const { planToSave } = await import('../planToSave.ts');
    const plan = planToSave(call.sessionPlan, name.trim(), new Date());
    const body = { json: JSON.stringify(plan), name, clientId, overwrite };
    const saved = await askPlanner('/save-plan', call, body);
    if (saved['ok'] !== true) return refused(String(saved['message']));
    const { planId, name: storedName } = saved as { planId: string; name: string };
    call.keepPlan({ plan: { ...plan, id: planId, name: storedName }, storedName });
    return answered(saved);
  },
});

const NEEDS_HOUSEHOLD =
  'A new plan needs a household: pass its id as clientId. list_library_plans tells that of each saved plan, list_library_clients has them all.';
