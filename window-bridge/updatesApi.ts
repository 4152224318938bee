import { type ApiOf, event, request } from './channelTable.ts';

export const updateChannels = {
  /** The approved update that `restartToUpdate` would install, or null. */
  getPending: request('desktop:updates:get-pending').answers<PendingUpdate | null>(),
  restartToUpdate: request('desktop:updates:restart').answers<void>(),
  onUpdateReady: event<PendingUpdate>('desktop:updates:update-ready'),
};

export type UpdatesApi = ApiOf<typeof updateChannels>;

export interface PendingUpdate {
  readonly version: string;
}
