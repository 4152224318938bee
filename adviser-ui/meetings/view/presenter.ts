import { errorText } from '#planner-ui/explain/errorText.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import {
  PRESENTATION_FONT_SCALES,
  type PresentationDisplay,
  type PresentationStatus,
} from '#window-bridge/presentationApi.ts';
import type { ClientPresentationPayload } from '#window-bridge/presentationPayload.ts';

export interface PresenterState {
  readonly displays: readonly PresentationDisplay[];
  /** Null until the desktop has answered. */
  readonly status: PresentationStatus | null;
  /**
   * The display that the adviser has chosen for the client's window. Null once that window is open.
   */
  readonly pickedDisplayId: string | null;
  /**
   * The id of the display on which the adviser has revealed the figures. While new figures are
   * calculated, this display is blank, and then shows them at once. Null if no figures are
   * revealed.
   */
  readonly revealedOn: string | null;
  readonly error: string | null;
}

/**
 * Controls the client's display. It shows the figures of the chosen card, but only once the adviser
 * reveals them.
 */
export function createPresenter(presentation: DesktopApi['presentation']) {
  let state: PresenterState = {
    displays: [],
    status: null,
    pickedDisplayId: null,
    revealedOn: null,
    error: null,
  };
  /** Null until all figures of the chosen card are calculated, and after the meeting. */
  let payload: ClientPresentationPayload | null = null;
  let calls = 0;
  const listeners = new Set<() => void>();

  const change = (changes: Partial<PresenterState>) => {
    state = { ...state, ...changes };
    for (const listener of listeners) listener();
  };
  const take = (status: PresentationStatus) => {
    const isStillThere = status.open && status.displayId === state.revealedOn;
    change({
      status,
      pickedDisplayId: status.open ? null : state.pickedDisplayId,
      revealedOn: isStillThere ? state.revealedOn : null,
    });
  };
  /**
   * Waits for a call and takes over the status that it returns. Replies can arrive in another
   * order, so only the latest call counts.
   */
  const ask = async (call: Promise<PresentationStatus>, onLatest = take) => {
    calls += 1;
    const own = calls;
    try {
      const status = await call;
      if (own === calls) onLatest(status);
      return status;
    } catch (error) {
      if (own === calls) change({ error: errorText(error) });
      return null;
    }
  };

  /**
   * Sends figures before the display shows them, because the desktop process forgets them whenever
   * it blanks the display.
   */
  const publish = async (published: ClientPresentationPayload) => {
    const status = await ask(presentation.publish(published));
    if (payload !== published) return;
    // If the figures are refused, the client would otherwise still see those of an earlier card.
    if (!status) await ask(presentation.setBlank(true));
    else if (status.open && status.blank && status.displayId === state.revealedOn) {
      await ask(presentation.setBlank(false));
    }
  };
  const refresh = () => {
    const read = async () => {
      const [displays, status] = await Promise.all([
        presentation.listDisplays(),
        presentation.getStatus(),
      ]);
      change({ displays });
      return status;
    };
    return ask(read(), (status) => {
      // The desktop process has blanked the display, for example because it was lost or has
      // changed. The adviser has to reveal the figures again.
      if (payload && status.blank && state.status?.blank === false) change({ revealedOn: null });
      take(status);
    });
  };
  const open = (displayId: string) => ask(presentation.open(displayId));

  return {
    get state() {
      return state;
    },
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    /**
     * Starts to follow the state of the display. Returns a function that closes the display at the
     * end of the meeting.
     */
    start(): () => void {
      refresh();
      const stopListening = presentation.onStatusChanged(async () => {
        const status = await refresh();
        if (status?.open && payload) publish(payload);
      });
      return () => {
        stopListening();
        payload = null;
        presentation.close().catch(() => {});
      };
    },
    follow(next: ClientPresentationPayload | null) {
      payload = next;
      if (next) publish(next);
      else ask(presentation.setBlank(true));
    },
    selectDisplay(displayId: string) {
      change({ error: null, pickedDisplayId: displayId });
      if (state.status?.open) open(displayId);
    },
    openDisplay() {
      change({ error: null });
      open(chosenDisplayId(state));
    },
    toggleBlank() {
      const isShown = isRevealed(state);
      const displayId = state.status?.displayId ?? null;
      change({ error: null, revealedOn: isShown ? null : displayId });
      if (isShown || !payload) ask(presentation.setBlank(true));
      else publish(payload);
    },
    closeDisplay() {
      change({ error: null, revealedOn: null });
      ask(presentation.close());
    },
    chooseFontScale(value: number) {
      const scale = PRESENTATION_FONT_SCALES.find((one) => one === value);
      if (scale === undefined) return;
      change({ error: null });
      ask(presentation.setFontScale(scale));
    },
  };
}

/** Whether the client sees figures, or will see them as soon as they are calculated. */
export const isRevealed = ({ status, revealedOn }: PresenterState): boolean =>
  revealedOn !== null || (status?.open === true && !status.blank);

/**
 * The display that the adviser has chosen, otherwise the one in use, the primary one or the first.
 * Empty if there are no displays.
 */
export function chosenDisplayId({ displays, status, pickedDisplayId }: PresenterState): string {
  const primary = displays.find((display) => display.primary);
  const wanted = [pickedDisplayId, status?.displayId, primary?.id, displays[0]?.id];
  return wanted.find((id) => displays.some((display) => display.id === id)) ?? '';
}
