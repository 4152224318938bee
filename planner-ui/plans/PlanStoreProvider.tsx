import { createContext, type ReactNode, use } from 'react';
import { devicePlanStore } from './devicePlanStore.ts';
import type { PlanStore } from './planStore.ts';

const PlanStoreContext = createContext<PlanStore>(devicePlanStore);
const WorkspaceReadOnlyContext = createContext(false);
const ImportAvailabilityContext = createContext<ImportAvailability>({
  enabled: true,
  resolved: true,
});

interface ImportAvailability {
  readonly enabled: boolean;
  /** Whether `enabled` is known already. */
  readonly resolved: boolean;
}

interface PlanStoreProviderProps {
  /** If another object is passed, an open plan is read again from that store. */
  readonly store: PlanStore;
  /** Whether open plans are read-only. By default as in the provider around this one. */
  readonly readOnly?: boolean;
  readonly children: ReactNode;
}

export function PlanStoreProvider({ store, readOnly, children }: PlanStoreProviderProps) {
  const isReadOnlyAround = use(WorkspaceReadOnlyContext);
  return (
    <PlanStoreContext value={store}>
      <WorkspaceReadOnlyContext value={readOnly ?? isReadOnlyAround}>
        {children}
      </WorkspaceReadOnlyContext>
    </PlanStoreContext>
  );
}

export const usePlanStore = (): PlanStore => use(PlanStoreContext);
export const useWorkspaceReadOnly = (): boolean => use(WorkspaceReadOnlyContext);
export const useImportAvailability = (): ImportAvailability => use(ImportAvailabilityContext);

export const IMPORT_UNAVAILABLE_MESSAGE =
  'File import is temporarily unavailable. You can keep using existing plans and export backups.';
export const IMPORT_PENDING_MESSAGE = 'Checking whether file import is available…';
