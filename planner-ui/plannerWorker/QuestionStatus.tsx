import { errorText as ownText } from '../explain/errorText.ts';
import { canRunAgain } from '../explain/runErrorTexts.ts';
import { Button } from '../kit/Button.tsx';
import { LiveStatus } from '../kit/LiveStatus.tsx';
import { Notice } from '../kit/Notice.tsx';
import { Progress } from '../kit/Progress.tsx';
import type { Question } from './useAnswer.ts';

interface QuestionStatusProps {
  readonly question: Question<unknown>;
  /** Says what is being done: "Simulating 1,000 market paths…" */
  readonly doing: string;
  /** Tells screen readers that the answer is there. */
  readonly done: string;
  /** Returns the text to show for a failure. By default, this is the error's own message. */
  readonly errorText?: (error: unknown) => string;
  readonly canStop?: boolean;
}

/** Shows the progress of a long calculation, or why it failed. */
export function QuestionStatus({
  question,
  doing,
  done,
  errorText = ownText,
  canStop = true,
}: QuestionStatusProps) {
  const { answer, isOutdated, error, isRunning, progress, run, stop } = question;
  const failure = error === null ? null : errorText(error);
  return (
    <>
      {isRunning && (
        <Progress
          {...(progress !== undefined && { value: progress })}
          {...(canStop && { onStop: stop })}
        >
          {doing}
        </Progress>
      )}
      {failure !== null && (
        <Notice
          kind="bad"
          action={
            canRunAgain(failure) && (
              <Button small onClick={run}>
                Run again
              </Button>
            )
          }
        >
          {failure}
        </Notice>
      )}
      <LiveStatus message={failure ?? (answer !== null && !isOutdated && !isRunning ? done : '')} />
    </>
  );
}
