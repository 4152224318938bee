import type { RothAccount, TraditionalAccount } from '../../model/balanceAccounts.ts';
import { planDollarsMoveNoLedgerCent } from '../../model/exactCents.ts';
import type { InheritedAccount } from '../../model/inheritedAccount.ts';
import { formatCivilDate, isCivilIsoDate } from '../../params/civilDates.ts';
import type { ParameterPack } from '../../params/lawPack.ts';
import { rmdApplicablePlanForAccount } from '../required/applicablePlan.ts';
import { rmdShortfallObligationId } from '../required/rmdShortfallExcise.ts';
import { inheritedFiveYearFacts } from './fiveYearRule.ts';
import type { InheritedClass } from './inheritedClasses.ts';
import {
  coordinateInheritedDeadlineAnnualRuntime,
  type InheritedDeadlineAssessment,
} from './inheritedDeadline.ts';
import { inheritedForcedAmount } from './inheritedForcedAmount.ts';
import type { InheritedRegime, RefusalKey, RegimeMatrixRow } from './inheritedRegimeMatrix.ts';
import {
  type DivisorArm,
  type InheritedRequirementEvidence,
  inheritedRequirementForYear,
} from './inheritedRequirement.ts';

export interface InheritedYear {
  readonly year: number;
  readonly startYear: number;
  readonly pack: ParameterPack;
  readonly primaryPersonId: string;
  readonly startOfYearBalance: ReadonlyMap<string, number>;
  readonly inheritedClasses: ReadonlyMap<string, InheritedClass>;
  readonly stateOf: (personId: string) => {
    readonly alive: boolean;
    readonly ageAttained: number;
  };
  readonly isOwnersThisYear: (account: TraditionalAccount | RothAccount) => boolean;
  /**
   * Accounts that become a spouse's own this year, if the owner died in an earlier one. The spouse
   * takes an owner's distribution from them instead of a beneficiary's.
   */
  readonly electionYearAccountIds: ReadonlySet<string>;
}

/** What an inherited account had to distribute in a year, what it did, and by which rules. */
export interface InheritedAccountEvidence {
  readonly accountId: string;
  readonly ownerPersonId: string;
  readonly regime: InheritedRegime | RefusalKey;
  readonly matrixRow: RegimeMatrixRow;
  readonly classification?: 'settled' | 'unsettled';
  readonly refusalReason?: string;
  readonly refusalCode?: string;
  readonly requirementKind: InheritedRequirementEvidence['kind'] | 'legacy';
  readonly requiredAmount: number;
  readonly executedRequiredAmount: number;
  /** Withdrawn because the household needed it. */
  readonly voluntaryAmount: number;
  readonly divisor?: number;
  readonly divisorArm?: DivisorArm;
  readonly noticeWaived?: boolean;
  readonly limitation?: string;
  readonly finalDeadlineYear?: number;
  readonly disclosures: readonly string[];
  readonly citations: readonly string[];
}

export interface InheritedAccountYear {
  readonly account: InheritedPlanAccount;
  readonly inherited: Readonly<InheritedAccount>;
  readonly evidence: InheritedAccountEvidence;
  /**
   * The assessment of a year for which the household itself stated the distributions. No money
   * moves for it.
   */
  readonly completed?: InheritedDeadlineAssessment;
}

type InheritedPlanAccount = TraditionalAccount | RothAccount;

const NOTHING_REQUIRED = {
  requirementKind: 'none',
  requiredAmount: 0,
  executedRequiredAmount: 0,
  voluntaryAmount: 0,
} as const;

const SUCCESSOR_CLOCK = 'successor-clock-out-of-scope';
const UNRESOLVED_YEAR_OF_DEATH = 'pre-horizon-year-of-death-rmd-unresolved';
/** The SECURE Act's rules apply if the owner died in this year or later. */
const SECURE_ACT_YEAR = 2020;

/** What an inherited account must distribute this year. */
export function inheritedAccountYear(
  year: InheritedYear,
  account: InheritedPlanAccount,
  inherited: Readonly<InheritedAccount>,
  balance: number,
): InheritedAccountYear | null {
  const cached = year.inheritedClasses.get(account.id);
  if (cached === undefined) return null;
  const about = { account, inherited };
  const { alive } = year.stateOf(cached.ownerPersonId);
  if (!alive) return { ...about, evidence: afterTheBeneficiary(cached, inherited) };
  if (year.isOwnersThisYear(account)) return { ...about, evidence: ownedBySpouse(year, cached) };
  if (inherited.completedDeadlineObservation?.taxYear === year.year) {
    return reconciledYear(year, cached, account, inherited);
  }
  const { primary } = cached;
  if (primary.kind === 'refusal' && primary.row === 'X3') {
    const { refusal: regime, row: matrixRow, reason: refusalReason, citations } = primary;
    const evidence: InheritedAccountEvidence = {
      ...identityOf(cached),
      regime,
      matrixRow,
      ...NOTHING_REQUIRED,
      refusalReason,
      ...(cached.refusalCode !== undefined && { refusalCode: cached.refusalCode }),
      limitation: 'non-designated-schedule-not-established',
      disclosures: [],
      citations,
    };
    return { ...about, evidence };
  }
  return { ...about, evidence: scheduledYear(year, cached, inherited, balance) };
}

const identityOf = ({ accountId, ownerPersonId }: InheritedClass) => ({ accountId, ownerPersonId });

function afterTheBeneficiary(
  cached: InheritedClass,
  { ownerDeathYear }: InheritedAccount,
): InheritedAccountEvidence {
  const { primary } = cached;
  const earlierReason = primary.kind === 'refusal' ? primary.reason : 'pre-SECURE inherited regime';
  return {
    ...identityOf(cached),
    ...regimeOf(cached),
    refusalReason:
      ownerDeathYear >= SECURE_ACT_YEAR
        ? 'beneficiary death starts the successor 10-year clock (IRC §401(a)(9)(H)(iii); Treas. Reg. §1.401(a)(9)-5(e)(3); matrix X2); successor schedules are out of scope'
        : `${earlierReason}; the modeled beneficiary has died and successor schedules for this pre-SECURE legacy path are out of scope`,
    refusalCode: SUCCESSOR_CLOCK,
    ...NOTHING_REQUIRED,
    disclosures: [SUCCESSOR_CLOCK],
    citations: primary.citations,
  };
}

function regimeOf({
  primary,
}: InheritedClass): Pick<InheritedAccountEvidence, 'regime' | 'matrixRow' | 'classification'> {
  return primary.kind === 'refusal'
    ? { regime: primary.refusal, matrixRow: primary.row }
    : {
        regime: primary.regime,
        matrixRow: primary.row,
        classification: primary.classification,
      };
}

function ownedBySpouse(year: InheritedYear, cached: InheritedClass): InheritedAccountEvidence {
  const { primary } = cached;
  return {
    ...identityOf(cached),
    regime: 'spouse-treat-as-own-transition',
    matrixRow: 'S2',
    ...(primary.kind === 'regime' && { classification: primary.classification }),
    ...NOTHING_REQUIRED,
    ...(hasUnresolvedYearOfDeath(year, cached) && { limitation: UNRESOLVED_YEAR_OF_DEATH }),
    disclosures: primary.kind === 'regime' ? primary.disclosures : [],
    citations: primary.citations,
  };
}

const hasUnresolvedYearOfDeath = (
  { year, startYear }: InheritedYear,
  { preHorizonYearOfDeathRmdUnresolved }: InheritedClass,
): boolean => year === startYear && preHorizonYearOfDeathRmdUnresolved;

function reconciledYear(
  year: InheritedYear,
  cached: InheritedClass,
  account: InheritedPlanAccount,
  inherited: Readonly<InheritedAccount>,
): InheritedAccountYear {
  const completed = assessReconciledYear(year, account, inherited);
  const isRefused = completed.status === 'refusal';
  const evidence: InheritedAccountEvidence = {
    ...identityOf(cached),
    regime: 'non-designated-five-year',
    matrixRow: 'X3',
    ...NOTHING_REQUIRED,
    requiredAmount: isRefused ? 0 : completed.requiredAmount,
    ...(isRefused && { limitation: completed.reason }),
    disclosures: ['completed-deadline-observation-no-cash-replay'],
    citations: ['26 CFR 54.4974-1(e)', 'IRC 4974(a), (e)'],
  };
  return { account, inherited, evidence, completed };
}

function assessReconciledYear(
  { year: taxYear, primaryPersonId }: InheritedYear,
  account: InheritedPlanAccount,
  inherited: Readonly<InheritedAccount>,
): InheritedDeadlineAssessment {
  const facts = inheritedFiveYearFacts(inherited);
  const observation = inherited.completedDeadlineObservation;
  const yearEnd = formatCivilDate({ year: taxYear, month: 12, day: 31 });
  if (
    facts === undefined ||
    observation === undefined ||
    observation.legalDistributionDeadline !== yearEnd ||
    !isCivilIsoDate(observation.observedAsOfDate) ||
    observation.observedAsOfDate < yearEnd ||
    !isCivilIsoDate(observation.provenance.asOf) ||
    observation.provenance.asOf < observation.observedAsOfDate ||
    observation.provenance.source.trim() === ''
  ) {
    return { status: 'refusal', reason: 'completedDeadlineObservationIncomplete' };
  }
  const applicablePlan = rmdApplicablePlanForAccount(account, primaryPersonId);
  return coordinateInheritedDeadlineAnnualRuntime({
    ...observation,
    facts,
    taxYear,
    applicablePlan,
    obligationId: rmdShortfallObligationId(applicablePlan, taxYear),
  });
}

function scheduledYear(
  year: InheritedYear,
  cached: InheritedClass,
  inherited: Readonly<InheritedAccount>,
  balance: number,
): InheritedAccountEvidence {
  const { take, ...required } =
    cached.schedule === undefined
      ? approximatedRequirement(year, cached, inherited, balance)
      : classifiedRequirement(year, cached.schedule, cached, inherited, balance);
  const isTaken =
    take > 0 &&
    !planDollarsMoveNoLedgerCent(take) &&
    !year.electionYearAccountIds.has(cached.accountId);
  return {
    ...identityOf(cached),
    ...(cached.refusalReason !== undefined && { refusalReason: cached.refusalReason }),
    ...(cached.refusalCode !== undefined && { refusalCode: cached.refusalCode }),
    ...required,
    executedRequiredAmount: isTaken ? take : 0,
    voluntaryAmount: 0,
    ...(hasUnresolvedYearOfDeath(year, cached) && { limitation: UNRESOLVED_YEAR_OF_DEATH }),
  };
}

type RequiredThisYear = Omit<
  InheritedAccountEvidence,
  'accountId' | 'ownerPersonId' | 'executedRequiredAmount' | 'voluntaryAmount'
> & { readonly take: number };

function approximatedRequirement(
  year: InheritedYear,
  cached: InheritedClass,
  inherited: Readonly<InheritedAccount>,
  balance: number,
): RequiredThisYear {
  const take = inheritedForcedAmount({
    ...inherited,
    pack: year.pack,
    year: year.year,
    balance,
    startBalance: year.startOfYearBalance.get(cached.accountId) ?? 0,
    beneficiaryAge: year.stateOf(cached.ownerPersonId).ageAttained,
  });
  const { primary } = cached;
  return {
    take,
    ...(primary.kind === 'refusal'
      ? { regime: primary.refusal, matrixRow: primary.row }
      : { regime: 'needs-review', matrixRow: 'X5' }),
    requirementKind: 'legacy',
    requiredAmount: take,
    disclosures: [],
    citations: primary.citations,
  };
}

function classifiedRequirement(
  { pack, year, startOfYearBalance }: InheritedYear,
  schedule: NonNullable<InheritedClass['schedule']>,
  { accountId, isS2 }: InheritedClass,
  inherited: Readonly<InheritedAccount>,
  balance: number,
): RequiredThisYear {
  const { beneficiary } = inherited;
  const requirement = inheritedRequirementForYear({
    pack,
    year,
    classification: schedule,
    inherited:
      isS2 && beneficiary
        ? { ...inherited, beneficiary: { ...beneficiary, election: 'none' } }
        : inherited,
    priorYearEndBalance: startOfYearBalance.get(accountId) ?? 0,
  });
  const { year: _, kind, requiredAmount, citations, ...details } = requirement;
  const { regime, row, classification, finalDeadlineYear, disclosures } = schedule;
  const due = kind === 'final-sweep' ? balance : Math.min(requiredAmount, balance);
  return {
    take: kind === 'none' || details.noticeWaived === true ? 0 : due,
    regime,
    matrixRow: row,
    classification,
    requirementKind: kind,
    requiredAmount,
    ...details,
    ...(finalDeadlineYear !== undefined && { finalDeadlineYear }),
    disclosures,
    citations,
  };
}
