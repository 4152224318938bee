import type { ReactNode } from 'react';
import type { FieldProps } from '../kit/FieldShell.tsx';
import type { LearnTarget } from '../learn/LearnLink.tsx';
import { HelpTip } from './HelpTip.tsx';

/** What a field may say beyond its label, in the bubble beside it. */
export interface FieldHelp {
  readonly help?: string | undefined;
  /** A short note under the help. */
  readonly hint?: string | undefined;
  readonly learn?: LearnTarget | undefined;
  readonly source?: CitedSource | undefined;
}

/** An authority that a figure or a rule comes from. */
export interface CitedSource {
  readonly label: string;
  readonly url: string;
}

/** What the fields of the planner take: their messages are their own business. */
export interface PlanFieldProps
  extends FieldHelp,
    Pick<FieldProps, 'label' | 'path' | 'describedBy' | 'wide'> {}

export function helpTipOf({ help, hint, learn, source }: FieldHelp): ReactNode {
  if (!help && !hint && !learn && !source) return null;
  return <HelpTip text={help} hint={hint} learn={learn} source={source} />;
}
