import { packForYear } from '../../../../params/packForYear.ts';
import type { HealthcareExpenses } from '../../healthcare/healthcareExpenses.ts';
import type { SizingYear } from '../conversionSizing.ts';

const acaContract = {
  taxFamilyMembers: [{ relationship: 'primary' }, { relationship: 'spouse' }],
  fplRegion: 'contiguous',
  foreignExclusionAddback: { amount: 0 },
};

/** A couple with 50,000 of income in 2026, insured through a marketplace. */
export function sizingYearOf(federal: Partial<SizingYear['federal']> = {}): SizingYear {
  return {
    pack: packForYear(2026).pack,
    taxFilingStatus: 'marriedFilingJointly',
    federal: {
      year: 2026,
      filingStatus: 'marriedFilingJointly',
      ordinaryIncome: 50_000,
      capitalGains: 0,
      ssBenefits: 0,
      peopleAged65Plus: 0,
      inflationScale: 1,
      ...federal,
    },
    healthcareExpenses: {
      acaActive: true,
      acaContract,
      acaInitialSupportCodes: [],
    } as unknown as HealthcareExpenses,
  };
}
