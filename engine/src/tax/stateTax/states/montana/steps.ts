import type { StateFilingStatus } from '../../../../params/stateFilingStatus.ts';
import { bracketTax, scheduleOf } from '../../bracketTax.ts';
import { inYear } from '../../records/byYear.ts';
import type { StateLaw } from '../../stateLaw.ts';
import type { PricedTax, StatePricing, StateTaxWarning } from '../../stateTaxTypes.ts';
import { MONTANA_LTCG, type MontanaLtcg } from './figures.ts';

export const montana: StateLaw = {
  tax: montanaTaxWithLtcg,
  factsFromReturn: ({ gains }) => ({ montanaNetTaxableLtcg: gains }),
};

/**
 * The tax with lower rates for the long-term gain. If that gain or the filing status is not known,
 * the bracket tax on all taxable income (`tax`) applies.
 */
export function montanaTaxWithLtcg(pricing: StatePricing): PricedTax {
  const { record, input, options, tax } = pricing;
  const { montanaNetTaxableLtcg, stateFilingStatus } = options.householdFacts ?? {};
  if (montanaNetTaxableLtcg === undefined || stateFilingStatus === undefined) {
    return { tax, warnings: [GAIN_UNKNOWN] };
  }
  const taxableIncome = Math.max(0, pricing.taxableIncome);
  // If deductions exceed the ordinary income, only the rest of the gain is taxed.
  const gain = Math.min(taxableIncome, Math.max(0, montanaNetTaxableLtcg));
  const ordinary = taxableIncome - gain;
  return {
    tax:
      bracketTax(scheduleOf(record, input, options), ordinary) +
      montanaLtcgTax(stateFilingStatus, ordinary, gain, inYear(MONTANA_LTCG, input.year)),
    warnings: [],
  };
}

/** MCA 15-30-2103: the gain lies on top of ordinary income; up to a threshold it is taxed less. */
export function montanaLtcgTax(
  filingStatus: StateFilingStatus,
  ordinaryTaxableIncome: number,
  netTaxableLtcg: number,
  rates: MontanaLtcg,
): number {
  const room = threshold(rates, filingStatus) - Math.max(0, ordinaryTaxableIncome);
  const gain = Math.max(0, netTaxableLtcg);
  const below = Math.min(gain, Math.max(0, room));
  return below * rates.lowerRate + (gain - below) * rates.upperRate;
}

function threshold(rates: MontanaLtcg, filingStatus: StateFilingStatus): number {
  switch (filingStatus) {
    case 'marriedFilingJointly':
    case 'qualifyingSurvivingSpouse':
      return rates.thresholdJoint;
    case 'headOfHousehold':
      return rates.thresholdHoh;
    default:
      return rates.thresholdSingle;
  }
}

const GAIN_UNKNOWN: StateTaxWarning = {
  code: 'mt-ltcg-stack-incomplete',
  ruleId: 'mt-2026-ltcg-separate-schedule',
  message: 'Montana LTCG pricing requires net taxable LTCG and full filing status.',
  missingFacts: ['montanaNetTaxableLtcg', 'stateFilingStatus'],
};
