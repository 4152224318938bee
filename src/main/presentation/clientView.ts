import {
  type ClientPresentationPayload,
  type ClientPresentationState,
  FONT_SCALES,
  type FontScale,
} from '#window-bridge/presentationApi.ts';
import { sanitizeClientPresentationPayload } from '#window-bridge/presentationPayload.ts';

/** What the client may see at a moment: a payload, or nothing. */
export interface ClientView {
  readonly blank: boolean;
  readonly fontScale: FontScale;
  /** Keeps a payload, which waits while the view is blank. */
  publish(value: unknown): void;
  /** Whoever blanks the view publishes again before it shows anything. */
  setBlank(value: unknown): void;
  setFontScale(value: unknown): void;
  /** The state as the client's page is told of it next. */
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
    publish(value) {
      const accepted = sanitizeClientPresentationPayload(value);
      if (!accepted) throw new Error('presentation: invalid payload');
      payload = accepted;
    },
    setBlank(value) {
      if (typeof value !== 'boolean') throw new Error('presentation: invalid privacy state');
      if (value) payload = null;
      blank = payload === null;
    },
    setFontScale(value) {
      const chosen = FONT_SCALES.find((scale) => scale === value);
      if (!chosen) throw new Error('presentation: invalid font scale');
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
