import { useEffect, useEffectEvent, useState } from 'react';
import { useNavigate } from 'react-router';
import type { BaselineSummary } from '#archive-parser/records/plans/baselineRules.ts';
import { useLatestRequest } from '#planner-ui/kit/useLatestRequest.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { useRecordChanges } from '../../library/useRecordChanges.ts';
import { baselineErrorText } from './baselineTexts.ts';
import { readWorkspace, type WorkspaceSubject } from './readWorkspace.ts';

/**
 * The purposes for which a baseline is copied. `page` is the page of the new plan that opens
 * afterwards.
 */
const COPIES = {
  proposal: { page: 'scenarios', action: 'start this proposal' },
  restore: { page: 'results', action: 'restore this editable copy' },
} as const;
export type CopyPurpose = keyof typeof COPIES;

/**
 * Reads the baselines of a household and changes them. Another `subject` does not make it read
 * again, so another address needs another `key`.
 */
export function useScenarioWorkspace(library: LibraryApi, subject: WorkspaceSubject) {
  const [read, setRead] = useState<Awaited<ReturnType<typeof readWorkspace>> | null>(null);
  const [notice, tell] = useState<string | null>(null);
  const navigate = useNavigate();
  const { begin } = useLatestRequest();
  const reload = async () => {
    const isWanted = begin();
    const next = await readWorkspace(library, subject);
    if (isWanted()) setRead(next);
  };
  const readFirst = useEffectEvent(reload);
  useEffect(() => {
    readFirst();
  }, []);

  const { isBusy, change } = useRecordChanges({
    tell,
    textOf: (reason) => baselineErrorText(reason, 'lock this baseline'),
  });
  return {
    read,
    notice,
    tell,
    isBusy,

    lock: (planId: string, name: string, onLocked: (baseline: BaselineSummary) => void) =>
      change(
        () => library.lockBaseline(planId, name),
        (locked) => {
          tell(`Locked “${locked.name}” from the latest committed plan.`);
          // Adds the baseline before the list is read again, so that `onLocked` can open it.
          setRead((last) =>
            last?.ok ? { ...last, baselines: [locked, ...last.baselines] } : last,
          );
          onLocked(locked);
          reload();
        },
      ),
    setArchived: ({ id }: BaselineSummary, isArchived: boolean) =>
      change(
        () => (isArchived ? library.archiveBaseline(id) : library.unarchiveBaseline(id)),
        ({ name }) => {
          tell(`${isArchived ? 'Archived' : 'Restored'} “${name}”.`);
          reload();
        },
        {
          textOf: (reason) =>
            baselineErrorText(reason, isArchived ? 'archive this record' : 'restore this record'),
        },
      ),
    copy: ({ id }: BaselineSummary, name: string, purpose: CopyPurpose) => {
      const { page, action } = COPIES[purpose];
      return change(
        () => library.cloneBaseline(id, name),
        (plan) => navigate(`/plan/${plan.id}/${page}`),
        { textOf: (reason) => baselineErrorText(reason, action) },
      );
    },
  };
}
