import { deriveActionStructuralId } from '../../foundation/structuralIds.ts';
import { asUsdCents, type UsdCents } from '../../model/fieldKinds.ts';
import { parameterComponentForYear } from '../../params/componentLookups.ts';
import { packForYear } from '../../params/packForYear.ts';

/** What each donor may exclude from income in a year. */
export interface QcdPersonalLimit {
  readonly taxYear: number;
  readonly personalLimitAmount: UsdCents;
  readonly parameterPackYear: number;
  readonly evidenceId: string;
}

/**
 * Null if the program has no published limit for the year. A projected limit will not do, because
 * planned gifts are made to the cent.
 */
export function exactPersonalLimit(taxYear: number): QcdPersonalLimit | null {
  const { standIn, baseYear } = parameterComponentForYear('irsRetirementPlanLimits', taxYear);
  if (standIn || baseYear !== taxYear) return null;
  const personalLimitAmount = asUsdCents(packForYear(taxYear).pack.rmd.qcdAnnualLimit * 100);
  return {
    taxYear,
    personalLimitAmount,
    parameterPackYear: baseYear,
    evidenceId: deriveActionStructuralId('annual-qcd-personal-limit', [
      taxYear,
      personalLimitAmount,
      baseYear,
    ]),
  };
}
