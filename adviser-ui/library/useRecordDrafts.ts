import { useEffect, useEffectEvent, useState } from 'react';
import { type Answer, type RefusalReason, refuse } from '#archive-parser/records/answers.ts';
import { useRecordChanges } from './useRecordChanges.ts';

/** A record as the user is editing it. */
export interface RecordDraft<Stored> {
  readonly localId: string;
  /** The stored record that the draft was made from. Null for a new draft. */
  readonly persisted: Stored | null;
}

interface RecordDraftsOptions<Stored, Draft> {
  readonly list: () => Promise<Answer<readonly Stored[]>>;
  readonly draftOf: (stored: Stored, localId?: string) => Draft;
  readonly send: (draft: Draft) => Promise<Answer<Stored>>;
  readonly sendRemoval: (stored: Stored) => Promise<Answer<null>>;
  readonly tell: (notice: string | null) => void;
  readonly texts: {
    readonly saved: string;
    readonly saveRefusal: (reason: RefusalReason) => string;
    readonly removed: string;
    readonly removalRefusal: (reason: RefusalReason) => string;
  };
}

/** Edits a list of the firm's records, such as stencils. Each record is saved by itself. */
export function useRecordDrafts<
  Stored extends { readonly id: string },
  Draft extends RecordDraft<Stored>,
>({ list, draftOf, send, sendRemoval, tell, texts }: RecordDraftsOptions<Stored, Draft>) {
  const [drafts, setDrafts] = useState<readonly Draft[]>([]);
  const [isRead, setRead] = useState(false);
  const [isUnreadable, setUnreadable] = useState(false);
  /**
   * The id of what is being saved: the `localId` of a draft, or the id of something that becomes a
   * draft, such as a built-in stencil.
   */
  const [savingId, setSavingId] = useState<string | null>(null);
  const { isBusy, change } = useRecordChanges({ tell, textOf: texts.saveRefusal });

  const read = useEffectEvent(async () => {
    const listed = await list().catch(() => refuse('storage_error'));
    if (listed.ok) setDrafts(listed.value.map((stored) => draftOf(stored)));
    else setUnreadable(true);
    setRead(true);
  });
  useEffect(() => {
    read();
  }, []);

  function replace({ localId }: Draft, next: Draft | null): void {
    setDrafts((all) =>
      all.flatMap((one) => (one.localId === localId ? (next ? [next] : []) : [one])),
    );
  }

  /**
   * Replaces a draft by the stored record, because somebody else has changed it. Removes the draft
   * if the record is gone.
   */
  async function readAgain(draft: Draft): Promise<void> {
    const listed = await list();
    if (!listed.ok) return;
    const stored = listed.value.find(({ id }) => id === draft.persisted?.id);
    replace(draft, stored ? draftOf(stored, draft.localId) : null);
  }

  async function store(
    id: string,
    request: () => Promise<Answer<Stored>>,
    onStored: (stored: Stored) => void,
    reload?: () => Promise<void>,
  ): Promise<void> {
    if (isUnreadable) return;
    setSavingId(id);
    await change(request, onStored, reload && { reload }).finally(() => setSavingId(null));
  }

  return {
    drafts,
    isRead,
    isUnreadable,
    isBusy,
    savingId,
    add: (draft: Draft) => setDrafts((all) => [...all, draft]),
    /** Shows a draft as the user has changed it. Nothing is stored yet. */
    change: (draft: Draft) => replace(draft, draft),
    store,
    save: (draft: Draft) =>
      store(
        draft.localId,
        () => send(draft),
        (stored) => {
          replace(draft, draftOf(stored, draft.localId));
          tell(texts.saved);
        },
        () => readAgain(draft),
      ),
    async remove(draft: Draft): Promise<void> {
      const { persisted } = draft;
      if (!persisted) return replace(draft, null);
      await change(
        () => sendRemoval(persisted),
        () => {
          replace(draft, null);
          tell(texts.removed);
        },
        { reload: () => readAgain(draft), textOf: texts.removalRefusal },
      );
    },
  };
}
