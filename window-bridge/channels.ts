import type { Channels, EachItsOwn } from './channelTypes.ts';
import type { DesktopApi } from './desktopApi.ts';
import type { WindowLockApi } from './inactivityLockApi.ts';
import type { ClientPresentationApi } from './presentationApi.ts';

const lockChannels = {
  initialLocked: 'desktop:inactivity-lock:get-locked-sync',
  getLocked: 'desktop:inactivity-lock:get-locked',
  unlock: 'desktop:inactivity-lock:unlock',
  ackLockApplied: 'desktop:inactivity-lock:applied-ack',
  onLockChanged: 'desktop:inactivity-lock:changed',
} as const satisfies Channels<WindowLockApi>;

const desktopChannels = {
  openPlanFile: 'desktop:plan-file:open',
  openRecentPlanFile: 'desktop:plan-file:open-recent',
  savePlanFile: 'desktop:plan-file:save',
  getPendingOpenPlanFile: 'desktop:plan-file:get-pending-open',
  onOpenPlanFileRequest: 'desktop:plan-file:open-request',
  listRecentPlanFiles: 'desktop:recent-plan-files:list',
  clearRecentPlanFiles: 'desktop:recent-plan-files:clear',
  exportDataFile: 'desktop:data-file:export',
  printReportPdf: 'desktop:report:print-pdf',
  openIntakeSource: 'desktop:intake-source:open',
  fetchTreasuryPrices: 'desktop:treasury-prices:fetch',
  armSensitiveClipboardClear: 'desktop:sensitive-clipboard:arm',
  disarmSensitiveClipboardClear: 'desktop:sensitive-clipboard:disarm',
  onPowerState: 'desktop:power:state',

  inactivityLock: {
    ...lockChannels,
    getSetting: 'desktop:inactivity-lock:get-setting',
    setSetting: 'desktop:inactivity-lock:set-setting',
  },

  presentation: {
    listDisplays: 'presentation:control:list-displays',
    getStatus: 'presentation:control:get-status',
    open: 'presentation:control:open',
    close: 'presentation:control:close',
    publish: 'presentation:control:publish',
    setBlank: 'presentation:control:set-blank',
    setFontScale: 'presentation:control:set-font-scale',
    onStatusChanged: 'presentation:control:status-changed',
  },

  updates: {
    getPending: 'desktop:updates:get-pending',
    restartToUpdate: 'desktop:updates:restart',
    onUpdateReady: 'desktop:updates:update-ready',
  },

  mcp: {
    ensureClientConfig: 'desktop:mcp:ensure-client-config',
    generateManualConnection: 'desktop:mcp:generate-manual-connection',
    getStatus: 'desktop:mcp:get-status',
    detectClients: 'desktop:mcp:detect-clients',
    previewConnect: 'desktop:mcp:preview-connect',
    performConnect: 'desktop:mcp:perform-connect',
    previewRepair: 'desktop:mcp:preview-repair',
    performRepair: 'desktop:mcp:perform-repair',
    retryActivePlanBridge: 'desktop:mcp:retry-active-plan-bridge',
    listConnections: 'desktop:mcp:list-connections',
    setPermission: 'desktop:mcp:set-permission',
    revokeConnection: 'desktop:mcp:revoke-connection',
    enable: 'desktop:mcp:enable',
    disable: 'desktop:mcp:disable',
    endSessions: 'desktop:mcp:end-sessions',
    runDoctor: 'desktop:mcp:run-doctor',
    resetState: 'desktop:mcp:reset-state',
    setActivePlan: 'desktop:mcp:set-active-plan',
    clearActivePlan: 'desktop:mcp:clear-active-plan',
    getUnlockState: 'desktop:mcp:get-unlock-state',
    performUnlock: 'desktop:mcp:perform-unlock',
    revokeUnlock: 'desktop:mcp:revoke-unlock',
    listLedger: 'desktop:mcp:list-ledger',
    onLibraryPlanSaved: 'desktop:mcp:library-plan-saved',
    onGovernanceRecordFailed: 'desktop:mcp:governance-record-failed',
  },
} as const satisfies Channels<DesktopApi>;

/** The channel of each member of the `desktop` object, at the place that the member has there. */
export const DESKTOP_CHANNELS: Channels<DesktopApi> = desktopChannels satisfies EachItsOwn<
  typeof desktopChannels
>;

/** The same for the `clientPresentation` object of the window on the client's display. */
export const CLIENT_PRESENTATION_CHANNELS: Channels<ClientPresentationApi> = {
  ready: 'presentation:client:ready',
  onState: 'presentation:client:state',
  inactivityLock: lockChannels,
};
