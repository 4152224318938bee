/**
 * Loaded into the program ahead of its own code (`node --import`), and only by tests: passes
 * commands that arrive on a local socket to the browser that the program has started.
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
  // The program that ran here before left its socket.
  rmSync(path, { force: true });
  server.listen(path);
  server.unref();
});

/** A program that has slept finds the clock further on than it should be. */
function sleepMachine(minutes: number): void {
  const { now } = Date;
  Date.now = () => now() + minutes * 60_000;
}
