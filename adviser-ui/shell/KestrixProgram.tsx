import { type ReactNode, Suspense, use, useState } from 'react';
import { PlanStoreProvider } from '#planner-ui/plans/PlanStoreProvider.tsx';
import { RouteFallback } from '#planner-ui/routes/RouteFallback.tsx';
import { PlannerEditionProvider } from '#planner-ui/shell/edition.tsx';
import { KestrixShell, type KestrixShellProps } from '#planner-ui/shell/KestrixShell.tsx';
import { KESTRIX_EDITION, KEYLESS_EDITION } from '#planner-ui/shell/kestrixEdition.tsx';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { hasClientLibrary } from '../library/clientLibrary.ts';
import { useLibraryPlans } from './useLibraryPlans.ts';

/** The program's pages, over the client library where this computer can have one. */
export function KestrixProgram(props: KestrixShellProps) {
  const { desktop } = props;
  const [hasLibrary] = useState(hasClientLibrary);
  const shell = <KestrixShell {...props} restoreBackup={restoreOpenedBackup} />;
  // A plain browser keeps the plans itself.
  if (!desktop) return shell;
  return (
    <Suspense fallback={<RouteFallback />}>
      <WithPlans desktop={desktop} hasLibrary={hasLibrary}>
        {shell}
      </WithPlans>
    </Suspense>
  );
}

interface WithPlansProps {
  readonly desktop: DesktopApi;
  readonly hasLibrary: Promise<boolean>;
  readonly children: ReactNode;
}

function WithPlans({ desktop, hasLibrary, children }: WithPlansProps) {
  return use(hasLibrary) ? (
    <PlannerEditionProvider edition={KESTRIX_EDITION}>
      <WithLibraryPlans desktop={desktop}>{children}</WithLibraryPlans>
    </PlannerEditionProvider>
  ) : (
    <PlannerEditionProvider edition={KEYLESS_EDITION}>{children}</PlannerEditionProvider>
  );
}

function WithLibraryPlans({ desktop, children }: Omit<WithPlansProps, 'hasLibrary'>) {
  return <PlanStoreProvider store={useLibraryPlans(desktop)}>{children}</PlanStoreProvider>;
}

const restoreOpenedBackup: NonNullable<KestrixShellProps['restoreBackup']> = async (file) =>
  (await import('../backups/openedBackup.ts')).restoreOpenedBackup(file);
