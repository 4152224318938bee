import type { Application } from './application.ts';
import type { AppScheme } from './appScheme.ts';
import type { KeyStore } from './keyStore.ts';
import type { Messages } from './messages.ts';
import type { Clipboard, Dialogs, Displays, OutsideAddresses, Power } from './system.ts';
import type { Updater } from './updater.ts';
import type { Windows } from './windows.ts';

/** The interfaces through which the program uses the desktop. */
export interface DesktopPlatform {
  readonly application: Application;
  readonly appScheme: AppScheme;
  readonly windows: Windows;
  readonly messages: Messages;
  readonly dialogs: Dialogs;
  readonly displays: Displays;
  readonly power: Power;
  readonly clipboard: Clipboard;
  readonly outsideAddresses: OutsideAddresses;
  readonly keyStore: KeyStore;
  readonly updater: Updater;
}
