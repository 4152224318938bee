import type { Plan } from '../../model/planSchema.ts';
import {
  evaluateInheritedRothDistributionTaxCharacter,
  type InheritedRothFacts,
  type InheritedRothTaxCharacter,
} from '../../tax/inheritedRothLayers.ts';

/**
 * The Roth money that one person inherited from one decedent, by `inheritedRothPoolKey`. To change
 * a pool, replace its record instead of modifying it.
 */
export type InheritedRothPools = Map<InheritedRothPoolKey, InheritedRothFacts>;

export type InheritedRothPoolKey = `${string}\0${string}`;

export const inheritedRothPoolKey = (
  beneficiaryPersonId: string,
  decedentId: string,
): InheritedRothPoolKey => `${beneficiaryPersonId}\0${decedentId}`;

export function initializeInheritedRothPoolState({
  inheritedRothTaxCharacterPools = [],
}: Pick<Plan, 'inheritedRothTaxCharacterPools'>): InheritedRothPools {
  return new Map(
    inheritedRothTaxCharacterPools.map((pool) => [
      inheritedRothPoolKey(pool.beneficiaryPersonId, pool.decedentId),
      {
        beneficiaryId: pool.beneficiaryPersonId,
        decedentId: pool.decedentId,
        decedentFirstRothContributionTaxYear: pool.firstRothContributionTaxYear,
        remainingRegularContributionBasis: pool.remainingRegularContributionBasis,
        conversionLayers: pool.conversionLayers,
        priorDistributionsConsumedAmount: pool.priorDistributionsConsumedAmount,
        basisAsOfDate: pool.provenance.asOf,
      },
    ]),
  );
}

export interface InheritedRothPoolDistribution {
  readonly beneficiaryPersonId: string;
  readonly decedentId: string;
  readonly distributionCalendarYear: number;
  readonly distributionAmount: number;
}

/**
 * Determines how a distribution is taxed, and records it in its pool. If the tax cannot be
 * determined, the pool stays as it is.
 */
export function applyInheritedRothDistributionToPool(
  pools: InheritedRothPools,
  { beneficiaryPersonId, decedentId, ...distribution }: InheritedRothPoolDistribution,
): InheritedRothTaxCharacter {
  const key = inheritedRothPoolKey(beneficiaryPersonId, decedentId);
  const facts = pools.get(key);
  if (facts === undefined) return NO_POOL;
  const character = evaluateInheritedRothDistributionTaxCharacter({
    ...distribution,
    facts,
    spouseOwnerTreatmentBegun: false,
  });
  if (character.status === 'characterized') {
    const { remainingRegularContributionBasis, conversionLayers } = character;
    const { priorDistributionsConsumedAmount } = character;
    pools.set(key, {
      ...facts,
      remainingRegularContributionBasis,
      conversionLayers,
      priorDistributionsConsumedAmount,
    });
  }
  return character;
}

const NO_POOL: InheritedRothTaxCharacter = {
  status: 'unsupported',
  reason: 'unknownClockOrBasis',
  ordinaryIncome: null,
  earlyDistributionAdditionalTax: null,
  ownerRothBasisHandoff: null,
};

/**
 * Whether a distribution is untaxed because the decedent's five-year period has ended. Only the
 * first year of that period needs to be known, and the date of the evidence for it.
 */
export function isQualifiedByFirstContribution(
  firstContributionYear: number | undefined,
  evidenceAsOfDate: string | undefined,
  distributionCalendarYear: number,
  distributionAmount: number,
): boolean {
  if (firstContributionYear === undefined || evidenceAsOfDate === undefined) return false;
  const character = evaluateInheritedRothDistributionTaxCharacter({
    facts: {
      beneficiaryId: '',
      decedentId: '',
      decedentFirstRothContributionTaxYear: firstContributionYear,
      remainingRegularContributionBasis: 'unknown',
      conversionLayers: 'unknown',
      priorDistributionsConsumedAmount: 0,
      basisAsOfDate: evidenceAsOfDate,
    },
    distributionCalendarYear,
    distributionAmount,
    spouseOwnerTreatmentBegun: false,
  });
  return character.status === 'characterized' && character.qualified;
}
