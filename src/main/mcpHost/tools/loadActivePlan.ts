import * as z from 'zod';
import { askPlanner } from '../plannerClient.ts';
import { defineTool } from '../tool.ts';
import { answered, refused } from '../toolAnswer.ts';

export const loadActivePlan = defineTool({
  name: 'load_active_plan',
  title: 'Load the open plan',
  description:
    'Loads the plan that the person has open in Corvanta Kestrix right now, and answers with all that it says. Start here when they speak of "my plan" or "this plan". It becomes the session plan, which project_plan, build_plan and save_plan work on, in place of the one before. The person may be asked whether you may read it.',
  input: z.object({
    nameOnly: z
      .boolean()
      .optional()
      .describe('Only tells which plan is open. Nothing is loaded, and the session plan stays.'),
  }),
  permission: 'allowActivePlanRead',
  isReadOnly: true,
  async beforeAsking(_, call) {
    const open = await askPlanner('/active-plan?meta=1', call);
    return open['ok'] === true ? null : refused(String(open['message']));
  },
  async answer({ nameOnly = false }, call) {
    const open = await askPlanner(nameOnly ? '/active-plan?meta=1' : '/active-plan', call);
    if (open['ok'] !== true) return refused(String(open['message']));
    if (nameOnly) return answered({ planId: open['planId'], name: open['name'] });
    const { takeStoredPlan } = await import('../sessionPlan.ts');
    return takeStoredPlan(open['json'], call.keepPlan);
  },
});
