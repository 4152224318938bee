import { z } from 'zod';
import type {
  AnnualReview,
  AnnualReviewFilter,
  AnnualReviewInput,
  AnnualReviewSummary,
} from '#archive-parser/records/monitoring/annualReviewBody.ts';
import type {
  AnnualReviewDetector,
  AnnualReviewTemplate,
  AnnualReviewTemplateInput,
} from '#archive-parser/records/monitoring/annualReviewTemplateRules.ts';
import { libraryRead, libraryWrite, recordInput } from './libraryMethod.ts';

const id = z.string();

/**
 * Creates the row of a method that changes a review. Its input contains the revision that the user
 * has seen, and it returns the changed review.
 */
const change = <Change extends 'update' | 'attach' | 'detach' | 'settle'>(channel: string) =>
  libraryWrite(channel, id, recordInput<AnnualReviewInput<Change>>()).answers<AnnualReview>();

/** Annual reviews: what a firm checks once a year with each client, and with what result. */
export const annualReviewChannels = {
  /** All detectors, sorted by id. Templates cannot use those that are `deprecated`. */
  getDetectorCatalog: libraryRead('desktop:annual-reviews:get-detector-catalog').answers<
    readonly AnnualReviewDetector[]
  >(),
  listTemplates: libraryRead('desktop:annual-reviews:list-templates').answers<
    readonly AnnualReviewTemplate[]
  >(),
  createTemplate: libraryWrite(
    'desktop:annual-reviews:create-template',
    recordInput<AnnualReviewTemplateInput>(),
  ).answers<AnnualReviewTemplate>(),
  updateTemplate: libraryWrite(
    'desktop:annual-reviews:update-template',
    id,
    recordInput<AnnualReviewTemplateInput & AnnualReviewInput<'settle'>>(),
  ).answers<AnnualReviewTemplate>(),
  /** Deletes a template. Reviews that were started from it keep their copy. */
  deleteTemplate: libraryWrite(
    'desktop:annual-reviews:delete-template',
    id,
    recordInput<AnnualReviewInput<'settle'>>(),
  ).answers<null>(),

  /** The newest change first. */
  list: libraryRead(
    'desktop:annual-reviews:list',
    recordInput<AnnualReviewFilter>().optional(),
  ).answers<readonly AnnualReviewSummary[]>(),
  load: libraryRead('desktop:annual-reviews:load', id).answers<AnnualReview>(),
  create: libraryWrite(
    'desktop:annual-reviews:create',
    recordInput<AnnualReviewInput<'create'>>(),
  ).answers<AnnualReview>(),
  updateDraft: change<'update'>('desktop:annual-reviews:update-draft'),
  /** The two ids are those of the review and of the check. */
  setCheckOutcome: libraryWrite(
    'desktop:annual-reviews:set-check-outcome',
    id,
    id,
    recordInput<AnnualReviewInput<'setOutcome'>>(),
  ).answers<AnnualReview>(),
  addSourceAttachment: change<'attach'>('desktop:annual-reviews:add-source-attachment'),
  removeAttachment: change<'detach'>('desktop:annual-reviews:remove-attachment'),
  /** Finalizes a draft. Returns "invalid_state" while a check is unsettled. */
  finalize: change<'settle'>('desktop:annual-reviews:finalize'),
  discardDraft: libraryWrite(
    'desktop:annual-reviews:discard-draft',
    id,
    recordInput<AnnualReviewInput<'settle'>>(),
  ).answers<null>(),
  /**
   * Saves nothing and returns "invalid_input", because reports on the review queue are saved as
   * files, not in reviews.
   */
  saveQueueExportAttachment: libraryWrite(
    'desktop:annual-reviews:save-queue-export-attachment',
    recordInput<unknown>(),
  ).answers<never>(),
};
