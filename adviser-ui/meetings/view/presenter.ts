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
  /** Chosen while nothing is open on it yet. */
  readonly pickedDisplayId: string | null;
  /**
   * The display on which the client is to see figures. While they are worked out anew it shows none, and
   * the next ones appear by themselves: there, and nowhere else.
   */
  readonly revealedOn: string | null;
  readonly error: string | null;
}

/** Steers the client's display: it shows the figures on the table, and only when the adviser wants it. */
export function createPresenter(presentation: DesktopApi['presentation']) {
  let state: PresenterState = {
    displays: [],
    status: null,
    pickedDisplayId: null,
    revealedOn: null,
    error: null,
  };
  /** Null while the figures on the table are not complete. */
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
  /** Answers may overtake one another: only that of the last call says how things are. */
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

  /** The desktop forgets what it blanks, so whoever shows figures sends them first. */
  const publish = async (published: ClientPresentationPayload) => {
    const status = await ask(presentation.publish(published));
    if (payload !== published) return;
    // Refused figures would leave the client with those of an earlier card.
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
      // Nobody here has blanked it: the display was lost or has changed, and the adviser looks first.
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
    /** Whoever leaves the meeting calls what it returns, which closes the display. */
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

/** Whether the client sees figures, or does again as soon as there are any. */
export const isRevealed = ({ status, revealedOn }: PresenterState): boolean =>
  revealedOn !== null || (status?.open === true && !status.blank);

/** Empty while there is no display to choose. */
export function chosenDisplayId({ displays, status, pickedDisplayId }: PresenterState): string {
  const primary = displays.find((display) => display.primary);
  const wanted = [pickedDisplayId, status?.displayId, primary?.id, displays[0]?.id];
  return wanted.find((id) => displays.some((display) => display.id === id)) ?? '';
}
