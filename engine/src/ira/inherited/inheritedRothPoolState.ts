import type { Plan } from '../../model/planSchema.ts';
import {
  evaluateInheritedRothDistributionTaxCharacter,
  type InheritedRothFacts,
  type InheritedRothTaxCharacter,
} from '../../tax/inheritedRothLayers.ts';

/** By what one person inherited from one decedent. A pool is replaced, never written into. */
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

/** Says how a distribution is taxed, and takes it out of its pool. What has no answer takes nothing. */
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
 * Whether a distribution is untaxed because the decedent's five years have passed, where nothing but
 * their first year is known.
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
