/*
 * Lists the plan's inflation, return and withdrawal rates, each marked by comparison with the
 * default assumptions that the caller passes in.
 */
import type { Assumptions, Plan } from '#engine/model/plan.ts';
import { type AssumptionGroup, pct, userOrDefault } from '../assumptionRows.ts';

export function economyGroup({ assumptions }: Plan, defaults: Assumptions): AssumptionGroup {
  // Provenance follows from the value, not from a record of edits: a user who types the default
  // rate still gets "app-default". One property name must be used for both the value and its
  // provenance in a row, or the mark would describe another setting.
  const provenanceOf = (name: keyof Assumptions) =>
    userOrDefault(assumptions[name], defaults[name]);
  return {
    id: 'economy',
    label: 'Economy & rates',
    rows: [
      {
        id: 'inflation',
        label: 'General inflation',
        value: `${pct(assumptions.inflationPct)}/yr`,
        provenance: provenanceOf('inflationPct'),
      },
      {
        id: 'healthcare-inflation',
        label: 'Healthcare extra inflation',
        value: `+${pct(assumptions.healthcareExtraInflationPct)}/yr on top of general`,
        provenance: provenanceOf('healthcareExtraInflationPct'),
      },
      {
        id: 'default-return',
        label: 'Default nominal return',
        value: `${pct(assumptions.defaultReturnPct)}/yr (accounts without their own)`,
        provenance: provenanceOf('defaultReturnPct'),
      },
      {
        id: 'swr',
        label: 'Safe withdrawal rate (FI lens)',
        value: `${pct(assumptions.safeWithdrawalRatePct)}/yr`,
        provenance: provenanceOf('safeWithdrawalRatePct'),
      },
    ],
  };
}
