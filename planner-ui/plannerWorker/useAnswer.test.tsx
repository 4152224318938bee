/*
 * Drives `useAnswer` through a small screen whose calculations are promises that the tests settle
 * by hand. Each call of `ask` adds an entry to the shared `runs`, so a test can finish an older
 * run after a newer one, or fail one on purpose. Each test empties `runs` before it renders,
 * because `lastRun` and the final list would otherwise see runs of earlier tests.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from '../kit/renderForTest.tsx';
import { QuestionStatus } from './QuestionStatus.tsx';
import { useAnswer } from './useAnswer.ts';

type Run = PromiseWithResolvers<string> & { readonly about: string; readonly signal: AbortSignal };
let runs: Run[] = [];

function Screen({
  plan,
  startsAfterMs,
}: {
  readonly plan: string;
  readonly startsAfterMs?: number;
}) {
  const question = useAnswer({
    inputs: [plan],
    ask: ({ signal }) => {
      const run = { ...Promise.withResolvers<string>(), about: plan, signal };
      runs.push(run);
      return run.promise;
    },
    ...(startsAfterMs !== undefined && { startsAfterMs }),
  });
  return (
    <>
      <output>{`${question.answer ?? '…'}${question.isOutdated ? ' (old)' : ''}`}</output>
      <button type="button" onClick={question.run}>
        Run
      </button>
      <QuestionStatus question={question} doing="Working…" done="Done." />
    </>
  );
}

/**
 * An `output` element has the role `status`, and it comes first in `Screen`, before anything that
 * `QuestionStatus` shows.
 */
const answer = page.getByRole('status').first();
const press = (name: string) => userEvent.click(page.getByRole('button', { name }));
const lastRun = () => {
  const run = runs.at(-1);
  if (!run) throw new Error('Nothing was asked');
  return run;
};

test('keeps an answer after a change, as an old one, and takes none from an older run', async () => {
  runs = [];
  const rerender = render(<Screen plan="first" />);
  await press('Run');
  lastRun().resolve('42');
  await expect.element(answer).toHaveTextContent('42');

  rerender(<Screen plan="second" />);
  await expect.element(answer).toHaveTextContent('42 (old)');
  await press('Run');
  // Kept before the next press, after which `lastRun` returns the newer run.
  const older = lastRun();
  await press('Run');
  expect(older.signal.aborted).toBe(true);
  // The promise still resolves although its signal is aborted. The hook drops the answer because
  // the run is no longer its latest.
  older.resolve('too late');
  lastRun().resolve('43');
  await expect.element(answer).toHaveTextContent('43');
});

test('stops without losing the last answer, and offers to run again what failed', async () => {
  runs = [];
  render(<Screen plan="plan" />);
  await press('Run');
  lastRun().resolve('42');
  await expect.element(page.getByText('Done.')).toBeInTheDocument();
  await press('Run');
  await press('Stop');
  expect(lastRun().signal.aborted).toBe(true);
  await expect.element(page.getByText('Working…')).not.toBeInTheDocument();
  await expect.element(answer).toHaveTextContent('42');

  await press('Run');
  // Unlike a stop, a failure replaces the outcome, so 42 is gone and the error is shown.
  lastRun().reject(new Error('The solver stopped.'));
  await expect.element(page.getByText('The solver stopped.').first()).toBeVisible();
  await press('Run again');
  lastRun().resolve('43');
  await expect.element(answer).toHaveTextContent('43');
});

test('asks by itself once for several quick changes', async () => {
  runs = [];
  const rerender = render(<Screen plan="a" startsAfterMs={100} />);
  rerender(<Screen plan="b" startsAfterMs={100} />);
  rerender(<Screen plan="c" startsAfterMs={100} />);
  // Each change clears the timer of the one before and waits another 100 ms, so neither "a" nor
  // "b" is asked.
  await expect.poll(() => runs.map(({ about }) => about)).toEqual(['c']);
});
