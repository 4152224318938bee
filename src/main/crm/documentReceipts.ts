import type { ConnectorStoreState } from '#window-bridge/integrationsApi.ts';

/** A document that the planner made and saved for a client. */
export interface GeneratedDocumentReceipt {
  /** Stays with the document when it is made anew, as the note on it in the CRM does. */
  readonly id: string;
  readonly clientId: string;
  readonly sourcePlanId: string | null;
  readonly planRecordId: string | null;
  readonly createdAt: string;
  /** From 1, one more each time. */
  readonly revision: number;
  readonly body: {
    readonly kind: string;
    /** The file's name without its folders. */
    readonly basename: string;
    /** Of exactly what was written. */
    readonly sha256: string;
    readonly generatedAtIso: string;
    /** The source's own revision. */
    readonly localRevision: number;
  };
}

/** Reads answer at once, from what is committed; changes are written when they resolve. */
export interface GeneratedDocumentReceiptStore {
  whenLoaded(): Promise<void>;
  receiptStoreState(): ConnectorStoreState;
  put(receipt: GeneratedDocumentReceipt): Promise<void>;
  /** All in one write. */
  putAll(receipts: readonly GeneratedDocumentReceipt[]): Promise<void>;
  list(clientId: string): GeneratedDocumentReceipt[];
  get(receiptId: string): GeneratedDocumentReceipt | null;
  /** Forgets everything. The file is left to the caller. */
  resetForOffboarding(): void;
  whenIdle(): Promise<void>;
}
