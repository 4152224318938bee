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

/** Advises on a value that the plan takes, but that is almost never meant. */
export function warningFor(
  path: string | undefined,
  value: number | null | undefined,
  context: WarningContext,
): string | null {
  if (!path || !Number.isFinite(value)) return null;
  const warning = fieldRecordOf(path)?.warning?.(value ?? 0, context) ?? null;
  return warning && `${warning} Kept as entered.`;
}
