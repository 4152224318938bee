import { spawn } from 'node:child_process';
import { ROOT } from './installed.js';

const ENDINGS = /** @type {const} */ (['SIGINT', 'SIGTERM', 'SIGHUP']);

/** How long to wait for what a program's helpers still write after its end. */
const LAST_WORDS_MS = 2_000;

/**
 * Runs a program to its end, and answers with what it wrote. Ctrl+C ends this process only after
 * the program: the next start must not find somebody still writing.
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
    // Ctrl+C reaches both from the terminal.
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
    // Nothing goes on until the signal arrives.
    await new Promise((resolve) => setTimeout(resolve, 60_000));
  }
  return { isDone, output };
}
