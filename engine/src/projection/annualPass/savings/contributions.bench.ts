/*
 * Times the yearly calculation of contributions and employer matches for one couple, once with
 * wages for both and once with none. The two cases share the same balances and differ in nothing
 * but the wage map, so a gap between their times comes from what wages switch on.
 */
import type { BalanceAccount } from '../../../model/balanceAccounts.ts';
import { packForYear } from '../../../params/packForYear.ts';
import type { BalanceRow } from '../passState.ts';
import type { PersonYear } from '../yearFacts.ts';
import { annualContributionsAndEmployerMatch } from './contributionComputation.ts';
import { annualContributionLimits } from './contributionLimits.ts';
import type { ContributionYear } from './contributionYear.ts';

const { contributionLimits } = packForYear(2026).pack;
/**
 * Positions count: even ones get the kind `employer`, odd ones `ira`, and index 2 carries the
 * match. A type inserted before it would shift all of this.
 */
const kinds = ['cash', 'taxable', 'traditional', 'traditional', 'roth', 'roth', 'hsa'];
const balances = kinds.map((type, index) => ({
  account: {
    id: `${index}`,
    type,
    kind: index % 2 === 0 ? 'employer' : 'ira',
    ownerPersonId: index % 3 === 0 ? 'ben' : 'ann',
    annualContribution: 3_000,
    ...(index === 2 && { employerMatch: { matchPct: 50, capPctOfPay: 6 } }),
  } as BalanceAccount,
  balance: 50_000,
  costBasis: 0,
})) satisfies BalanceRow[];

/**
 * Wages of 0 give an empty map. Each flat amount then asks for 0, though the accounts still take
 * part.
 */
function yearWith(wages: number): ContributionYear {
  return {
    balances,
    year: 2030,
    startYear: 2026,
    inflFactor: 1.1,
    stateOf: () => ({ alive: true, ageAttained: 55 }) as PersonYear,
    filingStatusForYear: 'marriedFilingJointly',
    personIds: ['ann', 'ben'],
    primaryPersonId: 'ann',
    wagesByPerson: new Map(
      wages > 0
        ? [
            ['ann', wages],
            ['ben', wages],
          ]
        : [],
    ),
    limits: annualContributionLimits(contributionLimits, 1.1),
    hsaLimits: { selfOnly: 4_400, family: 8_750 },
    marketplaceMonths: new Map([
      ['ann', 12],
      ['ben', 12],
    ]),
    employerPriorElectiveByPlanKey: new Map(),
  };
}
const working = yearWith(120_000);
const retired = yearWith(0);

export const benches = {
  'contributions of a working couple': () => annualContributionsAndEmployerMatch(working),
  'contributions of a retired couple': () => annualContributionsAndEmployerMatch(retired),
};
