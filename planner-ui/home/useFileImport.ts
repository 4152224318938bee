import { useState } from 'react';
import { usePlanStore } from '../plans/PlanStoreProvider.tsx';
import type { FileImport } from './ImportReport.tsx';
import type { OpenedPlanFile } from './openedPlanFile.ts';

/** Imports plan files, and keeps the outcome of the last one until `dismissImport` is called. */
export function useFileImport() {
  const store = usePlanStore();
  const [lastImport, setLastImport] = useState<FileImport | null>(null);

  const importFile = async (name: string | null, file: OpenedPlanFile): Promise<FileImport> => {
    const { importPlans } = await import('./importPlans.ts');
    const done = { name, found: file.ok ? await importPlans(file, store) : file };
    setLastImport(done);
    return done;
  };
  return { lastImport, importFile, dismissImport: () => setLastImport(null) };
}
