import { useRef, useState } from 'react';

export interface ModalPrompt<Spec, Answer> {
  /** What is being asked; null while nothing is. */
  readonly spec: Spec | null;
  /** Waits for the answer. Null: never mind, or something else was asked instead. */
  readonly ask: (spec: Spec) => Promise<Answer | null>;
  readonly resolve: (answer: Answer) => void;
  readonly cancel: () => void;
}

/** A question that a dialog of the screen's own shows. */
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
