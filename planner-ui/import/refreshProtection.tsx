import { createContext, type ReactNode, use } from 'react';

/** An account of the open plan whose value an adviser has set by hand. */
export interface RefreshProtectionEntry {
  readonly accountId: string;
  /** Absent: the whole account. */
  readonly field?: 'costBasis';
}

export interface RefreshProtection {
  /** One for each account at most. */
  readonly entries: readonly RefreshProtectionEntry[];
  /** Whether nobody knows yet what the open plan protects. */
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

/** What a new broker's file leaves alone in the open plan. */
export const useRefreshProtection = () => use(RefreshProtectionCtx).entries;

/** Whether that is not known yet: until then, no file may be read. */
export const useRefreshProtectionPending = () => use(RefreshProtectionCtx).pending;
