import { createContext, type ReactNode, use } from 'react';

/** An account of the open plan whose value an adviser has set by hand. */
export interface RefreshProtectionEntry {
  readonly accountId: string;
  /**
   * Present if the adviser has set only the cost basis. Even then, the whole account is protected.
   */
  readonly field?: 'costBasis';
}

export interface RefreshProtection {
  /** One for each account at most. */
  readonly entries: readonly RefreshProtectionEntry[];
  /** Whether the protected accounts of the open plan are not known yet. */
  readonly pending: boolean;
}

/** Nothing is protected without a client library. */
export const NO_PROTECTION: RefreshProtection = { entries: [], pending: false };

const RefreshProtectionCtx = createContext(NO_PROTECTION);

interface RefreshProtectionProviderProps {
  readonly protection: RefreshProtection;
  readonly children: ReactNode;
}

export function RefreshProtectionProvider({
  protection,
  children,
}: RefreshProtectionProviderProps) {
  return <RefreshProtectionCtx value={protection}>{children}</RefreshProtectionCtx>;
}

/** The accounts of the open plan that a broker's file changes only if the user allows it. */
export const useRefreshProtection = () => use(RefreshProtectionCtx).entries;

/** Whether the protected accounts are not known yet. While this is true, no file may be read. */
export const useRefreshProtectionPending = () => use(RefreshProtectionCtx).pending;
