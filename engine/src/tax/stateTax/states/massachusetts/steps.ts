/*
 * Computes the Massachusetts relief for retirement income, the personal exemption and the tax with
 * its surtax. Each distribution is judged by its source: some are wholly exempt, private ones
 * recover contributions already taxed, and public pensions depend on facts about the plan. Rows
 * are not independent, since those of one account share a basis that is used up in order. A fact
 * that is missing where it could change the result withholds the relief and adds a warning.
 */
import type { StateFilingStatus } from '../../../../params/stateFilingStatus.ts';
import type { StateSourceKind } from '../../../pensionSourceKinds.ts';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import { agedCount } from '../../age65EligibleCount.ts';
import {
  includedAmount,
  isInPublicBucket,
  isMilitarySource,
  isRailroadSource,
  RAILROAD_KINDS,
} from '../../distributionRows.ts';
import { inYear } from '../../records/byYear.ts';
import {
  emptyLeafAdjustment,
  mergeLeafAdjustments,
  refusal,
  subtraction,
} from '../../stateAdjustment.ts';
import type { StateLaw } from '../../stateLaw.ts';
import type { StateAdjustment, StateRetirementYear, StateTaxWarning } from '../../stateTaxTypes.ts';
import { withBasisLeft } from '../../withBasisLeft.ts';
import {
  MASSACHUSETTS_EXEMPTIONS,
  MASSACHUSETTS_RATES,
  type MassachusettsExemptionFigures,
  type MassachusettsRates,
} from './figures.ts';

type Row = RetirementDistributionFact;

export const massachusetts: StateLaw = {
  retirement: massachusettsRetirementDelta,
  subtractsRailroad: RAILROAD_KINDS,
  exemptions: ({ input, options, status }) =>
    subtraction(
      massachusettsPersonalExemption(
        inYear(MASSACHUSETTS_EXEMPTIONS, input.year),
        status,
        agedCount(input, options),
      ),
    ),
  tax: ({ input, taxableIncome }) => ({
    tax: massachusettsTaxOnTaxableIncome(taxableIncome, inYear(MASSACHUSETTS_RATES, input.year)),
    warnings: [],
  }),
  pensionBasis: {
    kind: 'pension',
    // Has to stay a function: `PRIVATE_SOURCES` is declared further down and is not yet
    // initialized while this object is being built.
    isEligible: ({ sourceKind }) => PRIVATE_SOURCES.has(sourceKind),
  },
};

/** The state's own relief for retirement income, which replaces `bucketExclusion`. */
function massachusettsRetirementDelta({ record, rows }: StateRetirementYear): StateAdjustment {
  // When the record gives public pensions no relief, their rows are dropped beforehand, so they
  // yield neither a subtraction nor a warning about missing facts.
  const publicPensionsTaxed = record.retirementPublic.kind === 'none';
  return massachusettsRetirementAdjustment(
    publicPensionsTaxed ? rows.filter((row) => !isInPublicBucket(row)) : rows,
  );
}

/**
 * Exempts military pay, railroad benefits and qualifying public pensions, and contributions to
 * private plans that the state has already taxed.
 */
export function massachusettsRetirementAdjustment(rows: readonly Row[]): StateAdjustment {
  // `withBasisLeft` hands each row what earlier rows left of the basis. Calling `untaxedOf` with
  // the full basis for every row would recover the same contributions more than once.
  return mergeLeafAdjustments(withBasisLeft(rows, untaxedOf));
}

function untaxedOf(row: Row, basisLeft: number | undefined): StateAdjustment {
  const amount = includedAmount(row);
  const { sourceKind } = row;
  // Comes first because these sources are exempt whatever is known about contributions or
  // reciprocity.
  if (isRailroadSource(row) || isMilitarySource(row)) return subtraction(amount);
  if (PRIVATE_SOURCES.has(sourceKind)) {
    const { recovery, warnings } = massachusettsPrivateBasisTaxable(amount, basisLeft);
    return subtraction(recovery, warnings);
  }
  // Has to precede the next check: this kind is not in `PUBLIC_SOURCES` and would otherwise be
  // taxed without a warning.
  if (sourceKind === 'unknownPublic') return refusal(PUBLIC_SOURCE_UNKNOWN);
  if (!PUBLIC_SOURCES.has(sourceKind)) return emptyLeafAdjustment();
  if (isExemptPublicPension(row)) return subtraction(amount);
  // Taxed silently only if the facts rule the exemption out. While they leave it open, the pension
  // is still taxed, but with a warning.
  return mayBeExempt(row) ? refusal(PUBLIC_PENSION_UNPROVEN) : emptyLeafAdjustment();
}

/**
 * Splits a private distribution into a part that recovers basis and a taxable rest, which together
 * make up `includedAmount`.
 */
export function massachusettsPrivateBasisTaxable(
  includedAmount: number,
  knownBasis: number | undefined,
): {
  readonly taxable: number;
  readonly recovery: number;
  readonly warnings: readonly StateTaxWarning[];
} {
  // An unknown basis recovers nothing and warns. A known basis of 0 also recovers nothing, but
  // without a warning.
  if (knownBasis === undefined) {
    return { taxable: includedAmount, recovery: 0, warnings: [BASIS_UNKNOWN] };
  }
  // A payment of 8,000 with 4,000 of basis left recovers 4,000 and leaves 4,000 taxable. A
  // negative basis counts as 0.
  const recovery = Math.min(includedAmount, Math.max(0, knownBasis));
  return { taxable: includedAmount - recovery, recovery, warnings: [] };
}

export function massachusettsPersonalExemption(
  figures: MassachusettsExemptionFigures,
  filingStatus: StateFilingStatus,
  age65Count: number,
): number {
  const {
    personalExemptionSingle,
    personalExemptionJoint,
    personalExemptionHoh,
    ageBlindAddition,
  } = figures;
  const ofAged = ageBlindAddition * Math.max(0, age65Count);
  switch (filingStatus) {
    case 'marriedFilingJointly':
    case 'qualifyingSurvivingSpouse':
      return personalExemptionJoint + ofAged;
    case 'headOfHousehold':
      return personalExemptionHoh + ofAged;
    // Covers single filers and married people filing separately.
    default:
      return personalExemptionSingle + ofAged;
  }
}

export function massachusettsTaxOnTaxableIncome(
  taxableIncome: number,
  { baseRate, surtaxRate, surtaxThreshold }: MassachusettsRates,
): number {
  // The base rate applies to all income and the surtax only to the part above the threshold.
  // 1,117,750 is taxed at 55,887.50 plus 400 on the excess of 10,000. Negative income gives 0.
  return (
    baseRate * Math.max(0, taxableIncome) +
    surtaxRate * Math.max(0, taxableIncome - surtaxThreshold)
  );
}

const PRIVATE_SOURCES: ReadonlySet<StateSourceKind> = new Set([
  'ordinaryPrivatePension',
  'ira',
  'employerPlan',
]);

const PUBLIC_SOURCES: ReadonlySet<StateSourceKind> = new Set([
  'stateLocalPublic',
  'federalCivilService',
  'governmentSurvivor',
]);

/**
 * Whether a public pension is exempt: a contributory one of the federal government, of
 * Massachusetts (`priorTaxState`), or of a state that exempts the pensions of Massachusetts.
 */
function isExemptPublicPension(row: Row): boolean {
  return (
    row.publicPlanContributory === true &&
    (row.sourceKind === 'federalCivilService' ||
      row.priorTaxState === 'MA' ||
      row.reciprocitySatisfied === 'true')
  );
}

/**
 * Asked only after `isExemptPublicPension` has said no. A plan known to be non-contributory is
 * settled, as is a contributory one with reciprocity `'false'`. Unknown contributions keep the
 * question open even then, and a missing `reciprocitySatisfied` counts as open as well.
 */
function mayBeExempt({ publicPlanContributory, reciprocitySatisfied }: Row): boolean {
  return (
    publicPlanContributory === undefined ||
    (publicPlanContributory && reciprocitySatisfied !== 'false')
  );
}

const BASIS_UNKNOWN: StateTaxWarning = {
  code: 'ma-basis-unknown',
  ruleId: 'ma-private-basis-recovery',
  message: 'Massachusetts private basis recovery is zero when basis is unknown.',
  missingFacts: ['knownPreviouslyTaxedBasis'],
};

const PUBLIC_PENSION_UNPROVEN: StateTaxWarning = {
  code: 'ma-public-reciprocity-unknown',
  ruleId: 'ma-public-pension-reciprocity',
  message:
    'Massachusetts public-pension exclusion withheld without proven contributory and reciprocity facts.',
  missingFacts: ['publicPlanContributory', 'reciprocitySatisfied'],
};

/**
 * Shares its code with `PUBLIC_PENSION_UNPROVEN`, so the two can be told apart only by message and
 * missing facts.
 */
const PUBLIC_SOURCE_UNKNOWN: StateTaxWarning = {
  code: 'ma-public-reciprocity-unknown',
  ruleId: 'ma-public-pension-reciprocity',
  message:
    'Massachusetts public-pension reciprocity/exclusion withheld without proven contributory/reciprocity facts.',
  missingFacts: ['reciprocitySatisfied', 'sourceKind'],
};
