/*
 * Registers the scan screen; the session id is optional, so one page serves new and existing
 * scans.
 */
import type { SitePage } from '#planner-ui/routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/scan/:sessionId?',
  title: 'Fleet screening',
  navigation: { label: 'Scan', group: 'monitoring', place: 1 },
  needsLibrary: true,
  load: async () => (await import('./FleetScanScreen.tsx')).FleetScanScreen,
};
