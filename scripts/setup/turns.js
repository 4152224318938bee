import { once } from 'node:events';
import { mkdirSync, rmSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { join, relative } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { ROOT } from './installed.js';
import { say } from './terminal.js';

const FOLDER = join(ROOT, 'dist');
const SOCKET = join(FOLDER, 'setting-up');
/** Sockets take only short paths; npm starts every script in the clone itself. */
const ADDRESS =
  process.platform === 'win32' ? `\\\\.\\pipe\\${encodeURIComponent(ROOT)}` : relative('', SOCKET);

/**
 * Does the work of a set-up while no other set-up of this clone does any: two at once would write
 * into each other's packages. A turn ends with its process, however that ends.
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
    // Where the file system has no sockets, nobody can wait.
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
  // A killed one leaves its socket behind.
  if (!isThere) rmSync(SOCKET, { force: true });
  // Of several that waited, each looks again at a moment of its own.
  else await wait(Math.random() * 300);
}
