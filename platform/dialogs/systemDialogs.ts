import { existsSync } from 'node:fs';
import { basename, dirname } from 'node:path';
import type { BrowserWindows } from '../chromium/browserWindows.ts';
import type { ChromiumWindow } from '../chromium/chromiumWindow.ts';
import type {
  Dialogs,
  Displays,
  MessageBoxAnswer,
  MessageBoxOptions,
  OpenFileAnswer,
  OpenFileOptions,
  SaveFileAnswer,
  SaveFileOptions,
} from '../system.ts';
import type { AppWindow } from '../windows.ts';
import { askWithDesktop } from './desktopFileDialog.ts';
import { askInWindow, type Conversation } from './dialogWindow.ts';
import { fileConversation } from './filePage.ts';
import { type FileQuestion, personalFolders, withExtension } from './fileQuestion.ts';
import { messageConversation } from './messagePage.ts';

/**
 * Lets the user choose files in the desktop's own dialog, or in a window of the program if the
 * desktop has no dialog for the question. Messages always appear in a window of the program,
 * because not every desktop's own tool supports all buttons, a default one, and one for Escape.
 */
export class SystemDialogs implements Dialogs {
  readonly #windows: BrowserWindows;
  readonly #displays: Displays;
  /**
   * Closes the desktop's open dialog before a new one appears, because the open one may be hidden
   * behind the program's window.
   */
  #shown = new AbortController();
  #lastFolder: string | null = null;

  constructor(windows: BrowserWindows, displays: Displays) {
    this.#windows = windows;
    this.#displays = displays;
  }

  async openFile(parent: AppWindow | null, options: OpenFileOptions): Promise<OpenFileAnswer> {
    const { choose, filters = [] } = options;
    const title = options.title ?? (choose === 'folder' ? 'Choose a folder' : 'Open a file');
    const folder = this.#lastFolder ?? personalFolders()[0];
    const { path } = await this.#choose(parent, { choose, title, filters, folder, name: '' });
    if (path === null) return { canceled: true, filePaths: [] };
    this.#lastFolder = choose === 'folder' ? path : dirname(path);
    return { canceled: false, filePaths: [path] };
  }

  async saveFile(parent: AppWindow | null, options: SaveFileOptions): Promise<SaveFileAnswer> {
    const { defaultName, filters, mustBeNew = false } = options;
    const asked = { choose: 'new file', title: 'Save as', filters, mustBeNew } as const;
    let place = { folder: this.#lastFolder ?? personalFolders()[0], name: defaultName };
    // Once the parent window has closed, nothing more is asked, even if the last answer leads to
    // another question.
    while (!parent?.isDestroyed) {
      const { path, isChecked } = await this.#choose(parent, { ...asked, ...place });
      if (path === null) return { canceled: true };
      const filePath = withExtension(path, filters);
      place = { folder: dirname(filePath), name: basename(filePath) };
      this.#lastFolder = place.folder;
      const wasAllowed = isChecked && filePath === path && !mustBeNew;
      if (wasAllowed || !existsSync(filePath)) return { canceled: false, filePath };
      if (mustBeNew) await this.#sayTaken(parent, place.name);
      else if (await this.#mayReplace(parent, place.name)) return { canceled: false, filePath };
    }
    return { canceled: true };
  }

  async showMessage(
    parent: AppWindow | null,
    options: MessageBoxOptions,
  ): Promise<MessageBoxAnswer> {
    const response = await this.#ask(parent, messageConversation(options), options.signal);
    return { response: response ?? options.cancelButton };
  }

  /**
   * `isChecked` is true if the desktop's own dialog was used. That dialog has already asked before
   * replacing a file, except where `mustBeNew` is set.
   */
  async #choose(
    parent: AppWindow | null,
    question: FileQuestion,
  ): Promise<{ path: string | null; isChecked: boolean }> {
    this.#shown.abort();
    const dialog = new AbortController();
    this.#shown = dialog;
    const forget = parent?.onClosed(() => dialog.abort());
    const path = await askWithDesktop(question, dialog.signal);
    forget?.();
    if (path !== undefined) return { path, isChecked: true };
    return { path: await this.#ask(parent, fileConversation(question)), isChecked: false };
  }

  async #mayReplace(parent: AppWindow | null, name: string): Promise<boolean> {
    const { response } = await this.showMessage(parent, {
      kind: 'warning',
      title: 'Replace?',
      message: `Replace “${name}”?`,
      detail: 'A file of this name is there already. What it holds will be lost.',
      buttons: ['Replace', 'Choose another name'],
      defaultButton: 1,
      cancelButton: 1,
    });
    return response === 0;
  }

  async #sayTaken(parent: AppWindow | null, name: string): Promise<void> {
    await this.showMessage(parent, {
      kind: 'warning',
      title: 'Name taken',
      message: `“${name}” is there already`,
      detail: 'It stays as it is. Save under a name that is not in use.',
      buttons: ['Choose another name'],
      defaultButton: 0,
      cancelButton: 0,
    });
  }

  #ask<T>(
    parent: AppWindow | null,
    conversation: Conversation<T>,
    signal?: AbortSignal,
  ): Promise<T | null> {
    const isInSight = parent?.isVisible && !parent.isMinimized;
    const around = isInSight ? parent.bounds : this.#displays.primary.bounds;
    return askInWindow(
      this.#windows,
      parent as ChromiumWindow | null,
      around,
      conversation,
      signal,
    );
  }
}
