/*
 * Registers the client intake page, with or without a session in its address, and its navigation
 * entry.
 */
import type { SitePage } from '#planner-ui/routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/intake/:sessionId?',
  title: 'Client intake',
  navigation: { label: 'Intake', group: 'clients', place: 2 },
  needsLibrary: true,
  load: async () => (await import('./IntakeScreen.tsx')).IntakeScreen,
};
