/**
 * Replaces both CRMs by services on this computer. Tests and demonstrations load this module into
 * the program ahead of its own code.
 *
 * A test can run the services itself and pass their ports in `TEST_CRM_PORTS`. Otherwise the
 * services start with the first request.
 */

import { standInFetch } from '#main/crm/testing/standInFetch.ts';

type Ports = Readonly<Record<'redtail' | 'wealthbox', number>>;

globalThis.fetch = standInFetch(async (crm) => (await portsOfServices())[crm]);

let ownServices: Promise<Ports> | undefined;

async function portsOfServices(): Promise<Ports> {
  const running = process.env['TEST_CRM_PORTS'];
  if (running) return JSON.parse(running);
  ownServices ??= startServices();
  return ownServices;
}

async function startServices(): Promise<Ports> {
  const { filledRedtail, filledWealthbox } = await import('#main/crm/testing/filledServices.ts');
  return { redtail: await filledRedtail().start(), wealthbox: await filledWealthbox().start() };
}
