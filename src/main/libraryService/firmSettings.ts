/*
 * Answers the window's requests for firm settings. The store's own functions serve as they are,
 * except where the entries after the spread replace them to wrap a value or to publish the firm
 * lock.
 */
import { answer } from '#archive-parser/records/answers.ts';
import { firmSettingsChannels } from '#window-bridge/library/firmSettingsApi.ts';
import { publishFirmLock } from '../library/firmLock.ts';
import { defineHandlers } from './defineHandlers.ts';
import type { WholeLibraryContext } from './wholeLibrary.ts';

export function registerFirmSettingsHandlers(context: WholeLibraryContext): void {
  const failureCode = 'library-firm-settings-failed';
  defineHandlers(context, firmSettingsChannels, { failureCode }, (store) => ({
    ...store,
    getFirmProfile: () => answer(store.getFirmProfile()),
    setFirmProfile(profile) {
      const stored = store.setFirmProfile(profile);
      // Runs whatever `stored` says, a refusal included; only an error thrown by the store skips
      // it.
      publishFirmLock(context.library);
      return stored;
    },
    loadPacketConfig: (planId) => answer(store.getPacketConfig(planId)),
  }));
}
