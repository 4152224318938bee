import type { WindowLockApi } from './inactivityLockApi.ts';

/** How the adviser's window steers what the client sees on a second display. */
export interface PresentationApi {
  listDisplays(): Promise<readonly PresentationDisplay[]>;
  getStatus(): Promise<PresentationStatus>;
  open(displayId: string): Promise<PresentationStatus>;
  close(): Promise<PresentationStatus>;
  publish(payload: ClientPresentationPayload): Promise<PresentationStatus>;
  setBlank(blank: boolean): Promise<PresentationStatus>;
  setFontScale(fontScale: FontScale): Promise<PresentationStatus>;
  /** Something changed that this window did not ask for: read the status again. */
  onStatusChanged(listener: () => void): () => void;
}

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

/** In percent. */
export const FONT_SCALES = [100, 125, 150, 175] as const;
export type FontScale = (typeof FONT_SCALES)[number];

/** The `clientPresentation` object of the window on the client's display. */
export interface ClientPresentationApi {
  /** Asks for the first state, once the page listens. */
  ready(): Promise<void>;
  onState(listener: (state: ClientPresentationState) => void): () => void;
  readonly inactivityLock: WindowLockApi;
}

/** A state is old news unless its sequence is higher than that of the last one taken. */
export type ClientPresentationState =
  | { readonly kind: 'blank'; readonly sequence: number; readonly fontScale: FontScale }
  | {
      readonly kind: 'content';
      readonly sequence: number;
      readonly fontScale: FontScale;
      readonly payload: ClientPresentationPayload;
    };

/** All that a client's display may know: texts as they are shown, and a map without amounts. */
export interface ClientPresentationPayload {
  readonly householdName: string;
  readonly scenarioLabel: string;
  readonly scenarioDescription: string;
  readonly freshness: string;
  readonly householdFacts: readonly PresentationRow[];
  readonly headline: readonly PresentationRow[];
  readonly capacity: readonly PresentationRow[];
  readonly risk: readonly PresentationRow[];
  readonly timeline: readonly PresentationTimelineRow[];
  readonly householdMap?: PresentationHouseholdMap;
}

export interface PresentationRow {
  readonly label: string;
  readonly baseline: string;
  readonly proposal: string;
  readonly change: string;
}

export interface PresentationTimelineRow {
  readonly year: number;
  readonly baselineIncome: string;
  readonly proposalIncome: string;
  readonly incomeChange: string;
  readonly proposalSpending: string;
  readonly proposalTax: string;
}

export interface PresentationHouseholdMap {
  readonly width: number;
  readonly height: number;
  readonly nodes: readonly PresentationMapNode[];
  readonly edges: readonly PresentationMapEdge[];
}

export interface PresentationMapNode {
  readonly label: string;
  readonly kind: PresentationMapNodeKind;
  readonly typeLabel: string;
  readonly completeness: 'complete' | 'partial' | 'unknown';
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  /** The node has an amount, which the client's display never learns. */
  readonly amountHidden: boolean;
  readonly relations: readonly string[];
}

export type PresentationMapNodeKind =
  | 'person'
  | 'formerSpouse'
  | 'account'
  | 'guaranteedIncome'
  | 'property'
  | 'debt'
  | 'income'
  | 'insurance'
  | 'ladder'
  | 'estate';

export interface PresentationMapEdge {
  /** SVG path data. */
  readonly path: string;
  readonly label?: string;
}
