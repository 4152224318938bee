/** Every channel between the desktop process and the primary window, by the key that names it. */
export const DESKTOP_CHANNELS = {
  openPlanFile: 'desktop:plan-file:open',
  openRecentPlanFile: 'desktop:plan-file:open-recent',
  savePlanFile: 'desktop:plan-file:save',
  getPendingOpenPlanFile: 'desktop:plan-file:get-pending-open',
  openPlanFileRequest: 'desktop:plan-file:open-request',
  listRecentPlanFiles: 'desktop:recent-plan-files:list',
  clearRecentPlanFiles: 'desktop:recent-plan-files:clear',
  exportDataFile: 'desktop:data-file:export',
  printReportPdf: 'desktop:report:print-pdf',
  openIntakeSource: 'desktop:intake-source:open',
  fetchTreasuryPrices: 'desktop:treasury-prices:fetch',
  sensitiveClipboardArm: 'desktop:sensitive-clipboard:arm',
  sensitiveClipboardDisarm: 'desktop:sensitive-clipboard:disarm',
  powerState: 'desktop:power:state',

  inactivityLockGetSetting: 'desktop:inactivity-lock:get-setting',
  inactivityLockSetSetting: 'desktop:inactivity-lock:set-setting',
  inactivityLockGetLocked: 'desktop:inactivity-lock:get-locked',
  inactivityLockGetLockedSync: 'desktop:inactivity-lock:get-locked-sync',
  inactivityLockUnlock: 'desktop:inactivity-lock:unlock',
  inactivityLockAppliedAck: 'desktop:inactivity-lock:applied-ack',
  inactivityLockChanged: 'desktop:inactivity-lock:changed',

  updatesGetPending: 'desktop:updates:get-pending',
  updatesRestart: 'desktop:updates:restart',
  updatesUpdateReady: 'desktop:updates:update-ready',

  mcpEnsureClientConfig: 'desktop:mcp:ensure-client-config',
  mcpGenerateManualConnection: 'desktop:mcp:generate-manual-connection',
  mcpGetStatus: 'desktop:mcp:get-status',
  mcpDetectClients: 'desktop:mcp:detect-clients',
  mcpPreviewConnect: 'desktop:mcp:preview-connect',
  mcpPerformConnect: 'desktop:mcp:perform-connect',
  mcpPreviewRepair: 'desktop:mcp:preview-repair',
  mcpPerformRepair: 'desktop:mcp:perform-repair',
  mcpRetryActivePlanBridge: 'desktop:mcp:retry-active-plan-bridge',
  mcpListConnections: 'desktop:mcp:list-connections',
  mcpSetPermission: 'desktop:mcp:set-permission',
  mcpRevokeConnection: 'desktop:mcp:revoke-connection',
  mcpEnable: 'desktop:mcp:enable',
  mcpDisable: 'desktop:mcp:disable',
  mcpEndSessions: 'desktop:mcp:end-sessions',
  mcpRunDoctor: 'desktop:mcp:run-doctor',
  mcpResetState: 'desktop:mcp:reset-state',
  mcpSetActivePlan: 'desktop:mcp:set-active-plan',
  mcpClearActivePlan: 'desktop:mcp:clear-active-plan',
  mcpGetUnlockState: 'desktop:mcp:get-unlock-state',
  mcpPerformUnlock: 'desktop:mcp:perform-unlock',
  mcpRevokeUnlock: 'desktop:mcp:revoke-unlock',
  mcpListLedger: 'desktop:mcp:list-ledger',
  mcpLibraryPlanSaved: 'desktop:mcp:library-plan-saved',
  mcpGovernanceRecordFailed: 'desktop:mcp:governance-record-failed',
} as const;

/** Between the desktop process and the adviser's window, which steers the client's display. */
export const PRESENTATION_CHANNELS = {
  listDisplays: 'presentation:control:list-displays',
  getStatus: 'presentation:control:get-status',
  open: 'presentation:control:open',
  close: 'presentation:control:close',
  publish: 'presentation:control:publish',
  setBlank: 'presentation:control:set-blank',
  setFontScale: 'presentation:control:set-font-scale',
  statusChanged: 'presentation:control:status-changed',
} as const;

/** Between the desktop process and the window on the client's display. */
export const CLIENT_PRESENTATION_CHANNELS = {
  ready: 'presentation:client:ready',
  state: 'presentation:client:state',
} as const;
