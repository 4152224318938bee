import { type EngineRefusal, engineRefusalOf } from '#engine/compare/engineRefusal.ts';

/** What a worker can be asked: the name of each question, and the function that answers it. */
export interface Questions {
  readonly [name: string]: (question: never, asker: Asker) => unknown;
}

/** What else a function may tell whoever asked. */
export interface Asker {
  readonly onProgress: (completed: number) => void;
  /** Names what moves into the window with the answer, and is not copied. */
  readonly transfer: (parts: readonly Transferable[]) => void;
}

export interface Asked {
  readonly name: string;
  readonly question: unknown;
}

/** Any number of times "progress", and then one of the others. */
export type Reply =
  | { readonly kind: 'progress'; readonly completed: number }
  | { readonly kind: 'answer'; readonly answer: unknown }
  | { readonly kind: 'error'; readonly message: string; readonly refusal?: EngineRefusal };

/** Answers whatever the window asks this worker, one question after the other. */
export function answerQuestions(questions: Questions): void {
  addEventListener('message', ({ data }: MessageEvent<Asked>) =>
    answerQuestion(questions, data, (reply, transfer = []) => postMessage(reply, { transfer })),
  );
}

export async function answerQuestion(
  questions: Questions,
  { name, question }: Asked,
  post: (reply: Reply, transferred?: Transferable[]) => void,
): Promise<void> {
  const transferred: Transferable[] = [];
  const asker: Asker = {
    onProgress: (completed) => post({ kind: 'progress', completed }),
    transfer: (parts) => transferred.push(...parts),
  };
  try {
    const answerTo = questions[name];
    if (!answerTo) throw new Error(`Unknown planner worker channel: ${name}`);
    post({ kind: 'answer', answer: await answerTo(question as never, asker) }, transferred);
  } catch (error) {
    const refusal = engineRefusalOf(error);
    const message = error instanceof Error ? error.message : String(error);
    post({ kind: 'error', message, ...(refusal && { refusal }) });
  }
}
