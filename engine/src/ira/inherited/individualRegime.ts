import type { InheritedBeneficiary } from '../../model/inheritedAccount.ts';
import {
  applicableAgeAttainYears,
  type RbdComparison,
  spouseDeferralStartYear,
} from '../required/requiredBeginningDate.ts';
import {
  citationsOf,
  type InheritedRegimeClassification,
  type InheritedRegimeInput,
  type InheritedRegimeRefusal,
  needsReview,
  type RegimeDisclosure,
  TEN_YEAR_RULE,
} from './inheritedRegimeMatrix.ts';
import { AGE_OF_MAJORITY } from './regimeFactScreen.ts';

/** A sole individual beneficiary whose facts fit together. */
export interface IndividualBeneficiaryCase {
  readonly accountType: InheritedRegimeInput['accountType'];
  readonly ownerDeathYear: number;
  readonly beneficiary: InheritedBeneficiary;
  readonly beneficiaryBirthYear: number;
  /** Always `before-rbd` for a Roth account, because its owner never has to take distributions. */
  readonly rbdComparison: RbdComparison;
  readonly screened: readonly RegimeDisclosure[];
}

type Answer = InheritedRegimeClassification | InheritedRegimeRefusal;

/**
 * From this year on, SECURE 2.0 § 327 lets a spouse be treated as the employee. Its regulations are
 * proposed only.
 */
const FIRST_SPOUSE_AS_EMPLOYEE_YEAR = 2024;

export function individualRegime(individual: IndividualBeneficiaryCase): Answer {
  const { accountType, beneficiary } = individual;
  const { beneficiaryClass, edbCategory, election } = beneficiary;
  switch (edbCategory) {
    case 'surviving-spouse':
      return spouseRegime(individual);
    case 'minor-child':
    case 'disabled':
    case 'chronically-ill':
    case 'not-more-than-10-years-younger':
      return eligibleBeneficiaryRegime(individual);
    case 'none':
      return tenYearRegime(individual);
    default:
      return needsReview(
        `inherited-IRA facts do not match any supported regime row (accountType '${accountType}', beneficiaryClass '${beneficiaryClass}', edbCategory '${edbCategory}', election '${election}'); correct the beneficiary facts`,
      );
  }
}

function spouseRegime(individual: IndividualBeneficiaryCase): Answer {
  const { election, spouseUnlimitedWithdrawalRight, treatAsOwnElectionYear } =
    individual.beneficiary;
  if (election === 'ten-year-election') {
    return tenYearElected(individual, 'spouse-ten-year-elected');
  }
  if (election !== 'treat-as-own') return spouseLifeExpectancy(individual);
  if (spouseUnlimitedWithdrawalRight !== true) {
    return needsReview(
      "election 'treat-as-own' requires spouseUnlimitedWithdrawalRight true (Treas. Reg. §1.408-8(c)(1)); set spouseUnlimitedWithdrawalRight to true or choose a different election",
    );
  }
  if (treatAsOwnElectionYear === undefined) {
    return needsReview(
      "election 'treat-as-own' requires treatAsOwnElectionYear (the calendar year the spouse redesignates this account as their own IRA, Treas. Reg. §1.408-8(c)(1)-(2)); supply treatAsOwnElectionYear on or after ownerDeathYear",
    );
  }
  return regime(individual, {
    regime: 'spouse-treat-as-own-transition',
    row: 'S2',
    disclosures: ['treat-as-own-timing-gate-unverified'],
  });
}

/**
 * The rules for a spouse who stays a beneficiary: by election, or until another election is made or
 * deemed made.
 */
function spouseLifeExpectancy(individual: IndividualBeneficiaryCase): Answer {
  const { accountType, ownerDeathYear, beneficiary, rbdComparison } = individual;
  const { ownerBirthYear, ownerBirthMonth } = beneficiary;
  let isUnsettled = false;
  if (rbdComparison === 'before-rbd') {
    if (ownerBirthYear === undefined) {
      return needsReview(
        'ownerBirthYear is required for a spouse remain-beneficiary classification when death is before the RBD (the Treas. Reg. §1.401(a)(9)-3(d) commencement deferral runs to the year the owner would have attained the applicable age); supply ownerBirthYear',
      );
    }
    const attainYears = applicableAgeAttainYears(ownerBirthYear, ownerBirthMonth);
    const startYear = spouseDeferralStartYear(ownerDeathYear, ownerBirthYear, ownerBirthMonth);
    if (attainYears.some((year) => Math.max(year, ownerDeathYear + 1) !== startYear)) {
      return needsReview(
        `owner born ${ownerBirthYear} has an ambiguous applicable-age attain year (${attainYears.join(' vs ')}), so the spouse life-expectancy deferral end year under Treas. Reg. §1.401(a)(9)-3(d) cannot be settled; supply owner birth month or a settled applicable-age resolution`,
      );
    }
    isUnsettled = startYear >= FIRST_SPOUSE_AS_EMPLOYEE_YEAR;
  }
  const isElected = beneficiary.election === 'remain-beneficiary';
  const disclosures: RegimeDisclosure[] = ['successor-clock-out-of-scope'];
  if (!isElected) disclosures.push('deemed-election-risk');
  if (isUnsettled) disclosures.push('prop-reg-spouse-as-employee');
  const classification = isUnsettled ? 'unsettled' : 'settled';
  if (accountType === 'roth') {
    return regime(individual, {
      regime: 'roth-edb-life-expectancy',
      row: 'K2',
      classification,
      disclosures,
    });
  }
  return regime(individual, {
    regime: 'spouse-remain-beneficiary',
    row: isElected ? 'S1' : 'S0',
    classification,
    disclosures,
  });
}

function eligibleBeneficiaryRegime(individual: IndividualBeneficiaryCase): Answer {
  const { accountType, beneficiary, beneficiaryBirthYear } = individual;
  if (beneficiary.election === 'ten-year-election') {
    return tenYearElected(individual, 'edb-ten-year-elected');
  }
  const isRoth = accountType === 'roth';
  const majorityYear = beneficiaryBirthYear + AGE_OF_MAJORITY;
  return regime(individual, {
    regime: isRoth ? 'roth-edb-life-expectancy' : 'edb-life-expectancy',
    row: isRoth ? 'K2' : 'R3',
    disclosures: ['successor-clock-out-of-scope'],
    ...(beneficiary.edbCategory === 'minor-child' && {
      finalDeadlineYear: majorityYear + TEN_YEAR_RULE,
      minorMajorityYear: majorityYear,
    }),
  });
}

function tenYearElected(
  individual: IndividualBeneficiaryCase,
  name: 'spouse-ten-year-elected' | 'edb-ten-year-elected',
): Answer {
  return regime(individual, {
    regime: name,
    row: name === 'spouse-ten-year-elected' ? 'S3' : 'R3a',
    classification: 'unsettled',
    disclosures: ['ira-agreement-election'],
    finalDeadlineYear: individual.ownerDeathYear + TEN_YEAR_RULE,
  });
}

function tenYearRegime(individual: IndividualBeneficiaryCase): Answer {
  const { accountType, rbdComparison, ownerDeathYear } = individual;
  const finalDeadlineYear = ownerDeathYear + TEN_YEAR_RULE;
  if (accountType === 'roth') {
    return regime(individual, { regime: 'roth-ten-year-no-annual', row: 'K1', finalDeadlineYear });
  }
  return rbdComparison === 'before-rbd'
    ? regime(individual, { regime: 'ten-year-no-annual', row: 'R2', finalDeadlineYear })
    : regime(individual, { regime: 'ten-year-with-annual-rmds', row: 'R1', finalDeadlineYear });
}

function regime(
  { accountType, beneficiary, rbdComparison, screened }: IndividualBeneficiaryCase,
  {
    regime: name,
    row,
    classification = 'settled',
    disclosures = [],
    ...years
  }: Pick<InheritedRegimeClassification, 'regime' | 'row'> &
    Partial<
      Pick<
        InheritedRegimeClassification,
        'classification' | 'disclosures' | 'finalDeadlineYear' | 'minorMajorityYear'
      >
    >,
): InheritedRegimeClassification {
  const isTaxabilityOpen = accountType === 'roth' && beneficiary.roth5YearStartYear === undefined;
  return {
    kind: 'regime',
    regime: name,
    row,
    classification,
    rbdComparison,
    citations: citationsOf(row),
    disclosures: [
      ...screened,
      ...disclosures,
      ...(isTaxabilityOpen ? (['roth-taxability-needs-review'] as const) : []),
    ],
    ...years,
  };
}
