import type { Clipboard } from '../system.ts';
import type { ServicePage } from './servicePage.ts';

/** The time that the browser gets to clear the clipboard before an exit. The value is a choice. */
const CLEAR_TIME_MS = 50;

const CLEAR = `navigator.clipboard.writeText('')`;

/** The system's clipboard, which a page of the browser reads and clears. */
export class BrowserClipboard implements Clipboard {
  readonly #servicePage: ServicePage;

  constructor(servicePage: ServicePage) {
    this.#servicePage = servicePage;
  }

  async readText(): Promise<string> {
    const text = String(await this.#servicePage.run('navigator.clipboard.readText()'));
    // On Windows the browser turns every line end of copied text into \r\n.
    return process.platform === 'win32' ? text.replaceAll('\r\n', '\n') : text;
  }

  async clear(): Promise<void> {
    await this.#servicePage.run(CLEAR);
  }

  clearAtOnce(): void {
    this.#servicePage.runAtOnce(CLEAR);
    // `runAtOnce` does not wait for the browser. Without this pause, the process could end before
    // the browser has cleared the clipboard.
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, CLEAR_TIME_MS);
  }
}
