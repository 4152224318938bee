import type { Protocol } from 'devtools-protocol';
import { createAnnouncer } from '../announcer.ts';
import { PlatformUnavailable } from '../application.ts';
import type { Display, Displays } from '../system.ts';
import type { DevtoolsSession } from './devtoolsConnection.ts';
import type { ServicePage } from './servicePage.ts';

export class BrowserDisplays implements Displays {
  #all: readonly Display[] = [];
  #primary: Display | null = null;

  readonly onAdded = createAnnouncer<Display>();
  readonly onRemoved = createAnnouncer<Display>();
  readonly onMetricsChanged = createAnnouncer<Display>();

  get all(): readonly Display[] {
    return this.#all;
  }

  get primary(): Display {
    if (!this.#primary) throw new Error('A display was asked for before the platform was ready');
    return this.#primary;
  }

  async start(browser: DevtoolsSession, { onNews }: Pick<ServicePage, 'onNews'>): Promise<void> {
    const read = async () => this.#take(await browser.send('Emulation.getScreenInfos'));
    await read().catch(() => {
      throw new PlatformUnavailable(
        'The installed browser is too old to show the window with: update it and start again.',
      );
    });
    onNews(({ kind }) => {
      if (kind === 'displays') read().catch(() => {});
    });
  }

  /**
   * Stores the new displays first and then announces what has changed, so that listeners read the
   * new state.
   */
  #take({ screenInfos }: Protocol.Emulation.GetScreenInfosResponse): void {
    const before = new Map(this.#all.map((display) => [display.id, display]));
    this.#all = screenInfos.map(toDisplay);
    this.#primary = this.#all[screenInfos.findIndex(({ isPrimary }) => isPrimary)] ?? null;

    const added: Display[] = [];
    const changed: Display[] = [];
    for (const display of this.#all) {
      const earlier = before.get(display.id);
      before.delete(display.id);
      if (!earlier) added.push(display);
      else if (JSON.stringify(earlier) !== JSON.stringify(display)) changed.push(display);
    }
    for (const display of before.values()) this.onRemoved.announce(display);
    for (const display of added) this.onAdded.announce(display);
    for (const display of changed) this.onMetricsChanged.announce(display);
  }
}

function toDisplay(screen: Protocol.Emulation.ScreenInfo, index: number): Display {
  const { id, label, left, top, width, height } = screen;
  const bounds = { x: left, y: top, width, height };
  return { id, name: label || `Display ${index + 1}`, bounds };
}
