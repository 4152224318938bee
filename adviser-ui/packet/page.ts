import type { SitePage } from '#planner-ui/routes/pageRecord.ts';

export const page: SitePage = {
  kind: 'site',
  address: '/packet/:planId',
  title: 'Client packet',
  planWay: { label: 'Packet', place: 4 },
  needsLibrary: true,
  load: async () => (await import('./PacketScreen.tsx')).PacketScreen,
};
