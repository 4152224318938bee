import type { SitePage } from '../routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/settings',
  title: 'Settings',
  navigation: { label: 'Settings', group: 'office', place: 3 },
  load: async () => (await import('./SettingsScreen.tsx')).SettingsScreen,
};
