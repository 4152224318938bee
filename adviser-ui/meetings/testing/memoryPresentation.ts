import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import type { PresentationDisplay, PresentationStatus } from '#window-bridge/presentationApi.ts';
import type { ClientPresentationPayload } from '#window-bridge/presentationPayload.ts';

/**
 * The client's display in memory. Like the desktop process, it forgets the payload when it is
 * blanked.
 */
export class MemoryPresentation {
  displays: readonly PresentationDisplay[] = [
    { id: '1', label: 'Laptop', width: 1280, height: 800, primary: true },
    { id: '2', label: 'Table', width: 1920, height: 1080, primary: false },
  ];
  status: PresentationStatus = { open: false, blank: true, displayId: null, fontScale: 100 };
  #payload: ClientPresentationPayload | null = null;
  readonly #listeners = new Set<(payload: undefined) => void>();

  /** The payload that the client sees. Null while the display is closed or blank. */
  get shown(): ClientPresentationPayload | null {
    return this.status.open && !this.status.blank ? this.#payload : null;
  }

  /**
   * Simulates a change that the adviser did not ask for, such as a lost display. The display is
   * blank afterwards.
   */
  befall(changes: Partial<PresentationStatus>): void {
    this.#blank(changes);
    this.#tell();
  }

  readonly api: DesktopApi['presentation'] = {
    listDisplays: async () => this.displays,
    getStatus: async () => this.status,
    open: async (displayId) => {
      this.#blank({ open: true, displayId });
      this.#tell();
      return this.status;
    },
    close: async () => {
      this.#blank({ open: false });
      this.#tell();
      return this.status;
    },
    publish: async (payload) => {
      this.#payload = payload;
      return this.status;
    },
    setBlank: async (blank) => {
      if (blank) this.#payload = null;
      this.status = { ...this.status, blank: this.#payload === null };
      return this.status;
    },
    setFontScale: async (fontScale) => {
      this.status = { ...this.status, fontScale };
      return this.status;
    },
    onStatusChanged: (listener) => {
      this.#listeners.add(listener);
      return () => this.#listeners.delete(listener);
    },
  };

  #blank(changes: Partial<PresentationStatus>): void {
    this.#payload = null;
    this.status = { ...this.status, ...changes, blank: true };
  }

  #tell(): void {
    for (const listener of this.#listeners) listener(undefined);
  }
}
