import { z } from 'zod';
import { type Refusal, refuse } from '#archive-parser/records/answers.ts';
import type {
  REVIEW_QUEUE_INPUTS,
  ReviewQueueInput,
} from '#archive-parser/records/monitoring/reviewQueueChanges.ts';
import { REVIEW_REPORT_KINDS } from '#archive-parser/records/monitoring/reviewQueueChoices.ts';
import type {
  ReviewQueueItemDetail,
  ReviewQueueSnapshot,
} from '#archive-parser/records/monitoring/reviewQueueValidity.ts';
import type { ReviewEvaluationWorkItem } from '#engine/insights/reviewResult.ts';
import { request } from '../channelTable.ts';
import type { WrittenFile } from '../writtenFile.ts';
import { libraryRead, libraryWrite, recordInput } from './libraryMethod.ts';

const id = z.string();

/**
 * Creates the row of a method that changes an item. Its input contains the revision that the user
 * has seen, and it returns the changed item.
 */
const change = <Change extends keyof typeof REVIEW_QUEUE_INPUTS>(channel: string) =>
  libraryWrite(
    channel,
    id,
    recordInput<ReviewQueueInput<Change>>(),
  ).answers<ReviewQueueItemDetail>();

/** The review queue: what fleet scans have found, and what advisers do about it. */
export const reviewQueueChannels = {
  /** Oldest first. Each call determines again which findings still hold. */
  list: libraryRead('desktop:review-queue:list').answers<ReviewQueueSnapshot>(),
  load: libraryRead('desktop:review-queue:load', id).answers<ReviewQueueItemDetail>(),
  /**
   * Returns what a worker needs to calculate the finding again, or "source_invalid" if the finding
   * is outdated.
   */
  prepareEvaluation: libraryRead(
    'desktop:review-queue:prepare-evaluation',
    id,
  ).answers<ReviewEvaluationWorkItem>(),

  setStatus: change<'setStatus'>('desktop:review-queue:set-status'),
  assign: change<'assign'>('desktop:review-queue:assign'),
  setReviewDate: change<'setReviewDate'>('desktop:review-queue:set-review-date'),
  snooze: change<'snooze'>('desktop:review-queue:snooze'),
  addNote: change<'addNote'>('desktop:review-queue:add-note'),
  dismiss: change<'dismiss'>('desktop:review-queue:dismiss'),
  resolve: change<'resolve'>('desktop:review-queue:resolve'),
  reopen: change<'reopen'>('desktop:review-queue:reopen'),
};

export const reviewQueueReportChannels = {
  /**
   * Asks where to save a report on these items: a table of their current state, or a record of all
   * notes and changes.
   */
  saveReport: request(
    'desktop:review-queue:save-report',
    z.array(id),
    z.enum(REVIEW_REPORT_KINDS),
  ).answers<WrittenFile | Refusal>(refuse('invalid_input')),
};
