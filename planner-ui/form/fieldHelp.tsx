import type { ReactNode } from 'react';
import { use } from 'react';
import type { FieldProps } from '../kit/FieldShell.tsx';
import { dollarsLabelFor, screenLabelOf } from '../planFields/fieldLabels.ts';
import { blankTextOf } from '../planFields/fieldRecords.ts';
import { type FieldHelp, HelpTip } from './HelpTip.tsx';
import { PlanCtx, useFieldIssue } from './planContext.ts';

/**
 * Props of fields that edit a plan, such as `MoneyField`. Errors are not among them, because each
 * field finds the issue of its path.
 */
export interface PlanFieldProps
  extends FieldHelp,
    Pick<FieldProps, 'path' | 'describedBy' | 'wide' | 'inline'> {
  /** Not needed if the path has a `FieldRecord`, which contains the label. */
  readonly label?: string;
  /** Added to the label, such as ", row 2". */
  readonly labelEnd?: string;
}

/** A field's own props, with the label, help and error that its `FieldShell` shows. */
export function useShellProps<Field extends PlanFieldProps>(field: Field) {
  const error = useFieldIssue(field.path)?.advice ?? null;
  return { ...field, label: useFieldLabel(field), tip: helpTipOf(field), error };
}

function useFieldLabel({ label, labelEnd = '', path = '' }: PlanFieldProps): string {
  const plan = use(PlanCtx)?.plan;
  return dollarsLabelFor(label ?? screenLabelOf(path, plan), plan) + labelEnd;
}

/** The placeholder that tells what an empty field stands for. */
export function useBlankText(path = ''): string | undefined {
  const plan = use(PlanCtx)?.plan;
  return plan && blankTextOf(path, plan);
}

export function helpTipOf({ help, hint, learn, source }: FieldHelp): ReactNode {
  if (!help && !hint && !learn && !source) return null;
  return <HelpTip text={help} hint={hint} learn={learn} source={source} />;
}
