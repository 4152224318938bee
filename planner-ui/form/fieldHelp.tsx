import type { ReactNode } from 'react';
import { use } from 'react';
import type { FieldProps } from '../kit/FieldShell.tsx';
import { dollarsLabelFor, screenLabelOf } from '../planFields/fieldLabels.ts';
import { blankTextOf } from '../planFields/fieldRecords.ts';
import { type FieldHelp, HelpTip } from './HelpTip.tsx';
import { PlanCtx, useFieldIssue } from './planContext.ts';

/** What the fields of the planner take: their messages are their own business. */
export interface PlanFieldProps
  extends FieldHelp,
    Pick<FieldProps, 'path' | 'describedBy' | 'wide' | 'inline'> {
  /** Left out for a field of the plan: its record has the label. */
  readonly label?: string;
  /** Follows the label: in which row the field stands, or in whose dollars. */
  readonly labelEnd?: string;
}

/** A field's own props with what its shell shows beside the control. */
export function useShellProps<Field extends PlanFieldProps>(field: Field) {
  const error = useFieldIssue(field.path)?.advice ?? null;
  return { ...field, label: useFieldLabel(field), tip: helpTipOf(field), error };
}

function useFieldLabel({ label, labelEnd = '', path = '' }: PlanFieldProps): string {
  const plan = use(PlanCtx)?.plan;
  return dollarsLabelFor(label ?? screenLabelOf(path, plan), plan) + labelEnd;
}

/** What an empty field says it stands for. */
export function useBlankText(path = ''): string | undefined {
  const plan = use(PlanCtx)?.plan;
  return plan && blankTextOf(path, plan);
}

export function helpTipOf({ help, hint, learn, source }: FieldHelp): ReactNode {
  if (!help && !hint && !learn && !source) return null;
  return <HelpTip text={help} hint={hint} learn={learn} source={source} />;
}
