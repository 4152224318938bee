import { exposeToPage, request, subscribe } from '#platform/page/bridge.ts';
import { DESKTOP_CHANNELS } from './channels.ts';
import type { DesktopApi, OpenedFile } from './desktopApi.ts';

const desktop: DesktopApi = {
  getPendingOpenPlanFile: () =>
    request(DESKTOP_CHANNELS.getPendingOpenPlanFile) as Promise<OpenedFile | null>,
  onOpenPlanFileRequest: (listener) =>
    subscribe(DESKTOP_CHANNELS.openPlanFileRequest, (file) => listener(file as OpenedFile)),
};

exposeToPage('desktop', desktop);
