import type { Plan } from '#engine/model/plan.ts';
import { fieldRecordOf } from '../planFields/fieldRecords.ts';
import type { WarningContext } from '../planFields/warningBands.ts';

export function warningContextFor(plan: Plan | null, startYear: number | null): WarningContext {
  const conversion = plan?.strategies.rothConversion;
  return {
    startYear,
    rothWindowEndYear: conversion?.mode === 'fillToTarget' ? conversion.endYear : null,
  };
}

/** The warning about a value that is unusual, but allowed. Null if there is none. */
export function warningFor(
  path: string | undefined,
  value: number | null | undefined,
  context: WarningContext,
): string | null {
  if (!path || !Number.isFinite(value)) return null;
  const warning = fieldRecordOf(path)?.warning?.(value ?? 0, context) ?? null;
  return warning && `${warning} Kept as entered.`;
}
