import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, rmSync } from 'node:fs';
import { connect } from 'node:net';
import { delimiter, join } from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as wait } from 'node:timers/promises';
import { pathToFileURL } from 'node:url';
import { toBrowserAddress } from '#platform/chromium/schemeAddress.ts';
import { SLEEP_COMMAND } from './sleepCommand.ts';

const ROOT = join(import.meta.dirname, '..');

export interface ProgramSurroundings {
  readonly home: string;
  readonly display: string | undefined;
  readonly environment?: Readonly<Record<string, string>>;
  /** The command that starts the program, `npm start --` by default. */
  readonly command?: readonly [program: string, ...parameters: string[]];
}

/**
 * Deletes the home folder of a program that has ended. Its browser may still be deleting files
 * there, and `rmSync` then stops halfway without an error, so this repeats until the folder is
 * gone.
 */
export async function removeHome(home: string): Promise<void> {
  while (existsSync(home)) {
    rmSync(home, { recursive: true, force: true, maxRetries: 20, retryDelay: 200 });
    await wait(50);
  }
}

/**
 * The whole program, on a given display and with `home` as the folder for its settings and
 * temporary files. Tests can put programs into the subfolder `tools` of `home`, such as one that
 * replaces the desktop's file dialog.
 */
export class RunningProgram {
  readonly process: ChildProcess;
  /** The exit code, once the program has ended. Null if a signal ended it. */
  readonly ended: Promise<number | null>;
  readonly #socketPath: string;
  #errorOutput = '';

  constructor(
    startArguments: readonly string[],
    { home, display, environment, command = ['npm', 'start', '--'] }: ProgramSurroundings,
  ) {
    this.#socketPath = join(home, 'driver');
    const preloads = ['programDriver.ts', 'fileKeyring.ts'].map(
      (name) => `--import=${pathToFileURL(join(import.meta.dirname, name)).href}`,
    );
    const [typed, ...parameters] = command;
    this.process = spawn(typed, [...parameters, ...startArguments], {
      cwd: ROOT,
      stdio: ['ignore', 'ignore', 'pipe'],
      detached: true,
      env: {
        ...process.env,
        PATH: [join(ROOT, 'node_modules/.bin'), join(home, 'tools'), process.env['PATH']].join(
          delimiter,
        ),
        XDG_CONFIG_HOME: home,
        // A killed program leaves temporary files, which are deleted with its home.
        TMPDIR: home,
        XDG_CURRENT_DESKTOP: 'GNOME',
        DISPLAY: display,
        NODE_OPTIONS: preloads.join(' '),
        TEST_DRIVER_SOCKET: this.#socketPath,
        ...environment,
      },
    });
    this.process.stderr?.on('data', (text) => {
      this.#errorOutput += text;
    });
    this.ended = once(this.process, 'exit').then(([code]) => code);
  }

  get errorOutput(): string {
    return this.#errorOutput;
  }

  /**
   * Kills the program at once, as a crash would. Its browser has a process group of its own, and
   * ends by itself a moment later.
   */
  async kill(): Promise<void> {
    const { pid, exitCode, signalCode } = this.process;
    if (pid && exitCode === null && signalCode === null) process.kill(-pid, 'SIGKILL');
    await this.ended;
    rmSync(this.#socketPath, { force: true });
  }

  /**
   * Runs a script in the page at `path` and returns its result. Without `path`, that is the start
   * page.
   */
  async evaluate(expression: string, path = ''): Promise<unknown> {
    const evaluation = { expression, awaitPromise: true, returnByValue: true };
    const { result } = (await this.#toPage('Runtime.evaluate', evaluation, path)) as {
      result: { value: unknown };
    };
    return result.value;
  }

  /** Presses a key in the page at `path`, as a person would. */
  async pressKey(text: string, path = ''): Promise<void> {
    await this.#toPage('Input.dispatchKeyEvent', { type: 'keyDown', text, key: text }, path);
    await this.#toPage('Input.dispatchKeyEvent', { type: 'keyUp', key: text }, path);
  }

  /** Makes the program believe that the machine has slept for so many minutes. */
  async sleepMachine(minutes: number): Promise<void> {
    await this.#send(SLEEP_COMMAND, { minutes });
  }

  /** Makes the planner's start page crash. */
  async crashPage(): Promise<void> {
    await this.#toPage('Page.crash', {}).catch(() => {});
  }

  /** Enters `path` in the program's own file dialog and confirms it. */
  async saveAs(path: string): Promise<void> {
    const answer = `(() => {
      const field = document.querySelector('input[name=name]:not([type=hidden])');
      if (!field) return false;
      field.value = ${JSON.stringify(path)};
      field.form.requestSubmit();
      return true;
    })()`;
    while (!(await this.evaluate(answer, 'dialog://window/').catch(() => false))) await wait(50);
  }

  async #toPage(method: string, params: object, path = ''): Promise<unknown> {
    const { targetInfos } = (await this.#send('Target.getTargets', {})) as {
      targetInfos: { url: string; targetId: string }[];
    };
    const address = toBrowserAddress(path.includes('://') ? path : `planner://app/${path}`);
    const page = targetInfos.find(({ url }) => url === address);
    if (!page) throw new Error(`The program shows no window with ${address}`);
    const { sessionId } = (await this.#send('Target.attachToTarget', {
      targetId: page.targetId,
      flatten: true,
    })) as { sessionId: string };
    const answer = await this.#send(method, params, sessionId);
    // The page may have closed because of the command.
    await this.#send('Target.detachFromTarget', { sessionId }).catch(() => {});
    return answer;
  }

  async #send(method: string, params: object, sessionId?: string): Promise<unknown> {
    while (!existsSync(this.#socketPath)) {
      if (this.process.exitCode !== null) throw new Error(`The program ended: ${this.errorOutput}`);
      await wait(50);
    }
    const socket = connect(this.#socketPath);
    socket.end(`${JSON.stringify({ id: 1, method, params, sessionId })}\n`);
    const [line] = await once(createInterface({ input: socket }), 'line');
    const { result, error } = JSON.parse(line as string);
    if (error) throw new Error(error);
    return result;
  }
}
