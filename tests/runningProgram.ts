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
  /** What is typed in place of `npm start`. */
  readonly command?: readonly [program: string, ...parameters: string[]];
}

/**
 * Takes away what a program kept. Its browser may still be ending: where files vanish under it, a
 * removal stops half-way without a word.
 */
export async function removeHome(home: string): Promise<void> {
  while (existsSync(home)) {
    rmSync(home, { recursive: true, force: true, maxRetries: 20, retryDelay: 200 });
    await wait(50);
  }
}

/**
 * One `npm start` as a person types it, with a display and a user of its own. In their folder
 * `tools` a test may put what the desktop has for showing dialogs.
 */
export class RunningProgram {
  readonly process: ChildProcess;
  /** The exit code, once the program has ended. */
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
        // What a killed program leaves there goes with the rest.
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

  /** Ends the whole start at once, as a crash or a power cut would. */
  async kill(): Promise<void> {
    const { pid, exitCode, signalCode } = this.process;
    if (pid && exitCode === null && signalCode === null) process.kill(-pid, 'SIGKILL');
    await this.ended;
    rmSync(this.#socketPath, { force: true });
  }

  /** What a script returns in the page of the program's window, or of another one at this path. */
  async evaluate(expression: string, path = ''): Promise<unknown> {
    const evaluation = { expression, awaitPromise: true, returnByValue: true };
    const { result } = (await this.#toPage('Runtime.evaluate', evaluation, path)) as {
      result: { value: unknown };
    };
    return result.value;
  }

  /** Presses a key in the page at this path as a person would. */
  async pressKey(text: string, path = ''): Promise<void> {
    await this.#toPage('Input.dispatchKeyEvent', { type: 'keyDown', text, key: text }, path);
    await this.#toPage('Input.dispatchKeyEvent', { type: 'keyUp', key: text }, path);
  }

  /** Lets the program find that the machine has slept. */
  async sleepMachine(minutes: number): Promise<void> {
    await this.#send(SLEEP_COMMAND, { minutes });
  }

  /** Ends the page of the program's window as a fault in it would. */
  async crashPage(): Promise<void> {
    await this.#toPage('Page.crash', {}).catch(() => {});
  }

  /** Saves under this path, in the program's own file dialog. */
  async saveAs(path: string): Promise<void> {
    // Nobody can answer a dialog before it is shown, and until then its page may load once more.
    const answer = `(() => {
      const field = document.querySelector('input[name=name]:not([type=hidden])');
      if (!field || performance.getEntriesByType('paint').length === 0) return false;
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
    await this.#send('Target.detachFromTarget', { sessionId });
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
