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
  /** Chosen, whether or not anything is on it yet. */
  readonly pendingDisplayId: string | null;
  /**
   * The display on which the client is to see figures. While they are worked out anew it shows none, and
   * the next ones appear there by themselves: there, and on no other.
   */
  readonly revealedOn: string | null;
  readonly error: string | null;
}

const AT_FIRST: PresenterState = {
  displays: [],
  status: null,
  pendingDisplayId: null,
  revealedOn: null,
  error: null,
};

export type Presenter = ReturnType<typeof createPresenter>;

/** Keeps the client's display in step with the meeting. `start` returns what ends it. */
export function createPresenter(presentation: DesktopApi['presentation']) {
  let state = AT_FIRST;
  let payload: ClientPresentationPayload | null = null;
  let calls = 0;
  const listeners = new Set<() => void>();

  const change = (changes: Partial<PresenterState>) => {
    state = { ...state, ...changes };
    for (const listener of listeners) listener();
  };
  /** Answers may overtake one another: only that of the last call says how things are. */
  const ask = async (call: Promise<PresentationStatus>): Promise<PresentationStatus | null> => {
    calls += 1;
    const own = calls;
    try {
      const status = await call;
      if (own === calls) take(status);
      return status;
    } catch (error) {
      if (own === calls) change({ error: errorText(error) });
      return null;
    }
  };
  const take = (status: PresentationStatus) => {
    const isThere = status.open && status.displayId === state.revealedOn;
    change({ status, revealedOn: isThere ? state.revealedOn : null });
  };

  /** The desktop forgets what it blanks, so figures are always sent before they are shown. */
  const publish = async (published: ClientPresentationPayload) => {
    const status = await ask(presentation.publish(published));
    if (payload !== published || !status?.open || !status.blank) return;
    if (status.displayId === state.revealedOn) await ask(presentation.setBlank(false));
  };

  const refresh = async () => {
  };

  return {};
}
