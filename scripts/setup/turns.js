import { once } from 'node:events';
import { mkdirSync, rmSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { join, relative } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { ROOT } from './installed.js';
import { say } from './terminal.js';

const FOLDER = join(ROOT, 'dist');
const SOCKET = join(FOLDER, 'setting-up');
/**
 * The address of the socket at which a second setup of this clone waits for the first. A socket's
 * path must be short, so it is relative to the working folder, which is the clone if npm starts the
 * setup. On Windows this is the name of a pipe.
 */
const ADDRESS =
  process.platform === 'win32' ? `\\\\.\\pipe\\${encodeURIComponent(ROOT)}` : relative('', SOCKET);

/**
 * Runs `work` while no other setup of this clone works, as far as sockets can tell, because two at
 * once would write into each other's packages. If this process is killed, its turn ends, too.
 * @param {() => Promise<void>} work
 */
export async function inTurn(work) {
  mkdirSync(FOLDER, { recursive: true });
  const endTurn = await takeTurn();
  await work();
  endTurn();
}

/** @returns {Promise<() => void>} */
async function takeTurn() {
  /** @type {import('node:net').Socket[]} */
  const waiting = [];
  const server = createServer((socket) => waiting.push(socket.on('error', () => {})));
  server.listen(ADDRESS);
  try {
    await once(server, 'listening');
  } catch (error) {
    // Does not wait if there can be no socket, for example because the file system does not support
    // sockets.
    if (/** @type {NodeJS.ErrnoException} */ (error).code !== 'EADDRINUSE') return () => {};
    await waitForOther();
    return takeTurn();
  }
  return () => {
    server.close();
    for (const socket of waiting) socket.destroy();
  };
}

async function waitForOther() {
  const socket = connect(ADDRESS).on('error', () => {});
  let isThere = false;
  socket.once('connect', () => {
    isThere = true;
    say('Another start is getting the planner ready. Waiting for it …');
  });
  await new Promise((resolve) => socket.once('close', resolve));
  // A setup that was killed leaves its socket behind.
  if (!isThere) rmSync(SOCKET, { force: true });
  // Waits for a random time, so that several waiting setups do not all try again at once.
  else await wait(Math.random() * 300);
}
