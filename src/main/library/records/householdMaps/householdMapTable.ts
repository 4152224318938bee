import { MAX_HOUSEHOLD_MAP_BODY_CHARS } from '#archive-parser/records/recordLimits.ts';

/**
 * The options of `recordTable` for a household's annotations, actions and stencil runs. `one` names
 * a single record in error messages.
 */
export function householdMapTable(one: string) {
  return {
    columns: {
      id: 'id',
      client_id: 'clientId',
      created_at: 'createdAtIso',
      updated_at: 'updatedAtIso',
    },
    maxChars: MAX_HOUSEHOLD_MAP_BODY_CHARS,
    newestBy: 'updated_at',
    complaints: {
      body: `unsupported household map ${one} body`,
      binding: `household map ${one} row binding failed`,
      length: `household map ${one} body exceeds cap`,
    },
  } as const;
}
