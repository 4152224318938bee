import * as z from 'zod';
import { askLibrary } from '../libraryClient.ts';
import { defineTool } from '../tool.ts';

export const loadLibraryPlan = defineTool({
  name: 'load_library_plan',
  title: 'Load a saved plan',
  description:
    'Loads a plan from the client library of Corvanta Kestrix, and answers with all that it says. It becomes the session plan, which project_plan, build_plan and save_plan work on, in place of the one before. The person may be asked whether you may read the library.',
  input: z.object({
    planId: z.string().describe('The id of the plan, from list_library_plans.'),
  }),
  permission: 'allowLibraryRead',
  isReadOnly: true,
  async answer({ planId }, call) {
    const loaded = await askLibrary(`/library/plans/${encodeURIComponent(planId)}`, call);
    if (!loaded.ok) return loaded;
    const { takeStoredPlan } = await import('../sessionPlan.ts');
    return takeStoredPlan(loaded.value['json'], call.keepPlan);
  },
});
