/*
 * Tests fetching against a small local server, whose paths each provoke one outcome, and against a
 * fake feed that records what it was asked for. The first group covers redirects, failures and
 * time limits of a single document. The others cover the size limit and the fetching of several
 * documents together, where one failure must not affect the rest.
 */
import { createServer, get } from 'node:http';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { FEED_MAX_REDIRECTS, fetchSecurityDocument, fetchUpdateSecurityDocuments } from './feed.ts';
import { createHttpsTransport, type UpdateTransport } from './httpsTransport.ts';
import { TEST_TARGET, TestFeed, testDenyDocument, testManifest } from './testing/testFeed.ts';

// Uses HTTP without encryption, so that the test can run a server of its own.
const transport = createHttpsTransport(get as never);
const server = createServer(({ url = '' }, response) => {
  const [, what, left = '0'] = url.split('/');
  // Returns without answering, so the request stays open until the client's time limit ends it.
  if (what === 'silent') return;
  if (what === 'redirect') {
    // Counts down: `/redirect/2` leads to 1, then to 0, then to `/text`. A path with the number n
    // thus takes n + 1 redirects.
    const location = Number(left) === 0 ? '/text' : `/redirect/${Number(left) - 1}`;
    response.writeHead(302, { Location: location });
  }
  // Points to another host and port. The expected reason is 'redirect', the same as for a redirect
  // without a target.
  if (what === 'away') response.writeHead(302, { Location: 'http://localhost:1/text' });
  if (what === 'nowhere') response.writeHead(302);
  if (what === 'missing') response.writeHead(404);
  if (what === 'empty') response.writeHead(204);
  response.end(what === 'text' ? 'text' : '');
});
let base: string;
beforeAll(async () => {
  // Port 0 lets the system choose a free port, which is read from the server's address afterwards.
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  const address = server.address();
  base = `http://127.0.0.1:${typeof address === 'object' && address?.port}`;
});
afterAll(() => server.close());

// Because of the extra redirect from `/redirect/0`, the path with `FEED_MAX_REDIRECTS - 1` uses up
// the limit exactly, and the next one exceeds it.
test.each([
  ['text', 'text'],
  ['empty', ''],
  [`redirect/${FEED_MAX_REDIRECTS - 1}`, 'text'],
  [`redirect/${FEED_MAX_REDIRECTS}`, 'redirect'],
  ['away', 'redirect'],
  ['nowhere', 'redirect'],
  ['missing', 'http'],
  ['silent', 'timeout'],
])('/%s comes to "%s"', async (path, result) => {
  // The short time limit keeps the `/silent` case from slowing down the tests.
  const fetched = await fetchSecurityDocument(transport, `${base}/${path}`, { timeoutMs: 300 });
  expect(fetched).toMatchObject(
    fetched.kind === 'ok'
      ? { body: Buffer.from(result), date: expect.any(Number) }
      : { reason: result },
  );
});

test('a document that is too long is not read to its end', async () => {
  // The body 'text' has four bytes, one more than allowed.
  const options = { maxBytes: 3 };
  expect(await fetchSecurityDocument(transport, `${base}/text`, options)).toEqual({
    kind: 'transient',
    reason: 'oversized',
  });
  // This transport ignores the limit and returns the whole body, so the fetching function has to
  // check the length itself.
  const unbounded: UpdateTransport = {
    request: async () => ({ statusCode: 200, headers: {}, body: Buffer.from('text') }),
  };
  expect(await fetchSecurityDocument(unbounded, base, options)).toMatchObject({
    reason: 'oversized',
  });
  // Connections that are still open could delay the closing of the server.
  server.closeAllConnections();
});

test('one document that fails keeps none of the others away', async () => {
  const feed = new TestFeed();
  const { releaseCounter, version } = testManifest();
  // Only the deny document is published, so the requests for the other two fail.
  feed.publishDeny(testDenyDocument());
  const documents = await fetchUpdateSecurityDocuments(feed, TEST_TARGET, {
    history: { releaseCounter, version },
  });
  expect(documents).toMatchObject({
    manifest: { reason: 'http' },
    deny: { kind: 'ok' },
    latestYml: { reason: 'http' },
    httpDate: Date.parse(feed.date),
  });
  // The counter and version from `history` form the folder `7-1.1.0`. The comparison also fixes
  // the order of the requests.
  expect(feed.asked.map((url) => new URL(url).pathname)).toEqual([
    '/win32/security/v1/stable/releases/7-1.1.0/win32-x64/manifest.json',
    '/win32/security/v1/stable/win32-x64/deny.json',
    '/win32/latest.yml',
  ]);
});
