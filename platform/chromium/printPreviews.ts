import type { Protocol } from 'devtools-protocol';
import type { DevtoolsConnection } from './devtoolsConnection.ts';

/** The browser's previews of what is to be printed. Each lies on top of the page that it shows. */
export class PrintPreviews {
  readonly #connection: DevtoolsConnection;
  #areAllowed = true;

  constructor(connection: DevtoolsConnection) {
    this.#connection = connection;
    // A preview may open some time after the page asked for it.
    connection.browser.on('Target.targetInfoChanged', ({ targetInfo }) => {
      if (!this.#areAllowed) this.#close(targetInfo).catch(() => {});
    });
  }

  /**
   * Allows or forbids previews. While they are forbidden, open previews are closed, and new ones as
   * soon as they open.
   */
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
    // This is what the preview's own Cancel button does. Closing the preview like another page has
    // no effect.
    const expression = `chrome.send('dialogClose')`;
    await this.#connection.session(attached.sessionId).send('Runtime.evaluate', { expression });
  }
}
