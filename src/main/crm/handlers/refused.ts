import type { IntegrationRefusal } from '#window-bridge/integrationsApi.ts';

export function refused<Reason extends IntegrationRefusal['reason']>(reason: Reason) {
  return { ok: false, reason } as const;
}
