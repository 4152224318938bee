import type { ReactNode } from 'react';
import type { Offboarding } from './useOffboarding.ts';

export interface StepProps {
  readonly offboarding: Offboarding;
  /** The notice of the last call, for its place beside the buttons. */
  readonly said: ReactNode;
}
