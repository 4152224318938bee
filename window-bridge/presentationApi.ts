import { z } from 'zod';
import { type ApiOf, event, request } from './channelTable.ts';
import { type WindowLockApi, windowLockChannels } from './inactivityLockApi.ts';
import { type ClientPresentationPayload, publishedPayload } from './presentationPayload.ts';

/** In percent. */
export const PRESENTATION_FONT_SCALES = [100, 125, 150, 175] as const;
export type FontScale = (typeof PRESENTATION_FONT_SCALES)[number];

/** How the adviser's window steers what the client sees. */
export const presentationChannels = {
  listDisplays: request('presentation:control:list-displays').answers<
    readonly PresentationDisplay[]
  >(),
  getStatus: request('presentation:control:get-status').answers<PresentationStatus>(),
  open: request(
    'presentation:control:open',
    z.string('presentation: invalid display'),
  ).answers<PresentationStatus>(),
  close: request('presentation:control:close').answers<PresentationStatus>(),
  publish: request('presentation:control:publish', publishedPayload).answers<PresentationStatus>(),
  setBlank: request(
    'presentation:control:set-blank',
    z.boolean('presentation: invalid privacy state'),
  ).answers<PresentationStatus>(),
  setFontScale: request(
    'presentation:control:set-font-scale',
    z.literal(PRESENTATION_FONT_SCALES, 'presentation: invalid font scale'),
  ).answers<PresentationStatus>(),
  /**
   * Called when the displays or the client's window have changed. The page should then read the
   * status again.
   */
  onStatusChanged: event('presentation:control:status-changed'),
};

export interface PresentationDisplay {
  readonly id: string;
  readonly label: string;
  readonly width: number;
  readonly height: number;
  readonly primary: boolean;
}

export interface PresentationStatus {
  readonly open: boolean;
  readonly blank: boolean;
  readonly displayId: string | null;
  readonly fontScale: FontScale;
}

/** The table of the `clientPresentation` object, which the window on the client's display has. */
export const CLIENT_PRESENTATION_CHANNELS = {
  /** Reports that the page listens for `onState`, which then delivers the first state. */
  ready: request('presentation:client:ready').answers<void>(),
  onState: event<ClientPresentationState>('presentation:client:state'),
  inactivityLock: windowLockChannels,
};

export interface ClientPresentationApi extends ApiOf<typeof CLIENT_PRESENTATION_CHANNELS> {
  readonly inactivityLock: WindowLockApi;
}

/**
 * What the client's display shows. A page must ignore a state whose `sequence` is not higher than
 * that of the last one it applied.
 */
export type ClientPresentationState =
  | { readonly kind: 'blank'; readonly sequence: number; readonly fontScale: FontScale }
  | {
      readonly kind: 'content';
      readonly sequence: number;
      readonly fontScale: FontScale;
      readonly payload: ClientPresentationPayload;
    };
