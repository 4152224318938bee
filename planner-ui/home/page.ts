/*
 * Describes the page at `/`, whose `load` resolves to the statically imported `HomePage`.
 */
import type { SitePage } from '../routes/pageRecord.ts';
import { HomePage } from './HomePage.tsx';

export const page: SitePage = {
  kind: 'site',
  address: '/',
  title: 'Client library',
  navigation: { label: 'Library', group: 'clients', place: 1 },
  load: async () => HomePage,
};
