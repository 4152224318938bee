import { BrowserClipboard } from './chromium/browserClipboard.ts';
import { BrowserDisplays } from './chromium/browserDisplays.ts';
import type { BrowserProcess } from './chromium/browserProcess.ts';
import { BrowserWindows } from './chromium/browserWindows.ts';
import { SchemeServer } from './chromium/schemeServer.ts';
import { ServicePage } from './chromium/servicePage.ts';
import type { DesktopPlatform } from './desktopPlatform.ts';
import { SystemDialogs } from './dialogs/systemDialogs.ts';
import { KeyringKeyStore } from './keyringKeyStore.ts';
import { MachinePower } from './machinePower.ts';
import { MessageHub } from './messageHub.ts';
import { NodeApplication } from './nodeApplication.ts';
import { NoUpdates } from './noUpdates.ts';
import { OutsideBrowser } from './outsideBrowser.ts';
import { systemKeyring } from './systemKeyring.ts';

interface Program {
  readonly name: string;
  readonly version: string;
  /** Whether a folder of user data may hold something that was sealed with the key store. */
  hasSealed(userDataFolder: string): boolean;
}

/** The desktop for a program that runs in Node and shows its windows with an installed Chromium. */
export function createDesktopPlatform(program: Program): DesktopPlatform {
  const messages = new MessageHub();
  const windows = new BrowserWindows(messages);
  const appScheme = new SchemeServer();
  const servicePage = new ServicePage(windows);
  const displays = new BrowserDisplays();
  const power = new MachinePower();
  const startServices = async (starting: Promise<BrowserProcess>) => {
    // On Linux, `power` starts processes of its own. They start while the browser is still
    // starting, so that they take no extra time.
    power.start(windows, servicePage);
    const browser = await starting;
    await Promise.all([
      windows.start(browser, appScheme),
      displays.start(browser.connection.browser, servicePage),
    ]);
    servicePage.start(browser);
  };
  const application = new NodeApplication(program, windows, startServices);
  return {
    application,
    appScheme,
    windows,
    messages,
    dialogs: new SystemDialogs(windows, displays),
    displays,
    power,
    clipboard: new BrowserClipboard(servicePage),
    outsideAddresses: new OutsideBrowser(),
    keyStore: new KeyringKeyStore(systemKeyring(program.name), () =>
      program.hasSealed(application.userDataFolder),
    ),
    updater: new NoUpdates(),
  };
}
