/*
 * Measures the monthly pricing of a credit for a household of two with equal premiums and
 * benchmarks.
 */
import { acaParametersForCoverageYear } from '../../../params/lookups.ts';
import { acaEconomicPremiumByMonth } from './premiumCredit.ts';

const parameters = acaParametersForCoverageYear(2026).params;
const premiums = Array.from({ length: 12 }, () => 1_400);

export const benches = {
  'a marketplace credit by months': () =>
    acaEconomicPremiumByMonth(parameters, 2, 60_000, premiums, premiums),
};
