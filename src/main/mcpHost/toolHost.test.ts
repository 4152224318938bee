import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { closedPlanner } from '../aiBackend/testing/closedPlanner.ts';
import { outsideApplication } from './testing/outsideApplication.ts';

test.each([
  ['up to 2025', 'legacy', 'legacy'],
  ['of 2026', 'auto', 'modern'],
] as const)(
  'reads the library of a closed planner by the protocol %s',
  async (_, mode, protocolEra) => {
    const { connect, sessions, endBackend } = outsideApplication(await closedPlanner());
    onTestFinished(endBackend);

    const client = await connect(mode);
    const { content } = await client.callTool({ name: 'list_library_clients' });
    expect(content).toMatchObject([{ text: expect.stringContaining('"name":"Lee"') }]);

    const [session = '', ...others] = readdirSync(sessions);
    expect(others).toEqual([]);
    expect(JSON.parse(readFileSync(join(sessions, session), 'utf8'))).toMatchObject({
      connectionId: 'c',
      credentialPresented: true,
      clientName: 'Cursor',
      clientVersion: '3',
      protocolEra,
    });
    await client.close();
    expect(readdirSync(sessions)).toEqual([]);
  },
);
