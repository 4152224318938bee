import { expect, onTestFinished, test } from 'vitest';
import { filledRedtail } from '#main/crm/testing/filledServices.ts';
import { newMachines } from './newMachines.ts';
import { enter, press, see, takeSteps } from './windowSteps.ts';

const machines = newMachines();

test('a client is found in the CRM, and one press later what a scan has found stands there', async () => {
  const redtail = filledRedtail(3);
  onTestFinished(() => redtail.stop());
  const ports = { redtail: await redtail.start() };
  const program = await machines.start('first', '', {
    command: ['npm', 'run', 'demo:crm', '--'],
    environment: { TEST_CRM_PORTS: JSON.stringify(ports) },
  });
  await takeSteps(program, [
    ...press('New client'),
    enter('Callahan family', 'Name'),
    ...press('Create client', 'New plan'),
    see('Getting started'),
    ...press('Scan', 'Start scan'),
    see('Open the review queue'),

    ...press('Settings', 'CRM connections'),
    enter('api-key:user-key', 'API token'),
    enter('Callahan', 'Export client'),
    ...press('Callahan family', 'Add connection', 'Sync now'),
    see('Callahan household'),
    ...press('Accept'),
    see('Linked to Callahan household.'),
    ...press('Accept as activity anchor'),
    see('Linked to Callahan household and Callahan, Maureen.'),
    ...press('Retry export'),
    see('Retry finished.'),
  ]);
  expect(redtail.activities).toMatchObject([
    {
      subject: 'State residence is a tax lever worth a look',
      linked_contacts: [{ contact_id: 7_000_000 }],
    },
  ]);
}, 120_000);
