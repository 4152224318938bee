import type { Protocol } from 'devtools-protocol';
import { type AppScheme, plainAnswer, type SchemeAnswer } from '../appScheme.ts';
import type { DevtoolsSession } from './devtoolsConnection.ts';
import { fromBrowserAddress } from './schemeAddress.ts';

/** The address of the empty page that `ServicePage` opens. */
export const SERVICE_PAGE = 'https://services.platform.invalid/';

/** A request that the browser holds until it is answered. */
export type HeldRequest = Protocol.Fetch.RequestPausedEvent;

/** Answers the requests of pages and workers, because the browser reaches no network. */
export class SchemeServer implements AppScheme {
  #scheme: string | null = null;
  #answer: (address: URL) => Promise<SchemeAnswer> = async () => plainAnswer(404, 'Not found');

  register(scheme: string): void {
    this.#scheme = scheme;
  }

  handle(answer: (address: URL) => Promise<SchemeAnswer>): void {
    this.#answer = answer;
  }

  /**
   * From now on, answers the requests of pages and workers. `answerFirst` may answer a request
   * instead, or refuse it by throwing. Null leaves the request to this server.
   */
  async serve(
    browser: DevtoolsSession,
    answerFirst: (request: HeldRequest) => Promise<SchemeAnswer | null>,
  ): Promise<void> {
    browser.on('Fetch.requestPaused', async (request) => {
      const { requestId } = request;
      const answer = await this.#answerTo(request, answerFirst).catch(() => null);
      const answered = answer
        ? browser.send('Fetch.fulfillRequest', { requestId, ...httpAnswer(answer) })
        : browser.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      // The page that asked may have gone meanwhile.
      await answered.catch(() => {});
    });
    await browser.send('Fetch.enable', { patterns: [{ urlPattern: '*' }] });
  }

  async #answerTo(
    request: HeldRequest,
    answerFirst: (request: HeldRequest) => Promise<SchemeAnswer | null>,
  ): Promise<SchemeAnswer | null> {
    const first = await answerFirst(request);
    if (first) return first;
    if (request.request.url === SERVICE_PAGE) return EMPTY_PAGE;
    const address = new URL(fromBrowserAddress(request.request.url));
    return address.protocol === `${this.#scheme}:` ? this.#answer(address) : null;
  }
}

const EMPTY_PAGE: SchemeAnswer = {
  status: 200,
  headers: { 'Content-Type': 'text/html; charset=utf-8' },
  body: '<!doctype html>',
};

function httpAnswer({ status, headers, body }: SchemeAnswer) {
  return {
    responseCode: status,
    responseHeaders: Object.entries(headers).map(([name, value]) => ({ name, value })),
    body: Buffer.from(body).toString('base64'),
  };
}
