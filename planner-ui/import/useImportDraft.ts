import { useState } from 'react';
import { useNavigate } from 'react-router';
import { useLatestRequest } from '../kit/useLatestRequest.ts';
import { usePlanStore } from '../plans/PlanStoreProvider.tsx';
import { savePlanVia } from '../plans/planStore.ts';
import {
  type DraftAnswer,
  draftFromFile,
  type FileSourceId,
  type ImportDraft,
  type OpenSheet,
} from './importDraft.ts';

export type ImportFlow = ReturnType<typeof useImportDraft>;

/** The state of an import, from its source to the saved plan. */
export function useImportDraft() {
  const store = usePlanStore();
  const navigate = useNavigate();
  const { begin, invalidate } = useLatestRequest();
  const [sheet, setSheet] = useState<OpenSheet | null>(null);
  const [draft, setDraft] = useState<ImportDraft | null>(null);
  /** Whether the user came back from a draft to its source. */
  const [isBack, setBack] = useState(false);
  const [message, tell] = useState<string | null>(null);

  const takeDraft = (answer: DraftAnswer) => {
    tell(answer.ok ? null : answer.message);
    if (answer.ok) setDraft(answer.draft);
  };
  /** Discards the draft, so that the page shows the step before it again. */
  const dropDraft = () => {
    invalidate();
    tell(null);
    setDraft(null);
    setBack(true);
  };

  return {
    isBack,
    sheet,
    setSheet,
    draft,
    takeDraft,
    dropDraft,
    message,
    tell,

    startOver() {
      dropDraft();
      setSheet(null);
      setBack(false);
    },

    async takeFile(sourceId: FileSourceId, file: File) {
      const isWanted = begin();
      tell(null);
      const answer = await draftFromFile(sourceId, file);
      if (!isWanted()) return;
      if (!answer.ok) return tell(answer.message);
      setSheet('sheet' in answer ? answer.sheet : null);
      setDraft('draft' in answer ? answer.draft : null);
    },

    async saveAndOpen({ plan }: ImportDraft) {
      const isWanted = begin();
      const saved = await savePlanVia(store, plan).catch(() => null);
      if (!isWanted()) return;
      if (saved?.ok) navigate(`/plan/${saved.plan.id}`);
      else tell(saved ? `Could not save the draft plan: ${saved.issues.join('; ')}` : NOT_STORED);
    },
  };
}

const NOT_STORED =
  'The draft plan could not be saved. Storage is unavailable in this browser right now, so this draft is still only on this screen.';
