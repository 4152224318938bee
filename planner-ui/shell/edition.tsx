import { createContext, type ReactNode, use } from 'react';

/**
 * The texts that differ between a computer with a client library, one without, and a plain browser.
 */
export interface PlannerEdition {
  /** The name of the page that lists the user's plans. */
  readonly homeLabel?: string;
  /** Says where a stored plan is. */
  readonly storageTooltip?: string;
  /** A notice above the user's plans. */
  readonly homeNotice?: ReactNode;
  readonly disclaimerDataSection?: ReactNode;
  readonly disclaimerLicenseSection?: ReactNode;
}

export const DEFAULT_HOME_LABEL = 'My plans';
const DEFAULT_STORAGE_TOOLTIP = 'Your plan is kept on this device, and nowhere else.';

const EditionContext = createContext<PlannerEdition>({});

interface PlannerEditionProviderProps {
  readonly edition: PlannerEdition;
  readonly children: ReactNode;
}

export function PlannerEditionProvider({ edition, children }: PlannerEditionProviderProps) {
  return <EditionContext value={edition}>{children}</EditionContext>;
}

export function usePlannerEdition(): Required<PlannerEdition> {
  const edition = use(EditionContext);
  return {
    homeLabel: edition.homeLabel?.trim() || DEFAULT_HOME_LABEL,
    storageTooltip: edition.storageTooltip?.trim() || DEFAULT_STORAGE_TOOLTIP,
    homeNotice: edition.homeNotice ?? null,
    disclaimerDataSection: edition.disclaimerDataSection ?? null,
    disclaimerLicenseSection: edition.disclaimerLicenseSection ?? null,
  };
}
