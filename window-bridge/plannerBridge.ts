import { exposeToPage } from '#platform/page/bridge.ts';
import { ask, hear } from './asking.ts';
import { DESKTOP_CHANNELS, PRESENTATION_CHANNELS } from './channels.ts';
import type { DesktopApi } from './desktopApi.ts';
import { windowLock } from './windowLock.ts';

const DESKTOP_API_KEY = 'desktop';

const desktop: DesktopApi = {
  openPlanFile: () => ask(DESKTOP_CHANNELS.openPlanFile),
  openRecentPlanFile: (path) => ask(DESKTOP_CHANNELS.openRecentPlanFile, path),
  listRecentPlanFiles: () => ask(DESKTOP_CHANNELS.listRecentPlanFiles),
  clearRecentPlanFiles: () => ask(DESKTOP_CHANNELS.clearRecentPlanFiles),
  savePlanFile: (content, options) => ask(DESKTOP_CHANNELS.savePlanFile, content, options),
  exportDataFile: (content, options) => ask(DESKTOP_CHANNELS.exportDataFile, content, options),
  printReportPdf: (options) => ask(DESKTOP_CHANNELS.printReportPdf, options),
  openIntakeSource: (intent) => ask(DESKTOP_CHANNELS.openIntakeSource, intent),
  fetchTreasuryPrices: (priceDateIso) => ask(DESKTOP_CHANNELS.fetchTreasuryPrices, priceDateIso),
  getPendingOpenPlanFile: () => ask(DESKTOP_CHANNELS.getPendingOpenPlanFile),
  onOpenPlanFileRequest: (listener) => hear(DESKTOP_CHANNELS.openPlanFileRequest, listener),
  armSensitiveClipboardClear: (text, delayMs) =>
    ask(DESKTOP_CHANNELS.sensitiveClipboardArm, text, delayMs),
  disarmSensitiveClipboardClear: () => ask(DESKTOP_CHANNELS.sensitiveClipboardDisarm),
  onPowerState: (listener) => hear(DESKTOP_CHANNELS.powerState, listener),

  inactivityLock: {
    ...windowLock,
    getSetting: () => ask(DESKTOP_CHANNELS.inactivityLockGetSetting),
    setSetting: (minutes) => ask(DESKTOP_CHANNELS.inactivityLockSetSetting, minutes),
  },

  presentation: {
    listDisplays: () => ask(PRESENTATION_CHANNELS.listDisplays),
    getStatus: () => ask(PRESENTATION_CHANNELS.getStatus),
    open: (displayId) => ask(PRESENTATION_CHANNELS.open, displayId),
    close: () => ask(PRESENTATION_CHANNELS.close),
    publish: (payload) => ask(PRESENTATION_CHANNELS.publish, payload),
    setBlank: (blank) => ask(PRESENTATION_CHANNELS.setBlank, blank),
    setFontScale: (fontScale) => ask(PRESENTATION_CHANNELS.setFontScale, fontScale),
    onStatusChanged: (listener) => hear(PRESENTATION_CHANNELS.statusChanged, listener),
  },

  updates: {
    getPending: () => ask(DESKTOP_CHANNELS.updatesGetPending),
    restartToUpdate: () => ask(DESKTOP_CHANNELS.updatesRestart),
    onUpdateReady: (listener) => hear(DESKTOP_CHANNELS.updatesUpdateReady, listener),
  },

  mcp: {
    ensureClientConfig: () => ask(DESKTOP_CHANNELS.mcpEnsureClientConfig),
    generateManualConnection: () => ask(DESKTOP_CHANNELS.mcpGenerateManualConnection),
    getStatus: () => ask(DESKTOP_CHANNELS.mcpGetStatus),
    detectClients: () => ask(DESKTOP_CHANNELS.mcpDetectClients),
    previewConnect: (clientId) => ask(DESKTOP_CHANNELS.mcpPreviewConnect, clientId),
    performConnect: (clientId, input) => ask(DESKTOP_CHANNELS.mcpPerformConnect, clientId, input),
    previewRepair: (connectionId) => ask(DESKTOP_CHANNELS.mcpPreviewRepair, connectionId),
    performRepair: (connectionId, input) =>
      ask(DESKTOP_CHANNELS.mcpPerformRepair, connectionId, input),
    retryActivePlanBridge: () => ask(DESKTOP_CHANNELS.mcpRetryActivePlanBridge),
    listConnections: (options) => ask(DESKTOP_CHANNELS.mcpListConnections, options),
    setPermission: (connectionId, key, value) =>
      ask(DESKTOP_CHANNELS.mcpSetPermission, connectionId, key, value),
    revokeConnection: (connectionId) => ask(DESKTOP_CHANNELS.mcpRevokeConnection, connectionId),
    enable: () => ask(DESKTOP_CHANNELS.mcpEnable),
    disable: () => ask(DESKTOP_CHANNELS.mcpDisable),
    endSessions: () => ask(DESKTOP_CHANNELS.mcpEndSessions),
    runDoctor: () => ask(DESKTOP_CHANNELS.mcpRunDoctor),
    resetState: () => ask(DESKTOP_CHANNELS.mcpResetState),
    setActivePlan: (plan) => ask(DESKTOP_CHANNELS.mcpSetActivePlan, plan),
    clearActivePlan: () => ask(DESKTOP_CHANNELS.mcpClearActivePlan),
    getUnlockState: () => ask(DESKTOP_CHANNELS.mcpGetUnlockState),
    performUnlock: (input) => ask(DESKTOP_CHANNELS.mcpPerformUnlock, input),
    revokeUnlock: () => ask(DESKTOP_CHANNELS.mcpRevokeUnlock),
    listLedger: () => ask(DESKTOP_CHANNELS.mcpListLedger),
    onLibraryPlanSaved: (listener) => hear(DESKTOP_CHANNELS.mcpLibraryPlanSaved, listener),
    onGovernanceRecordFailed: (listener) =>
      hear(DESKTOP_CHANNELS.mcpGovernanceRecordFailed, listener),
  },
};

exposeToPage(DESKTOP_API_KEY, desktop);
