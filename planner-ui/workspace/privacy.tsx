import { createContext, type ReactNode, use, useMemo, useState } from 'react';

interface Privacy {
  /** Whether amounts are hidden, for times when others can see the screen. */
  readonly hideAmounts: boolean;
  readonly setHideAmounts: (hideAmounts: boolean) => void;
}

const PrivacyContext = createContext<Privacy>({ hideAmounts: false, setHideAmounts: () => {} });

export function PrivacyProvider({ children }: { readonly children: ReactNode }) {
  const [hideAmounts, setHideAmounts] = useState(false);
  const privacy = useMemo(() => ({ hideAmounts, setHideAmounts }), [hideAmounts]);
  return <PrivacyContext value={privacy}>{children}</PrivacyContext>;
}

export const usePrivacy = (): Privacy => use(PrivacyContext);
