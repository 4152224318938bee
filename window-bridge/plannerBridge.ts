import { exposeToPage } from '#platform/page/bridge.ts';
import { methodsOn } from './bridgedMethods.ts';
import { DESKTOP_CHANNELS } from './channels.ts';
import type { DesktopApi } from './desktopApi.ts';
import { windowLock } from './windowLock.ts';

const DESKTOP_API_KEY = 'desktop';

const desktop: DesktopApi = {
  ...methodsOn(DESKTOP_CHANNELS),
  inactivityLock: { ...methodsOn(DESKTOP_CHANNELS.inactivityLock), ...windowLock },
  presentation: methodsOn(DESKTOP_CHANNELS.presentation),
  updates: methodsOn(DESKTOP_CHANNELS.updates),
  mcp: methodsOn(DESKTOP_CHANNELS.mcp),
};

exposeToPage(DESKTOP_API_KEY, desktop);
