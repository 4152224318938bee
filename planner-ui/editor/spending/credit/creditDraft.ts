import type {
  AcaCharacterizedAmount,
  AcaStatedYearContract,
  AcaYearContractAssertions,
} from '#engine/model/acaYearContracts.ts';
import type { CreditRun } from './creditRuns.ts';

/** Credit details while they are entered. The plan changes only when the user records them. */
export interface CreditDraft {
  readonly firstYear: number;
  readonly lastYear: number;
  readonly premiumBasis: 'premiumField' | 'stated';
  readonly taxExemptInterest: DraftAmount;
  readonly foreignExclusionAddback: DraftAmount;
  readonly assertions: AcaYearContractAssertions;
  /** Null for the region of the state of residence. */
  readonly fplRegion: AcaStatedYearContract['fplRegion'] | null;
  readonly dependents: readonly DraftDependent[];
  /** By person, for each month from January on. */
  readonly premiums: Readonly<Record<string, readonly MonthlyPremium[]>>;
}

export interface DraftAmount {
  /** Empty if the question is not answered yet. */
  readonly state: AcaCharacterizedAmount['state'] | '';
  readonly amount: number | null;
}

export interface DraftDependent {
  readonly personId: string;
  readonly requiredToFile: 'required' | 'notRequired' | 'unknown';
  readonly magi: number | null;
}

export interface MonthlyPremium {
  readonly premium: number;
  /** The premium of the second-lowest-cost silver plan. */
  readonly benchmark: number;
}

const NOTHING_RULED_OUT: AcaYearContractAssertions = {
  coverageEligibility: 'unsupported',
  form8814: 'unsupported',
  specialAllocation: 'unsupported',
  marriedFilingSeparatelyException: 'unsupported',
  selfEmployedHealthInsuranceDeduction: 'unsupported',
  otherMaterialFacts: 'unsupported',
};

const UNANSWERED: DraftAmount = { state: '', amount: null };

/**
 * An empty draft for the first consecutive years of `missingYears`, or for `startYear` if there are
 * none.
 */
export function newCreditDraft(missingYears: readonly number[], startYear: number): CreditDraft {
  const [firstYear = startYear] = missingYears;
  const lastYear = missingYears.findLast((year, index) => year === firstYear + index) ?? firstYear;
  return {
    firstYear,
    lastYear,
    premiumBasis: 'premiumField',
    taxExemptInterest: UNANSWERED,
    foreignExclusionAddback: UNANSWERED,
    assertions: NOTHING_RULED_OUT,
    fplRegion: null,
    dependents: [],
    premiums: {},
  };
}

export function creditDraftOf({ firstYear, lastYear, contract }: CreditRun): CreditDraft {
  const { taxExemptInterest, foreignExclusionAddback, assertions } = contract;
  const draft: CreditDraft = {
    ...newCreditDraft([], firstYear),
    lastYear,
    taxExemptInterest,
    foreignExclusionAddback,
    assertions,
  };
  if (contract.premiumBasis === 'premiumField') return draft;
  return {
    ...draft,
    premiumBasis: 'stated',
    fplRegion: contract.fplRegion,
    dependents: contract.taxFamilyMembers.filter(
      ({ relationship }) => relationship === 'dependent',
    ),
    premiums: Object.fromEntries(
      contract.coveredMembers.map((member) => [
        member.personId,
        member.enrollmentPremiumByMonth.map((premium, month) => ({
          premium,
          benchmark: member.slcspBenchmarkPremiumByMonth[month] ?? 0,
        })),
      ]),
    ),
  };
}
