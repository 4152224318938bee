import { answer } from '#archive-parser/records/answers.ts';
import { firmSettingsChannels } from '#window-bridge/library/firmSettingsApi.ts';
import { defineHandlers, type HandlerContext } from './defineHandlers.ts';

export function registerFirmSettingsHandlers(context: HandlerContext): void {
  const failureCode = 'library-firm-settings-failed';
  defineHandlers(context, firmSettingsChannels, { failureCode }, (store) => ({
    ...store,
    getFirmProfile: () => answer(store.getFirmProfile()),
    loadPacketConfig: (planId) => answer(store.getPacketConfig(planId)),
  }));
}
