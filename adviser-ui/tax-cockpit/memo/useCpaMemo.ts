import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { CpaMemoRecord } from '#archive-parser/records/taxRecords/cpaMemoBody.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { useRecordChanges } from '../../library/useRecordChanges.ts';
import type { CockpitQuestions } from '../useCockpitQuestions.tsx';
import { cpaMemoErrorText } from './memoTexts.ts';
import { storedWords, wordsToStore } from './memoWords.ts';

interface CpaMemoOptions {
  readonly library: LibraryApi;
  readonly questions: Pick<CockpitQuestions, 'confirm'>;
  /** The address to open after the memo is discarded. */
  readonly wayBack: string;
}

/** A memo, with the texts typed for it. The page needs another `key` for another memo. */
export function useCpaMemo(read: CpaMemoRecord, { library, questions, wayBack }: CpaMemoOptions) {
  const [memo, setMemo] = useState(read);
  const [words, setWords] = useState(() => storedWords(read));
  const [notice, setNotice] = useState<string | null>(null);
  /**
   * Whether somebody else has changed the memo. What was typed here stays until the memo is loaded
   * again.
   */
  const [isOutdated, setOutdated] = useState(false);
  const navigate = useNavigate();
  const { isBusy, change } = useRecordChanges({
    tell: setNotice,
    textOf: cpaMemoErrorText,
    reload: async () => setOutdated(true),
  });
  const { id, revision: expectedRevision } = memo;

  /**
   * Shows the words as they are stored, because the library trims them. Words that were typed
   * during the request stay, unless the memo is finalized.
   */
  function show(stored: CpaMemoRecord, news: string | null = null): void {
    setMemo(stored);
    setWords((typed) =>
      typed === words || stored.status === 'finalized' ? storedWords(stored) : typed,
    );
    setOutdated(false);
    setNotice(news);
  }

  function store(onStored: (stored: CpaMemoRecord) => void): void {
    setNotice(null);
    change(() => library.updateCpaMemo(id, { expectedRevision, ...wordsToStore(words) }), onStored);
  }

  async function finalize(): Promise<void> {
    const isAgreed = await questions.confirm({
      title: 'Finalize this CPA discussion memo',
      body: 'A finalized memo is a preserved record. It cannot be edited further, and its sealed figures never recompute under later law or plan changes.',
      confirmLabel: 'Finalize memo',
    });
    if (!isAgreed) return;
    store((stored) => {
      show(stored);
      change(
        () => library.finalizeCpaMemo(id, { expectedRevision: stored.revision }),
        (finalized) => show(finalized, 'Memo finalized — preserved record.'),
      );
    });
  }

  async function discard(): Promise<void> {
    const isAgreed = await questions.confirm({
      title: 'Discard this memo draft',
      body: 'The draft is permanently deleted. This cannot be undone.',
      confirmLabel: 'Discard draft',
      danger: true,
    });
    if (!isAgreed) return;
    setNotice(null);
    await change(
      () => library.discardCpaMemoDraft(id, { expectedRevision }),
      () => navigate(wayBack),
    );
  }

  return {
    memo,
    words,
    setWords,
    notice,
    setNotice,
    isOutdated,
    isBusy,
    save: () => store((stored) => show(stored, 'Memo saved.')),
    finalize,
    discard,
    loadAgain: () => change(() => library.loadCpaMemo(id), show),
  };
}
