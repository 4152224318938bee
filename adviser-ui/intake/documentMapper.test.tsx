/*
 * Runs `runDocumentMapper` on small generated PDFs, first with its own worker and then with fakes
 * that fail in a chosen way. The first tests check the notes of a document that is read. The later
 * ones check that a failure becomes a sentence and a withdrawal becomes undefined, and that a
 * worker which was started is terminated once.
 */
import { expect, test, vi } from 'vitest';
import { pdfFile } from '#workers/documentText/testing/pdfFile.ts';
import { runDocumentMapper } from './documentMapper.ts';

// The wages stay in the note: both lists of the plan must be empty although page 1 names an
// amount.
test('a document comes in as a note for each page', async () => {
  const answer = await runDocumentMapper(pdfFile([['Wages 90,000'], 'scan']), 'return.pdf');
  expect(answer).toMatchObject({
    ok: true,
    draft: {
      plan: { accounts: [], incomes: [] },
      review: [
        {
          source: 'return.pdf — page 1',
          detail: 'Wages 90,000',
          locator: { kind: 'none', note: 'page 1', sourceIndex: 0 },
        },
        { source: 'return.pdf — page 2', detail: expect.stringContaining('This page is a scan') },
      ],
    },
  });
});

test('a report of another planning tool says so ahead of its pages', async () => {
  const answer = await runDocumentMapper(pdfFile([['Cover'], ['MoneyGuide report']]), 'plan.pdf');
  if (!answer?.ok) throw new Error('it is read');
  const { review } = answer.draft;
  // The tool is named only on the second page, so the leading line has to point there and not at
  // the cover.
  expect(review[0]).toMatchObject({ source: 'plan.pdf: MoneyGuide', locator: { note: 'page 2' } });
  // Looks at the last two lines only, since other lines about the tool may stand between the first
  // one and the pages.
  expect(review.slice(-2).map(({ source }) => source)).toEqual([
    'plan.pdf — page 1',
    'plan.pdf — page 2',
  ]);
});

/** A fake worker that calls `act` when it receives a message. */
function workerThat(act: (worker: EventTarget) => void = () => {}) {
  // `act` runs inside `postMessage`, so an `act` that throws looks to the caller like a message
  // that could not be sent.
  const terminate = vi.fn();
  const worker = Object.assign(new EventTarget(), { terminate, postMessage: () => act(worker) });
  return { terminate, createWorker: () => worker as unknown as Worker };
}

const bytes = pdfFile([['One']]);

// Each row gives a behaviour, the fake that shows it and words from the expected sentence. The 50
// ms deadline matters to the first row, which would otherwise wait for the full default.
test.each<[string, (worker: EventTarget) => void, string]>([
  ['never answers', () => {}, 'still going after 0 seconds'],
  ['breaks', (worker) => worker.dispatchEvent(new ErrorEvent('error')), 'could not start its PDF'],
  [
    'cannot be sent the bytes',
    () => {
      throw new DOMException('detached', 'DataCloneError');
    },
    'could not be read from memory',
  ],
  [
    'refuses',
    (worker) => {
      // The worker's own `message` must not reach the user; the sentence is made from `reason`.
      const answer = { ok: false, reason: 'encrypted', message: 'not shown' };
      worker.dispatchEvent(new MessageEvent('message', { data: { kind: 'answer', answer } }));
    },
    '“a.pdf” is password-protected',
  ],
])('a worker that %s gives a sentence and ends', async (_what, act, words) => {
  const { terminate, createWorker } = workerThat(act);
  const answer = await runDocumentMapper(bytes, 'a.pdf', { createWorker, deadlineMs: 50 });
  expect(answer).toEqual({ ok: false, message: expect.stringContaining(words) });
  expect(terminate).toHaveBeenCalledOnce();
});

test('a worker that cannot start is a fault of the installation', async () => {
  const createWorker = () => {
    throw new Error('no workers');
  };
  const message = expect.stringContaining('Nothing is wrong with “a.pdf”');
  expect(await runDocumentMapper(bytes, 'a.pdf', { createWorker })).toEqual({ ok: false, message });
});

test('a withdrawn document says nothing', async () => {
  const withdrawn = new AbortController();
  // Aborts while the question is being sent, so a worker already exists and has to be ended.
  const { terminate, createWorker } = workerThat(() => withdrawn.abort());
  const { signal } = withdrawn;
  expect(await runDocumentMapper(bytes, 'a.pdf', { createWorker, signal })).toBeUndefined();
  expect(terminate).toHaveBeenCalledOnce();
});
