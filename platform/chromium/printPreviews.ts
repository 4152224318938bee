import type { Protocol } from 'devtools-protocol';
import type { DevtoolsConnection } from './devtoolsConnection.ts';

/** The browser's previews of what is to be printed. Each lies on top of the page that it shows. */
export class PrintPreviews {
  readonly #connection: DevtoolsConnection;
  #areAllowed = true;

  constructor(connection: DevtoolsConnection) {
    this.#connection = connection;
    // One that a page asked for may come late.
    connection.browser.on('Target.targetInfoChanged', ({ targetInfo }) => {
      if (!this.#areAllowed) this.#close(targetInfo).catch(() => {});
    });
  }

  /** While they are not allowed, those that are open close, and a new one closes as it comes. */
  async allow(areAllowed: boolean): Promise<void> {
    this.#areAllowed = areAllowed;
    if (areAllowed) return;
    const { targetInfos } = await this.#connection.browser.send('Target.getTargets', {});
    await Promise.all(targetInfos.map((target) => this.#close(target)));
  }

  async #close({ url, targetId }: Protocol.Target.TargetInfo): Promise<void> {
    if (url !== 'chrome://print/') return;
    const attached = await this.#connection.browser.send('Target.attachToTarget', {
      targetId,
      flatten: true,
    });
    // The browser closes it only for its own Cancel button.
    const expression = `chrome.send('dialogClose')`;
    await this.#connection.session(attached.sessionId).send('Runtime.evaluate', { expression });
  }
}
