import * as z from 'zod';
import { isoYear } from '../params/civilDates.ts';
import {
  assertedFactProvenanceSchema,
  calendarYear,
  idSchema,
  nonNegative,
  withRules,
} from './fieldKinds.ts';

/** What is left of the decedent's Roth conversions of one year. */
export const inheritedRothConversionLayerSchema = withRules(
  z.strictObject({
    conversionTaxYear: calendarYear,
    remainingAmount: nonNegative,
    /** The part of the remainder that was taxed when it was converted. */
    taxableAmount: nonNegative,
  }),
  ({ remainingAmount, taxableAmount }, addIssue) => {
    if (taxableAmount > remainingAmount) {
      addIssue(
        ['taxableAmount'],
        'taxableAmount cannot exceed remainingAmount on an inherited Roth conversion layer',
      );
    }
  },
);

/** What decides the tax on the Roth IRAs that one person inherited from one decedent. */
export const inheritedRothTaxCharacterPoolSchema = withRules(
  z.strictObject({
    beneficiaryPersonId: idSchema,
    decedentId: idSchema,
    /** Starts the five years after which every distribution is tax-free. */
    firstRothContributionTaxYear: calendarYear,
    remainingRegularContributionBasis: z.union([nonNegative, z.literal('unknown')]),
    /** An empty list says that no converted money is left. */
    conversionLayers: z.union([z.array(inheritedRothConversionLayerSchema), z.literal('unknown')]),
    priorDistributionsConsumedAmount: nonNegative,
    provenance: assertedFactProvenanceSchema,
  }),
  ({ conversionLayers, provenance }, addIssue) => {
    if (conversionLayers === 'unknown') return;
    const asOfYear = isoYear(provenance.asOf);
    let yearBefore = Number.NEGATIVE_INFINITY;
    for (const [index, { conversionTaxYear }] of conversionLayers.entries()) {
      const path = ['conversionLayers', index, 'conversionTaxYear'];
      if (conversionTaxYear < yearBefore) {
        addIssue(
          path,
          'inherited Roth conversion layers must be ordered oldest-first by conversionTaxYear',
        );
      }
      if (conversionTaxYear > asOfYear) {
        addIssue(path, 'inherited Roth conversion layer year cannot be after provenance.asOf year');
      }
      yearBefore = conversionTaxYear;
    }
  },
);

export type InheritedRothConversionLayer = z.output<typeof inheritedRothConversionLayerSchema>;
