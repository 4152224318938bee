/*
 * Connects the real desktop bridge to a fake desktop, so that a test can send requests as a page
 * would. The constructor replaces the dialogs and the clipboard with ones that read and write this
 * object's fields, and then registers the handlers. A test sets the fields, calls ask, and looks
 * at the answer and at the dialogs recorded.
 */
import type { DesktopPlatform } from '#platform/desktopPlatform.ts';
import type { Clipboard, Dialogs, OpenFileOptions, SaveFileOptions } from '#platform/system.ts';
import type { AppWindow } from '#platform/windows.ts';
import type { RequestRow } from '#window-bridge/channelTable.ts';
import { createPendingOpenFile } from '../../planFiles/pendingOpenFile.ts';
import { FakeDesktop } from '../../testing/fakeDesktop.ts';
import { registerDesktopBridge } from '../desktopBridge.ts';

/** A page of the program, with a simulated user who chooses the files that a test names. */
export class BridgedPage {
  readonly desktop: FakeDesktop;
  /** The path that the user chooses in the next dialogs. Null closes them. */
  choice: string | null = null;
  /**
   * The options of each file dialog in the order they opened, including those the user closed.
   */
  readonly dialogs: (OpenFileOptions | SaveFileOptions)[] = [];
  clipboardText = '';

  constructor(userDataFolder: string) {
    this.desktop = new FakeDesktop(userDataFolder);
    const platform: DesktopPlatform = {
      ...this.desktop.platform,
      dialogs: this.#dialogs(),
      clipboard: this.#clipboard(),
    };
    registerDesktopBridge(platform, createPendingOpenFile(), null);
  }

  async ask(
    { channel }: RequestRow,
    values: readonly unknown[] = [],
    window: Partial<AppWindow> = {},
  ): Promise<unknown> {
    // The cast lets a test give just the window members its request uses. The address carries the
    // program's own scheme, which the sender check requires.
    const sender = { window: window as AppWindow, frameAddress: 'planner://app/' };
    // A channel without a handler gives undefined. As this method is async, a handler that throws
    // at once still reaches the test as a rejection.
    return this.desktop.handlers.get(channel)?.(sender, ...values);
  }

  #dialogs(): Dialogs {
    return {
      openFile: async (_parent, options) => {
        this.dialogs.push(options);
        // Read when the dialog opens, so a test can change the choice between requests.
        const { choice } = this;
        return choice === null
          ? { canceled: true, filePaths: [] }
          : { canceled: false, filePaths: [choice] };
      },
      saveFile: async (_parent, options) => {
        this.dialogs.push(options);
        const { choice } = this;
        return choice === null ? { canceled: true } : { canceled: false, filePath: choice };
      },
      showMessage: () => Promise.reject(new Error('Nothing here asks a question')),
    };
  }

  #clipboard(): Clipboard {
    const clear = () => {
      this.clipboardText = '';
    };
    return {
      readText: async () => this.clipboardText,
      clear: async () => clear(),
      clearAtOnce: clear,
    };
  }
}
