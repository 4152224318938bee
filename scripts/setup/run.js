import { spawn } from 'node:child_process';
import { ROOT } from './installed.js';

const ENDINGS = /** @type {const} */ (['SIGINT', 'SIGTERM', 'SIGHUP']);

/** How long to wait, after a program's end, for output that its child processes still write. */
const LAST_WORDS_MS = 2_000;

/**
 * Runs a program to its end and returns its output. Ctrl+C ends this process only after the
 * program, because otherwise the next start could find the program still writing.
 * @param {string} command
 * @param {readonly string[]} args
 * @param {Readonly<Record<string, string>>} [environment]
 * @param {(text: string) => void} [takeStatus] Gets what the program writes to descriptor 3.
 * @returns {Promise<{ isDone: boolean, output: string }>}
 */
export async function run(command, args, environment = {}, takeStatus = () => {}) {
  const child = spawn(command, args, {
    cwd: ROOT,
    stdio: ['ignore', 'pipe', 'pipe', 'pipe'],
    env: { ...process.env, ...environment },
  });
  let output = '';
  /** @param {unknown} text */
  const keep = (text) => {
    output += text;
  };
  child.stdout?.on('data', keep);
  child.stderr?.on('data', keep);
  child.stdio[3]?.on('data', (text) => takeStatus(String(text)));

  /** @type {NodeJS.Signals | null} */
  let ending = null;
  /** @param {NodeJS.Signals} signal */
  const endAfterwards = (signal) => {
    ending = signal;
    // The terminal sends Ctrl+C to both processes.
    if (signal !== 'SIGINT') child.kill(signal);
  };
  for (const signal of ENDINGS) process.on(signal, endAfterwards);
  const isDone = await new Promise((resolve) => {
    child.once('error', (error) => {
      keep(`${error.message}\n`);
      resolve(false);
    });
    child.once('close', (code) => resolve(code === 0));
    child.once('exit', (code) => setTimeout(resolve, LAST_WORDS_MS, code === 0).unref());
  });
  for (const signal of ENDINGS) process.off(signal, endAfterwards);
  if (ending) {
    process.kill(process.pid, ending);
    // Waits for the signal, which ends this process, so that no further step of the setup begins.
    await new Promise((resolve) => setTimeout(resolve, 60_000));
  }
  return { isDone, output };
}
