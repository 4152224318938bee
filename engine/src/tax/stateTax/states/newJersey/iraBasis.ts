import { isNonNegativeNumber } from '../../../amounts.ts';
import type { NjIraOwnerPool } from '../../../hsaAndNjIraYearFacts.ts';
import type { StateBasisPool } from '../../../taxComputation.ts';
import { refusal, subtraction } from '../../stateAdjustment.ts';
import type { StateAdjustment, StateTaxWarning } from '../../stateTaxTypes.ts';

/** If the worksheet cannot be worked out, both amounts are missing, and a warning says why. */
export interface NewJerseyWorksheetC extends StateAdjustment {
  readonly stateTaxableIraAmount?: number;
  readonly basisRecovered?: number;
}

/** Sums of the same amounts in another order may differ in the last bits. */
const NOISE = 1e-9;

/**
 * How much of an owner's IRA distributions New Jersey taxes. Contributions that it taxed when they
 * were made are not taxed again.
 */
export function newJerseyWorksheetCTaxableAmount({
  pool,
  correspondingGrossDistributions,
}: {
  readonly pool: NjIraOwnerPool;
  readonly correspondingGrossDistributions: number;
}): NewJerseyWorksheetC {
  const corresponding = Math.max(0, correspondingGrossDistributions);
  const { december31IraValue, allAnnualDistributions, exemptObligationIncome: exempt = 0 } = pool;
  const { unrecoveredNjTaxedContributions: contributions, fullLiquidation } = pool;
  if (pool.annualInputsComplete === false) return refusal(INPUTS_INCOMPLETE);
  if (!isNonNegativeNumber(exempt)) return refusal(EXEMPT_INCOME_INVALID);
  if (!isNonNegativeNumber(december31IraValue) || !isNonNegativeNumber(allAnnualDistributions)) {
    return refusal(VALUE_INVALID);
  }
  if (!contributions.known) return refusal(BASIS_UNKNOWN);
  const unrecovered = Math.max(0, contributions.amount);
  const totalValue = december31IraValue + allAnnualDistributions;
  if (unrecovered > totalValue + NOISE) return refusal(BASIS_INCONSISTENT);
  if (corresponding > allAnnualDistributions + NOISE) return refusal(DISTRIBUTIONS_INCONSISTENT);
  if (fullLiquidation === true && december31IraValue !== 0) return refusal(NOT_LIQUIDATED);

  if (fullLiquidation === true) {
    const share = allAnnualDistributions === 0 ? 0 : corresponding / allAnnualDistributions;
    const recovered = Math.min(unrecovered, allAnnualDistributions) * share;
    return worksheet(corresponding - recovered - exempt * share, recovered);
  }
  if (totalValue === 0) return worksheet(0, 0);
  const taxablePool = Math.max(0, totalValue - unrecovered - exempt);
  return worksheet(
    (corresponding * taxablePool) / totalValue,
    (corresponding * unrecovered) / totalValue,
  );
}

function worksheet(taxable: number, recovered: number): NewJerseyWorksheetC {
  return {
    ...subtraction(0),
    stateTaxableIraAmount: Math.max(0, taxable),
    basisRecovered: Math.max(0, recovered),
  };
}

/**
 * For each owner, the IRA contributions that New Jersey has already taxed, and how much of them the
 * year used up.
 */
export function newJerseyIraBasisPools(pools: readonly NjIraOwnerPool[]): StateBasisPool[] {
  return pools.map((pool) => {
    const { ownerPersonId, unrecoveredNjTaxedContributions: unrecovered } = pool;
    const { basisRecovered, warnings } = newJerseyWorksheetCTaxableAmount({
      pool,
      correspondingGrossDistributions: pool.allAnnualDistributions,
    });
    if (!unrecovered.known || warnings.length > 0 || basisRecovered === undefined) {
      return { state: 'NJ', ownerPersonId, status: 'incomplete' };
    }
    const openingBasis = Math.max(0, unrecovered.amount);
    const basisConsumed = Math.min(openingBasis, basisRecovered);
    return {
      state: 'NJ',
      ownerPersonId,
      status: 'complete',
      openingBasis,
      basisConsumed,
      closingBasis: openingBasis - basisConsumed,
    };
  });
}

const worksheetWarning = (
  code: string,
  message: string,
  ...missingFacts: string[]
): StateTaxWarning => ({ code, ruleId: 'state-direct-qcd-conformity', message, missingFacts });

const INPUTS_INCOMPLETE = worksheetWarning(
  'nj-ira-annual-inputs-incomplete',
  'New Jersey annual IRA pool does not reconcile with actual annual distributions.',
  'allAnnualDistributions',
  'annualInputsComplete',
);
const EXEMPT_INCOME_INVALID = worksheetWarning(
  'nj-qcd-pool-invalid',
  'New Jersey IRA Worksheet C pool rejected: exempt-obligation income must be finite and nonnegative.',
  'exemptObligationIncome',
);
const VALUE_INVALID = worksheetWarning(
  'nj-qcd-pool-invalid',
  'New Jersey IRA Worksheet C pool rejected: December 31 value and annual distributions must be finite and nonnegative.',
  'december31IraValue',
  'allAnnualDistributions',
);
const BASIS_UNKNOWN = worksheetWarning(
  'nj-qcd-basis-unknown',
  'New Jersey QCD/IRA taxable component incomplete: unrecovered NJ contribution basis is unknown; no fabricated addition.',
  'unrecoveredNjTaxedContributions',
  'njIraBasisPool',
);
const BASIS_INCONSISTENT = worksheetWarning(
  'nj-qcd-pool-inconsistent',
  'New Jersey IRA Worksheet C pool rejected: unrecovered basis exceeds total value or totals are inconsistent.',
  'unrecoveredNjTaxedContributions',
  'december31IraValue',
  'allAnnualDistributions',
);
const DISTRIBUTIONS_INCONSISTENT = worksheetWarning(
  'nj-qcd-pool-inconsistent',
  'New Jersey IRA Worksheet C pool rejected: corresponding distributions exceed the annual distribution total.',
  'allAnnualDistributions',
  'correspondingGrossDistributions',
);
const NOT_LIQUIDATED = worksheetWarning(
  'nj-ira-liquidation-inconsistent',
  'A fully liquidated IRA owner pool cannot retain a December 31 value.',
  'december31IraValue',
  'fullLiquidation',
);
