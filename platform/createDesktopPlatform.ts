import { BrowserWindows } from './chromium/browserWindows.ts';
import { SchemeServer } from './chromium/schemeServer.ts';
import type { DesktopPlatform } from './desktopPlatform.ts';
import { MessageHub } from './messageHub.ts';
import { NodeApplication } from './nodeApplication.ts';
import { notYetServed } from './notYetServed.ts';

/** The desktop for a program that runs in Node and shows its windows with an installed Chromium. */
export function createDesktopPlatform(program: { name: string; version: string }): DesktopPlatform {
  const messages = new MessageHub();
  const windows = new BrowserWindows(messages);
  const appScheme = new SchemeServer();
  return {
    application: new NodeApplication(program, windows, appScheme),
    appScheme,
    windows,
    messages,
    dialogs: notYetServed('dialogs'),
    displays: notYetServed('displays'),
    power: notYetServed('power events'),
    clipboard: notYetServed('the clipboard'),
    outsideAddresses: notYetServed('outside addresses'),
    keyStore: notYetServed('the key store'),
    updater: notYetServed('updates'),
  };
}
