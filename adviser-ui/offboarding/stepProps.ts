import type { ReactNode } from 'react';
import type { Offboarding } from './useOffboarding.ts';

export interface StepProps {
  readonly offboarding: Offboarding;
  /** The notice about the last request, to be shown beside the step's buttons. */
  readonly said: ReactNode;
}
