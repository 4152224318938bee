import type { ClientPresentationState, FontScale } from '#window-bridge/presentationApi.ts';
import type { ClientPresentationPayload } from '#window-bridge/presentationPayload.ts';

/** What the client sees at the moment: a payload, or nothing. */
export interface ClientView {
  readonly blank: boolean;
  readonly fontScale: FontScale;
  /** Stores a payload. The client does not see it while the view is blank. */
  publish(payload: ClientPresentationPayload): void;
  /** Blanking the view also discards the payload, so publish again before showing anything. */
  setBlank(blank: boolean): void;
  setFontScale(fontScale: FontScale): void;
  /** The state to send to the client's page next. */
  nextState(): ClientPresentationState;
}

export function createClientView(): ClientView {
  let blank = true;
  let fontScale: FontScale = 100;
  let payload: ClientPresentationPayload | null = null;
  let sequence = 0;
  return {
    get blank() {
      return blank;
    },
    get fontScale() {
      return fontScale;
    },
    publish(published) {
      payload = published;
    },
    setBlank(isWanted) {
      if (isWanted) payload = null;
      blank = payload === null;
    },
    setFontScale(chosen) {
      fontScale = chosen;
    },
    nextState() {
      sequence += 1;
      return blank || !payload
        ? { kind: 'blank', sequence, fontScale }
        : { kind: 'content', sequence, fontScale, payload };
    },
  };
}
