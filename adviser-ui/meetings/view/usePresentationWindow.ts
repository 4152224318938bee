import { useEffect, useState, useSyncExternalStore } from 'react';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import type { ClientPresentationPayload } from '#window-bridge/presentationPayload.ts';
import { chosenDisplayId, createPresenter, isRevealed } from './presenter.ts';

export type PresentationWindow = ReturnType<typeof usePresentationWindow>;

/**
 * Controls the client's display while a meeting is open. A `payload` of null blanks the display.
 */
export function usePresentationWindow(
  presentation: DesktopApi['presentation'],
  payload: ClientPresentationPayload | null,
) {
  const [presenter] = useState(() => createPresenter(presentation));
  useEffect(() => presenter.start(), [presenter]);
  useEffect(() => presenter.follow(payload), [presenter, payload]);
  const state = useSyncExternalStore(presenter.subscribe, () => presenter.state);
  const { displays, status, error } = state;
  const { selectDisplay, openDisplay, toggleBlank, closeDisplay, chooseFontScale } = presenter;
  return {
    displays,
    status,
    chosenDisplayId: chosenDisplayId(state),
    error,
    hasPayload: payload !== null,
    isRevealed: isRevealed(state),
    selectDisplay,
    openDisplay,
    toggleBlank,
    closeDisplay,
    chooseFontScale,
  };
}
