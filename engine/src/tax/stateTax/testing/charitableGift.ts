import type { StateQcdEvent } from '../../qcdEventFacts.ts';

/** 5,000 from an IRA straight to a charity, all excluded from federal income. */
export function charitableGift(facts: Partial<StateQcdEvent> = {}): StateQcdEvent {
  return {
    eventId: 'gift',
    accountId: 'ira',
    ownerPersonId: 'ann',
    directTransfer: true,
    grossIraDistribution: 5_000,
    directCharityTransfer: 5_000,
    federalExcludedAmount: 5_000,
    federalTaxableAmount: 0,
    federalBasisAllocated: 0,
    residency: 'fullYearResident',
    ...facts,
  };
}
