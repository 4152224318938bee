import { type EngineRefusal, engineRefusalOf } from '#engine/compare/engineRefusal.ts';

/** What a worker can be asked: the name of each question, and the function that answers it. */
export interface Questions {
  readonly [name: string]: (question: never, asker: Asker) => unknown;
}

/** What a function can use while it calculates an answer. */
export interface Asker {
  readonly onProgress: (completed: number) => void;
  /** Moves these objects to the window together with the answer, instead of copying them. */
  readonly transfer: (parts: readonly Transferable[]) => void;
}

export interface Asked {
  readonly name: string;
  readonly question: unknown;
}

/**
 * What a worker sends for a question: any number of `progress` replies, then one `answer` or
 * `error`.
 */
export type Reply =
  | { readonly kind: 'progress'; readonly completed: number }
  | { readonly kind: 'answer'; readonly answer: unknown }
  | { readonly kind: 'error'; readonly message: string; readonly refusal?: EngineRefusal };

/** Makes this worker answer the window's questions. */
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
