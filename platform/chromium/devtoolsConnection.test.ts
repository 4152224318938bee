/*
 * Checks that closing the browser's stream rejects both pending and later commands with the same
 * error.
 */
import { PassThrough } from 'node:stream';
import { expect, test } from 'vitest';
import { DevtoolsConnection } from './devtoolsConnection.ts';

test('refuses what a browser was asked when it ended, and what it is asked after that', async () => {
  const fromBrowser = new PassThrough();
  const { browser, onClosed } = new DevtoolsConnection(new PassThrough(), fromBrowser);
  const early = browser.send('Browser.getVersion');
  const closed = new Promise<void>((done) => onClosed(done));
  // The stream emits its close event only after this call returns, so the first command is still
  // waiting here.
  fromBrowser.destroy();
  await expect(early).rejects.toThrow('The browser has ended');
  await closed;
  await expect(browser.send('Browser.getVersion')).rejects.toThrow('The browser has ended');
});
