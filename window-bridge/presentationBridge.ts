import { exposeToPage } from '#platform/page/bridge.ts';
import { methodsOn } from './bridgedMethods.ts';
import { CLIENT_PRESENTATION_CHANNELS } from './channels.ts';
import type { ClientPresentationApi } from './presentationApi.ts';
import { windowLock } from './windowLock.ts';

const clientPresentation: ClientPresentationApi = {
  ...methodsOn(CLIENT_PRESENTATION_CHANNELS),
  inactivityLock: windowLock,
};

exposeToPage('clientPresentation', clientPresentation);
