import { exposeToPage } from '#platform/page/bridge.ts';
import { ask, hear } from './asking.ts';
import { CLIENT_PRESENTATION_CHANNELS } from './channels.ts';
import type { ClientPresentationApi } from './presentationApi.ts';
import { windowLock } from './windowLock.ts';

const clientPresentation: ClientPresentationApi = {
  ready: () => ask(CLIENT_PRESENTATION_CHANNELS.ready),
  onState: (listener) => hear(CLIENT_PRESENTATION_CHANNELS.state, listener),
  inactivityLock: windowLock,
};

exposeToPage('clientPresentation', clientPresentation);
