/*
 * Runs the price request against a local HTTP server that records what it is sent, then checks the
 * three outcomes: prices, a refusal with its status, and no connection.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { expect, test } from 'vitest';
import { fetchTreasuryPrices } from './treasuryPrices.ts';

test('asks for a day, and for nothing else', async () => {
  const asked: string[] = [];
  // The server reads this for each request, so a later assignment changes the next answer.
  let status = 200;
  const server = createServer(async (request, response) => {
    asked.push(`${request.method} ${await text(request)}`);
    response.writeHead(status).end('912810FD5,TIPS');
  }).listen(0, '127.0.0.1');
  // Port 0 lets the system pick a free port, which is known once the server listens.
  await once(server, 'listening');
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;

  expect(await fetchTreasuryPrices('2026-03-05', address)).toEqual({
    ok: true,
    csv: '912810FD5,TIPS',
  });
  expect(asked).toEqual([
    'POST priceDateDay=5&priceDateMonth=3&priceDateYear=2026&fileType=csv&csv=CSV+FORMAT',
  ]);
  status = 503;
  expect(await fetchTreasuryPrices('2026-03-05', address)).toEqual({
    ok: false,
    reason: 'refused',
    status: 503,
  });

  server.close();
  // Connections kept alive would otherwise hold back the 'close' event.
  server.closeAllConnections();
  await once(server, 'close');
  expect(await fetchTreasuryPrices('2026-03-05', address)).toEqual({
    ok: false,
    reason: 'unreachable',
  });
});
