import { useState } from 'react';
import type { RefusalReason } from '#archive-parser/records/answers.ts';
import type { AnnualReviewDetector } from '#archive-parser/records/monitoring/annualReviewTemplateRules.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { useRecordDrafts } from '../library/useRecordDrafts.ts';
import {
  annualReviewTemplateSaveNotice,
  checksForSave,
  draftOf,
  firstAnnualTemplateProblem,
  newDraft,
  type TemplateDraft,
} from './templateDrafts.ts';

/** The firm's templates for annual reviews, with changes on the screen that are not saved yet. */
export function useReviewTemplates(
  reviews: DesktopApi['annualReviews'],
  tell: (notice: string | null) => void,
) {
  const [catalog, setCatalog] = useState<readonly AnnualReviewDetector[]>([]);
  const templates = useRecordDrafts({
    async list() {
      const [listed, detectors] = await Promise.all([
        reviews.listTemplates(),
        reviews.getDetectorCatalog(),
      ]);
      if (detectors.ok) setCatalog(detectors.value);
      return listed;
    },
    draftOf,
    send({ name, description, checks, persisted }: TemplateDraft) {
      const input = { name, description, checks: checksForSave(checks) };
      return persisted
        ? reviews.updateTemplate(persisted.id, { ...input, expectedRevision: persisted.revision })
        : reviews.createTemplate(input);
    },
    sendRemoval: ({ id, revision }) => reviews.deleteTemplate(id, { expectedRevision: revision }),
    tell,
    texts: TEXTS,
  });

  function problemOf(draft: TemplateDraft): string | null {
    const siblings = templates.drafts.filter(({ localId }) => localId !== draft.localId);
    return firstAnnualTemplateProblem(draft, {
      siblingNames: siblings.map(({ name }) => name),
      catalog,
    });
  }

  return {
    ...templates,
    catalog,
    problemOf,
    add: () => templates.add(newDraft(catalog)),
    async save(draft: TemplateDraft): Promise<void> {
      const problem = problemOf(draft);
      if (problem) tell(problem);
      else await templates.save(draft);
    },
  };
}

const TEXTS = {
  saved: 'Annual-review template saved.',
  saveRefusal: annualReviewTemplateSaveNotice,
  removed:
    'Annual-review template deleted. Existing reviews keep their captured template snapshot.',
  removalRefusal: (reason: RefusalReason): string =>
    reason === 'revision_conflict'
      ? 'That template changed elsewhere. Its saved version has been reloaded.'
      : `Could not delete annual-review template (${reason}).`,
};
