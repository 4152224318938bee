import { expect, onTestFinished, test, vi } from 'vitest';
import { connectedClient } from './testing/connectedClient.ts';
import { sealedFolder } from './testing/sealedStores.ts';
import { startedConnections } from './testing/startedConnections.ts';
import { testLibrary } from '../library/testing/testLibrary.ts';

let asked = 0;
const answers: Record<string, (url: URL, n: number) => Response | Promise<Response>> = {
  endlessEmpty: () => Response.json({ contacts: [], meta: { total_pages: 1e15 } }),
  endlessFull: (_u, n) => Response.json({ contacts: Array.from({ length: 700 }, (_, i) => ({ id: n * 700 + i, first_name: 'x'.repeat(200), last_name: 'y', updated_at: '2026-01-01T00:00:00Z', type: 'Person' })), meta: { total_pages: 1e15 } }),
  hugeName: () => Response.json({ contacts: [{ id: 1, first_name: 'x'.repeat(7e6), last_name: '<img src=x onerror=alert(1)>', type: 'Person', updated_at: '2026-01-01' }] }),
  ids: () => Response.json({ contacts: [{ id: '../../users/1', last_name: 'a' }, { id: '__proto__', last_name: 'b' }, { id: 'constructor' }, { id: 'a'.repeat(1e6), last_name: 'c' }, { id: -0 }, { id: 1e400 }, { id: '\u0000' }, null, 5, []] }),
  redirect: () => new Response(null, { status: 302, headers: { location: 'https://evil.example/' } }),
  redirectSame: () => new Response(null, { status: 302, headers: { location: '/x' } }),
  slow: () => new Response(new ReadableStream({ async pull(c) { await new Promise((r) => setTimeout(r, 100)); c.enqueue(new Uint8Array(1)); } })),
  hugeBody: () => new Response(new ReadableStream({ pull(c) { c.enqueue(new Uint8Array(1e6)); } })),
  retryAfter: () => new Response('{}', { status: 429, headers: { 'retry-after': '999999999999' } }),
  deep: () => new Response('['.repeat(4e6) + ']'.repeat(4e6)),
  proto: () => new Response('{"__proto__":{"contacts":[]},"contacts":[{"__proto__":{"id":1},"id":2,"family":{"__proto__":1,"id":3}}]}'),
};
test.each(Object.keys(answers).flatMap((name) => ['redtail', 'wealthbox'].map((crm) => [name, crm] as const)))('%s at %s', async (name, crm) => {
  asked = 0; const answer = answers[name]!;
  vi.stubGlobal('fetch', async (u: string, r: any) => { asked += 1; if (asked % 50 === 0) await new Promise((r) => setTimeout(r)); r.signal.throwIfAborted(); const a = await answer(new URL(u), asked); return a; });
  onTestFinished(() => void vi.unstubAllGlobals());
  const library = testLibrary(); library.restoreClient({ id: 'miller', name: 'miller' });
  const { api, service, userDataDir: _ } = startedConnections(sealedFolder(), () => library);
  const { handle } = (await api.setCredential({ connectorId: crm, clientId: 'miller', token: 'api-key:user-key' })) as any;
  const place = { connectorId: crm, connectionId: handle.connectionId };
  const at = performance.now(); let worst = 0, last = at; const beat = setInterval(() => { const now = performance.now(); worst = Math.max(worst, now - last); last = now; }, 5);
  const run = api.retry(place) as Promise<any>;
  const result = await Promise.race([run, new Promise((r) => setTimeout(() => r('STILL RUNNING'), 6000))]) as any;
  const ms = Math.round(performance.now() - at);
  const ending = performance.now(); if (result === 'STILL RUNNING') await service.endSyncs(); clearInterval(beat);
  const staged = (await api.listStaged(place)) as any;
  console.log(name, crm, ms, 'ms', asked, 'asked; blocked', Math.round(worst), 'ended in', Math.round(performance.now() - ending), typeof result === 'string' ? result : [result.ok, result.reason, result.health?.state, result.health?.error?.code].join(' '), 'staged', staged.staged?.length, JSON.stringify(staged).length, Math.round(process.memoryUsage.rss() / 1e6) + 'MB');
  expect(({} as any).contacts).toBeUndefined();
});
