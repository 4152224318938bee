import * as z from 'zod';
import { calendarYear, nonNegative, variants, withRules } from './fieldKinds.ts';
import { persistedPlanOwnedNonRothIraAnnualFilingSourceRecordSchema } from './iraFilingSources.ts';
import { acquisitionSchema } from './taxEvidenceKinds.ts';

const broadKnownSourceKind = z.enum([
  'foreignExclusionAggregateWorkpaper',
  'taxProfessionalWorkpaper',
  'planningEstimate',
]);
const niitKnownSourceKind = z.enum([
  'form8960Line13AllocationWorksheet',
  'taxProfessionalWorkpaper',
  'planningEstimate',
]);
const notApplicableSourceKind = z.enum(['userAttestation', 'taxProfessionalWorkpaper']);

const broadAnnualAmountSchema = annualAmount(broadKnownSourceKind);
const niitAnnualAmountSchema = annualAmount(niitKnownSourceKind);

/**
 * A year's income that was earned abroad and excluded from tax. Some federal income tests add it
 * back.
 */
export const annualForeignIncomeAdjustmentSchema = z.strictObject({
  year: calendarYear,
  foreignExclusionAddback: broadAnnualAmountSchema,
  /** The net exclusion of IRC § 911(a)(1), for the net investment income tax (NIIT). */
  niitSection911A1NetAddback: niitAnnualAmountSchema,
});

export const annualFederalTaxFactsSchema = withRules(
  z.strictObject({ foreignIncomeAdjustments: z.array(annualForeignIncomeAdjustmentSchema) }),
  ({ foreignIncomeAdjustments }, addIssue) => {
    const years = new Set<number>();
    for (const [index, { year }] of foreignIncomeAdjustments.entries()) {
      if (years.has(year)) {
        addIssue(
          ['foreignIncomeAdjustments', index, 'year'],
          `duplicate annual federal-tax fact year ${year}`,
        );
      }
      years.add(year);
    }
  },
);

/**
 * Tax records of owners' traditional IRAs. They come from real papers, never from a projection, and
 * no projection uses their amounts.
 */
export const retirementActionAnnualTaxFactsSchema = z.strictObject({
  ownedNonRothIraAnnualFilingSourceRecords: z.array(
    persistedPlanOwnedNonRothIraAnnualFilingSourceRecordSchema,
  ),
});

export type BroadAnnualAmount = z.output<typeof broadAnnualAmountSchema>;
export type NiitAnnualAmount = z.output<typeof niitAnnualAmountSchema>;
export type AnnualFederalTaxFacts = z.output<typeof annualFederalTaxFactsSchema>;
export type ForeignAddbackSourceQuality = 'documented' | 'estimated' | 'attested' | 'unresolved';

/** The `sourceKind` reported for an amount that comes from a year's marketplace contract. */
export const acaLegacyForeignExclusionSourceKind = 'acaYearContractForeignExclusionAddback';

const KNOWN_SOURCE_QUALITY: Record<
  z.output<typeof broadKnownSourceKind> | z.output<typeof niitKnownSourceKind>,
  ForeignAddbackSourceQuality
> = {
  foreignExclusionAggregateWorkpaper: 'documented',
  form8960Line13AllocationWorksheet: 'documented',
  taxProfessionalWorkpaper: 'documented',
  planningEstimate: 'estimated',
};

const NOT_APPLICABLE_SOURCE_QUALITY: Record<
  z.output<typeof notApplicableSourceKind>,
  ForeignAddbackSourceQuality
> = {
  userAttestation: 'attested',
  taxProfessionalWorkpaper: 'documented',
};

export function broadSourceQuality(amount: BroadAnnualAmount): ForeignAddbackSourceQuality {
  return sourceQuality(amount);
}

export function niitSourceQuality(amount: NiitAnnualAmount): ForeignAddbackSourceQuality {
  return sourceQuality(amount);
}

/**
 * The source quality of an amount from a marketplace contract. A contract whose amount is `unknown`
 * is not used as a source.
 */
export function acaCompatibilitySourceQuality(_state: 'known' | 'notApplicable'): 'legacyContract' {
  return 'legacyContract';
}

function sourceQuality(amount: BroadAnnualAmount | NiitAnnualAmount): ForeignAddbackSourceQuality {
  switch (amount.state) {
    case 'known':
      return KNOWN_SOURCE_QUALITY[amount.provenance.sourceKind];
    case 'notApplicable':
      return NOT_APPLICABLE_SOURCE_QUALITY[amount.provenance.sourceKind];
    case 'unknown':
      return 'unresolved';
  }
}

function annualAmount<SourceKind extends z.ZodType>(knownSourceKind: SourceKind) {
  return variants('state', [
    z.strictObject({
      state: z.literal('known'),
      amount: nonNegative,
      provenance: provenance(knownSourceKind),
    }),
    z.strictObject({
      state: z.literal('notApplicable'),
      amount: z.null(),
      provenance: provenance(notApplicableSourceKind),
    }),
    z.strictObject({
      state: z.literal('unknown'),
      amount: z.null(),
      provenance: provenance(z.literal('unresolvedSource')),
    }),
  ]);
}

function provenance<SourceKind extends z.ZodType>(sourceKind: SourceKind) {
  return z.strictObject({
    sourceKind,
    acquisition: acquisitionSchema,
    sourceLabel: z.exactOptional(z.string().min(1)),
  });
}
