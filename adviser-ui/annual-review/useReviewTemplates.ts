import { useEffect, useEffectEvent, useState } from 'react';
import type { RefusalReason } from '#archive-parser/records/answers.ts';
import type { AnnualReviewDetector } from '#archive-parser/records/monitoring/annualReviewTemplateRules.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { useRecordChanges } from '../library/useRecordChanges.ts';
import {
  annualReviewTemplateSaveNotice,
  checksForSave,
  draftOf,
  firstAnnualTemplateProblem,
  newDraft,
  type TemplateDraft,
} from './templateDrafts.ts';

type Reviews = DesktopApi['annualReviews'];
type Drafts = readonly TemplateDraft[];

/** The firm's templates as they stand on the screen. Each is stored by itself, when it is saved. */
export function useReviewTemplates(reviews: Reviews, tell: (notice: string | null) => void) {
  const [drafts, setDrafts] = useState<Drafts>([]);
  const [catalog, setCatalog] = useState<readonly AnnualReviewDetector[]>([]);
  const [isRead, setRead] = useState(false);
  const [isUnreadable, setUnreadable] = useState(false);
  /** The template that is being saved. */
  const [savingId, setSavingId] = useState<string | null>(null);

  const read = useEffectEvent(async () => {
    const [templates, detectors] = await Promise.all([
      reviews.listTemplates(),
      reviews.getDetectorCatalog(),
    ]);
    if (templates.ok) setDrafts(templates.value.map((template) => draftOf(template)));
    else setUnreadable(true);
    if (detectors.ok) setCatalog(detectors.value);
    setRead(true);
  });
  useEffect(() => {
    read();
  }, []);

  function replace({ localId }: TemplateDraft, next: TemplateDraft | null): void {
    setDrafts((all) =>
      all.flatMap((one) => (one.localId === localId ? (next ? [next] : []) : [one])),
    );
  }

  function problemOf(draft: TemplateDraft): string | null {
    const siblings = drafts.filter(({ localId }) => localId !== draft.localId);
    return firstAnnualTemplateProblem(draft, {
      siblingNames: siblings.map(({ name }) => name),
      catalog,
    });
  }

  /** Somebody else has changed it: what is stored now takes its place. */
  async function readAgain(draft: TemplateDraft): Promise<void> {
    const templates = await reviews.listTemplates();
    if (!templates.ok) return;
    const stored = templates.value.find(({ id }) => id === draft.persisted?.id);
    replace(draft, stored ? draftOf(stored, draft.localId) : null);
  }

  const { isBusy, change: changeStored } = useRecordChanges({
    tell,
    textOf: annualReviewTemplateSaveNotice,
  });

  async function save(draft: TemplateDraft): Promise<void> {
    if (isUnreadable) return;
    const problem = problemOf(draft);
    if (problem) return tell(problem);
    const { name, description, persisted } = draft;
    const input = { name, description, checks: checksForSave(draft.checks) };
    setSavingId(draft.localId);
    await changeStored(
      () =>
        persisted
          ? reviews.updateTemplate(persisted.id, { ...input, expectedRevision: persisted.revision })
          : reviews.createTemplate(input),
      (stored) => {
        replace(draft, draftOf(stored, draft.localId));
        tell('Annual-review template saved.');
      },
      { reload: () => readAgain(draft) },
    ).finally(() => setSavingId(null));
  }

  async function remove(draft: TemplateDraft): Promise<void> {
    const { persisted } = draft;
    if (!persisted) return replace(draft, null);
    const expectedRevision = persisted.revision;
    await changeStored(
      () => reviews.deleteTemplate(persisted.id, { expectedRevision }),
      () => {
        replace(draft, null);
        tell(
          'Annual-review template deleted. Existing reviews keep their captured template snapshot.',
        );
      },
      { reload: () => readAgain(draft), textOf: removalRefusal },
    );
  }

  return {
    drafts,
    catalog,
    isRead,
    isUnreadable,
    isBusy,
    savingId,
    problemOf,
    add: () => setDrafts((all) => [...all, newDraft(catalog)]),
    /** What was changed on the screen. */
    change: (draft: TemplateDraft) => replace(draft, draft),
    save,
    remove,
  };
}

const removalRefusal = (reason: RefusalReason): string =>
  reason === 'revision_conflict'
    ? 'That template changed elsewhere. Its saved version has been reloaded.'
    : `Could not delete annual-review template (${reason}).`;
