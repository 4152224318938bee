import { expect, test } from 'vitest';
import { WorkerRefusalError } from '#engine/compare/engineRefusal.ts';
import { WORKER_UNAVAILABLE_MESSAGE, WorkerUnavailableError } from '../plannerWorker/workerPool.ts';
import {
  canRunAgain,
  insightPreviewErrorSentence,
  optimizeErrorSentence,
  relocationErrorSentence,
} from './runErrorTexts.ts';

const figure = (role: 'baseline' | 'proposal' | 'difference') =>
  new WorkerRefusalError('', { kind: 'non-finite-figure', role });
const runs = new WorkerRefusalError('', { kind: 'monte-carlo-runs', reason: 'start-years-differ' });

test.each<[(error: unknown) => string, unknown, RegExp]>([
  [optimizeErrorSentence, figure('difference'), /one of the figures it compares could not be /],
  [optimizeErrorSentence, runs, /part of the comparison it needs could not be made\. Run the /],
  [
    optimizeErrorSentence,
    new Error(' '),
    /^The optimizer couldn't finish this run\. Run it again\.$/,
  ],
  [optimizeErrorSentence, 'no memory', / this detail helps us fix it: no memory$/],
  [
    relocationErrorSentence,
    figure('proposal'),
    /Check that state's details, then compare again\.$/,
  ],
  [relocationErrorSentence, runs, /part of the comparison could not be made\. Compare again\.$/],
  [relocationErrorSentence, new Error('gone'), /Compare again\. If it fails again, .*: gone$/],
  [insightPreviewErrorSentence, figure('baseline'), /Results page, then preview again\.$/],
  [insightPreviewErrorSentence, runs, /came from simulations that start in different years\. /],
  [insightPreviewErrorSentence, new Error('gone'), /it could not be worked out for your plan\./],
])('%o says of %o what to do next', (sentenceOf, error, expected) => {
  expect(sentenceOf(error)).toMatch(expected);
});

test('a window without workers is told so, and offers no other run', () => {
  const error = new WorkerUnavailableError('cause');
  for (const sentenceOf of [
    optimizeErrorSentence,
    relocationErrorSentence,
    insightPreviewErrorSentence,
  ]) {
    expect(canRunAgain(sentenceOf(error))).toBe(false);
  }
  expect(canRunAgain(`${WORKER_UNAVAILABLE_MESSAGE} `)).toBe(true);
});
