import * as z from 'zod';
import { askLibrary } from '../libraryClient.ts';
import { defineTool } from '../tool.ts';
import { answered } from '../toolAnswer.ts';

export const listLibraryPlans = defineTool({
  name: 'list_library_plans',
  title: 'List saved plans',
  description:
    'Lists the plans in the client library of Corvanta Kestrix, those changed last first: each with its id, which load_library_plan takes, and the id of its household as clientId. The person may be asked whether you may read the library.',
  input: z.object({
    clientId: z
      .string()
      .optional()
      .describe('Only the plans of this household, by its id from list_library_clients.'),
  }),
  permission: 'allowLibraryRead',
  isReadOnly: true,
  async answer({ clientId = '' }, call) {
    const listed = await askLibrary(`/library/plans?${new URLSearchParams({ clientId })}`, call);
    if (!listed.ok) return listed;
    const plans = listed.value['plans'] as readonly ListedPlan[];
    return answered({
      plans: plans.map(({ id, name, clientId, updatedAtIso }) => ({
        id,
        name,
        clientId,
        changedOn: updatedAtIso.slice(0, 10),
      })),
    });
  },
});

interface ListedPlan {
  readonly id: string;
  readonly name: string;
  readonly clientId: string;
  readonly updatedAtIso: string;
}
