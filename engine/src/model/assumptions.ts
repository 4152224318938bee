import * as z from 'zod';
import { assetClassParamOverridesSchema, sharePct } from './accountCommon.ts';
import { calendarYear, nonNegative, pct, variants } from './fieldKinds.ts';

/** How Social Security benefits are adjusted each year. */
const ssColaSchema = variants('mode', [
  z.object({ mode: z.literal('matchInflation') }),
  z.object({ mode: z.literal('fixed'), annualPct: pct }),
]);

/** The cut of benefits once the Social Security trust funds run short. */
const ssHaircutSchema = z.object({
  fromYear: calendarYear,
  cutPct: sharePct,
});

const heirTaxPct = z.number().min(0).max(50);

export const assumptionsSchema = z.object({
  inflationPct: pct,
  healthcareExtraInflationPct: pct,
  defaultReturnPct: pct,
  ssCola: ssColaSchema,
  /** Null: benefits are paid as scheduled. */
  ssHaircut: ssHaircutSchema.nullable(),
  /** 0: the tax rules of the state apply. Any other rate takes their place. */
  stateEffectiveTaxPct: z.number().min(0).max(20),
  localIncomeTaxPct: z.number().min(0).max(10).default(0),
  /**
   * The modified adjusted gross income (MAGI) of years before the projection that
   * `historicalAnnualMagiByYear` does not contain. Medicare surcharges of the first two years
   * follow it.
   */
  recentAnnualMagi: nonNegative,
  historicalAnnualMagiByYear: z.exactOptional(
    z.record(z.string().regex(/^[0-9]{4}$/), nonNegative),
  ),
  heirTaxRatePct: heirTaxPct.default(25),
  /**
   * Heirs' tax rates for traditional accounts and health savings accounts, in place of
   * `heirTaxRatePct`.
   */
  heirTaxByClass: z.exactOptional(
    z.object({
      traditional: z.exactOptional(heirTaxPct),
      hsa: z.exactOptional(heirTaxPct),
    }),
  ),
  safeWithdrawalRatePct: z.number().gt(0).lt(1000).default(4),
  assetClassParams: z.exactOptional(assetClassParamOverridesSchema),
});

export type SsCola = z.output<typeof ssColaSchema>;
export type SsHaircut = z.output<typeof ssHaircutSchema>;
export type Assumptions = z.output<typeof assumptionsSchema>;
