import type { ReactNode } from 'react';
import type { FieldProps } from '../kit/FieldShell.tsx';
import { type FieldHelp, HelpTip } from './HelpTip.tsx';

/** What the fields of the planner take: their messages are their own business. */
export interface PlanFieldProps
  extends FieldHelp,
    Pick<FieldProps, 'label' | 'path' | 'describedBy' | 'wide'> {}

export function helpTipOf({ help, hint, learn, source }: FieldHelp): ReactNode {
  if (!help && !hint && !learn && !source) return null;
  return <HelpTip text={help} hint={hint} learn={learn} source={source} />;
}
