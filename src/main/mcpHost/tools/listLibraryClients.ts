import * as z from 'zod';
import { askLibrary } from '../libraryClient.ts';
import { defineTool } from '../tool.ts';
import { answered } from '../toolAnswer.ts';

export const listLibraryClients = defineTool({
  name: 'list_library_clients',
  title: 'List households',
  description:
    'Lists the households in the client library of Corvanta Kestrix, each with its id. Use it to find a household by name, and before you save a new plan. The person may be asked whether you may read the library.',
  input: z.object({}),
  permission: 'allowLibraryRead',
  isReadOnly: true,
  async answer(_, call) {
    const listed = await askLibrary('/library/clients', call);
    if (!listed.ok) return listed;
    const clients = listed.value['clients'] as readonly ListedClient[];
    // Kept short, because a firm may have hundreds of clients, and the model reads every character.
    const households = clients.map(({ id, name, archived, tags }) => ({
      id,
      name,
      ...(archived && { archived }),
      ...(tags.length > 0 && { tags }),
    }));
    return answered({ households });
  },
});

interface ListedClient {
  readonly id: string;
  readonly name: string;
  readonly archived: boolean;
  readonly tags: readonly string[];
}
