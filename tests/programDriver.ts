/**
 * Passes commands from a local socket to the browser that the program has started, and carries out
 * `SLEEP_COMMAND` itself. Tests and benchmarks load this module into the program ahead of its own
 * code (`node --import`).
 */

import { subscribe } from 'node:diagnostics_channel';
import { rmSync } from 'node:fs';
import { createServer } from 'node:net';
import { createInterface } from 'node:readline';
import type { DevtoolsConnection } from '#platform/chromium/devtoolsConnection.ts';
import { SLEEP_COMMAND } from './sleepCommand.ts';

subscribe('platform.browser-connected', (connected) => {
  const connection = connected as DevtoolsConnection;
  const server = createServer({ allowHalfOpen: true }, async (socket) => {
    for await (const line of createInterface({ input: socket })) {
      const { id, sessionId, method, params } = JSON.parse(line);
      if (method === SLEEP_COMMAND) {
        sleepMachine(params.minutes);
        socket.end(`${JSON.stringify({ id })}\n`);
        continue;
      }
      const answer = await connection
        .session(sessionId ?? '')
        .send(method, params)
        .then(
          (result) => ({ id, result }),
          (error: Error) => ({ id, error: error.message }),
        );
      socket.end(`${JSON.stringify(answer)}\n`);
    }
  });
  const path = process.env['TEST_DRIVER_SOCKET'] ?? '';
  // An earlier program may have left its socket at this path.
  rmSync(path, { force: true });
  server.listen(path);
  server.unref();
});

/** Sets the clock forward, as the program finds it after the machine has slept. */
function sleepMachine(minutes: number): void {
  const { now } = Date;
  Date.now = () => now() + minutes * 60_000;
}
