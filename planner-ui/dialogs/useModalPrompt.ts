import { useRef, useState } from 'react';

export interface ModalPrompt<Spec, Answer> {
  /** The question that is open. Null if there is none. */
  readonly spec: Spec | null;
  /**
   * Opens a question and waits for the answer. Null if the user cancels, or if another question
   * replaces it.
   */
  readonly ask: (spec: Spec) => Promise<Answer | null>;
  readonly resolve: (answer: Answer) => void;
  readonly cancel: () => void;
}

/** Keeps the question that a screen asks in a dialog of its own, and waits for the answer. */
export function useModalPrompt<Spec, Answer>(): ModalPrompt<Spec, Answer> {
  const [spec, setSpec] = useState<Spec | null>(null);
  const waiting = useRef<((answer: Answer | null) => void) | null>(null);

  function settle(answer: Answer | null): void {
    waiting.current?.(answer);
    waiting.current = null;
    setSpec(null);
  }
  return {
    spec,
    ask(next) {
      settle(null);
      setSpec(next);
      return new Promise((resolve) => {
        waiting.current = resolve;
      });
    },
    resolve: settle,
    cancel: () => settle(null),
  };
}
