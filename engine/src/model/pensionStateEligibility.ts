/*
 * Defines the values allowed for the kind of a pension's payer and for the facts known about one
 * pension. Each fact may be left out, which means that it is not known, while false or 0 is a
 * stated answer. `exactOptional` keeps the two apart by refusing a member that is present but
 * undefined, and the strict object refuses names that it does not list. Some lists also have
 * `unknown`, which is a stored value and differs from a missing member.
 */
import * as z from 'zod';
import { assertedFactProvenanceSchema, nonNegative, stateCode } from './fieldKinds.ts';

/**
 * The kind of plan that pays a pension. `public` is not enough for states that exempt the pensions
 * of named systems.
 */
export const pensionSourceKindSchema = z.enum([
  'private',
  'public',
  'ordinaryPrivatePension',
  'ira',
  'employerPlan',
  'militaryRetirement',
  'militarySurvivor',
  'federalCivilService',
  'stateLocalPublic',
  'railroadTier1',
  'railroadTier2',
  'railroadRetirementAct',
  'governmentSurvivor',
  'unknownPublic',
  'unknownPrivate',
]);

/**
 * Any text of at least one character passes, so a misspelt code is not caught here; code that
 * compares these values must expect ones that it does not recognise.
 */
const code = z.string().min(1);

/** What the states' pension exclusions ask about one payee's pension. */
export const pensionStateEligibilitySchema = z.strictObject({
  planSystemCode: z.exactOptional(code),
  qualifiedPlanType: z.exactOptional(
    z.enum(['401a', '401k', '403b', '457b', 'ira', 'other', 'unknown']),
  ),
  distributionCode: z.exactOptional(code),
  survivorSpouse: z.exactOptional(z.boolean()),
  deathOrDisabilitySurvivorUnder55: z.exactOptional(z.boolean()),
  planJurisdiction: z.exactOptional(stateCode),
  railroadBenefitKind: z.exactOptional(
    z.enum(['tier1', 'tier2', 'lumpSum', 'unemployment', 'sickness', 'otherRra']),
  ),
  distributionReason: z.exactOptional(
    z.enum(['ordinary', 'disability', 'death', 'earlyDistributionCode1', 'unknown']),
  ),
  contributoryStatus: z.exactOptional(z.enum(['contributory', 'noncontributory', 'unknown'])),
  recipientDisabled: z.exactOptional(z.boolean()),
  idahoEmploymentRequiresFederalReturn: z.exactOptional(z.boolean()),
  earningsNotCoveredBySocialSecurity: z.exactOptional(z.boolean()),
  decedentWouldQualify: z.exactOptional(z.boolean()),
  decedentAgeYears: z.exactOptional(nonNegative),
  survivorInsurableInterest: z.exactOptional(z.boolean()),
  survivorIssuer: z.exactOptional(z.enum(['dc', 'federal', 'other', 'unknown'])),
  reciprocitySatisfied: z.exactOptional(z.boolean()),
  knownPreviouslyTaxedBasis: z.exactOptional(nonNegative),
  priorTaxState: z.exactOptional(stateCode),
  earlyDistributionDisqualifier: z.exactOptional(z.enum(['true', 'false', 'unknown'])),
  provenance: z.exactOptional(assertedFactProvenanceSchema),
});

/**
 * Derived from the schema, so a kind added to the list above reaches this type by itself.
 */
export type PensionSourceKind = z.output<typeof pensionSourceKindSchema>;
export type PensionStateEligibility = z.output<typeof pensionStateEligibilitySchema>;
