/**
 * Loaded into the program ahead of its own code, by tests and by demonstrations: takes the place of
 * both CRMs. A test that ends the program runs the services itself, and names their ports. Else they
 * start with the first request: other processes load this file too, and a server would keep them.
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
