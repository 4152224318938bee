import type { PageGoneReason } from '#platform/application.ts';

interface RendererRecoveryPolicy {
  /** How long an automatic reload counts toward `maxAutomaticReloads`, in milliseconds. */
  readonly windowMs: number;
  readonly maxAutomaticReloads: number;
}

export const DEFAULT_RENDERER_RECOVERY: RendererRecoveryPolicy = {
  windowMs: 5 * 60_000,
  maxAutomaticReloads: 2,
};

export interface RendererRecoveryEffects {
  now(): number;
  reload(): void;
  quit(): void;
  showCrashDialog(message: string): Promise<'reload' | 'quit' | 'dismiss'>;
  showHangDialog(): Promise<'reload' | 'wait'>;
}

export interface RendererRecovery {
  windowCreated(): void;
  windowClosing(): void;
  quitting(): void;
  rendererGone(reason: PageGoneReason, exitCode: number): void;
  unresponsive(): void;
}

/**
 * Reloads the window's page when it is lost. If the page is lost again and again, or hangs, the
 * user decides what to do.
 */
export function createRendererRecovery(
  effects: RendererRecoveryEffects,
  policy = DEFAULT_RENDERER_RECOVERY,
): RendererRecovery {
  let history: readonly number[] = [];
  /**
   * Increases when the page is lost or reloaded, and when a window is created. An answer to a
   * question from before then no longer counts.
   */
  let generation = 0;
  let isDialogOpen = false;
  let isQuitting = false;
  let isClosing = false;
  let pendingCrashMessage: string | null = null;

  const reload = () => {
    generation += 1;
    effects.reload();
  };

  const ask = async <Answer>(show: () => Promise<Answer>, act: (answer: Answer) => void) => {
    isDialogOpen = true;
    const asked = generation;
    // A dialog that fails counts as unanswered.
    const answer = await Promise.try(show).catch(() => null);
    if (answer !== null && generation === asked && !isQuitting && !isClosing) act(answer);
    isDialogOpen = false;
    const message = pendingCrashMessage;
    pendingCrashMessage = null;
    if (message !== null) askAfterCrash(message);
  };

  const askAfterCrash = (message: string) =>
    ask(
      () => effects.showCrashDialog(message),
      (answer) => {
        if (answer === 'reload') reload();
        if (answer === 'quit') effects.quit();
      },
    );

  return {
    windowCreated() {
      history = [];
      generation += 1;
      isClosing = false;
      pendingCrashMessage = null;
    },
    windowClosing() {
      isClosing = true;
      pendingCrashMessage = null;
    },
    quitting() {
      isQuitting = true;
      pendingCrashMessage = null;
    },
    rendererGone(reason, exitCode) {
      if (isQuitting || isClosing) return;
      generation += 1;
      const plan = planRendererRecovery(reason, history, effects.now(), policy);
      history = plan.history;
      if (plan.action === 'reload') effects.reload();
      if (plan.action !== 'prompt') return;
      const message = describeRendererGone(reason, exitCode);
      if (isDialogOpen) pendingCrashMessage = message;
      else askAfterCrash(message);
    },
    unresponsive() {
      if (isQuitting || isClosing || isDialogOpen) return;
      ask(
        () => effects.showHangDialog(),
        (answer) => {
          if (answer === 'reload') reload();
        },
      );
    },
  };
}

interface RendererRecoveryPlan {
  readonly action: 'ignore' | 'reload' | 'prompt';
  /** The times of the automatic reloads that still count. */
  readonly history: readonly number[];
}

export function planRendererRecovery(
  reason: PageGoneReason,
  history: readonly number[],
  now: number,
  policy: RendererRecoveryPolicy,
): RendererRecoveryPlan {
  if (reason === 'clean-exit') return { action: 'ignore', history };
  const recent = history.filter((time) => now - time < policy.windowMs);
  if (recent.length >= policy.maxAutomaticReloads) return { action: 'prompt', history: recent };
  return { action: 'reload', history: [...recent, now] };
}

export function describeRendererGone(reason: PageGoneReason, exitCode: number): string {
  const what = WHAT_HAPPENED[reason] ?? 'stopped unexpectedly';
  return `The Corvanta Kestrix window ${what} (${reason}, code ${exitCode}).`;
}

const WHAT_HAPPENED: Readonly<Partial<Record<PageGoneReason, string>>> = {
  oom: 'ran out of memory',
  'launch-failed': 'could not start (often a graphics-driver or sandbox problem on this machine)',
  'integrity-failure': 'failed an integrity check',
  killed: 'was stopped by the operating system',
};
