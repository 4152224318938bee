/*
 * Decides which retirement income Kansas exempts and which charitable gifts it adds back. Each
 * relieved row is judged by itself: railroad pay is subtracted at once, sources that no named
 * system can pay get nothing, and the rest depend on a plan code found in the year's list. Where a
 * deciding fact is absent, the row yields a refusal that carries a warning, not a silent zero. The
 * row results are then merged into one adjustment.
 */
import type { PensionStateEligibility } from '../../../../model/pensionStateEligibility.ts';
import type { StateSourceKind } from '../../../pensionSourceKinds.ts';
import type { StateQcdEvent } from '../../../qcdEventFacts.ts';
import type { RetirementDistributionFact } from '../../../retirementDistributionFacts.ts';
import { includedAmount, isRailroadSource, RAILROAD_KINDS } from '../../distributionRows.ts';
import { relievedRows } from '../../neutralizedRules.ts';
import { inYear } from '../../records/byYear.ts';
import {
  addition,
  emptyLeafAdjustment,
  mergeLeafAdjustments,
  refusal,
  subtraction,
} from '../../stateAdjustment.ts';
import type { StateLaw } from '../../stateLaw.ts';
import type { StateAdjustment, StateRetirementYear, StateTaxWarning } from '../../stateTaxTypes.ts';
import { KANSAS_NAMED_PLAN_CODES } from './figures.ts';

type Row = RetirementDistributionFact;

export const kansas: StateLaw = {
  retirement: kansasRetirementDelta,
  subtractsRailroad: RAILROAD_KINDS,
  creditedGift: kansasCreditedGift,
  largestPensionSystem: 'KPERS',
};

/** The state's own relief for retirement income, which replaces `bucketExclusion`. */
function kansasRetirementDelta({ record, rows, year }: StateRetirementYear): StateAdjustment {
  // The codes are looked up for the tax year, so a change in the statute belongs in the yearly
  // table and not in this logic.
  return mergeLeafAdjustments(
    relievedRows(record.retirementPublic, rows).map((row) =>
      kansasNamedPlanExclusion(row, inYear(KANSAS_NAMED_PLAN_CODES, year)),
    ),
  );
}

/** Exempts railroad benefits and the pensions of the systems that K.S.A. 79-32,117(c) names. */
export function kansasNamedPlanExclusion(
  row: Row,
  namedPlanCodes: readonly string[],
): StateAdjustment {
  const amount = includedAmount(row);
  // Railroad rows leave before the plan code is looked at, so they are exempt without one.
  if (isRailroadSource(row)) return subtraction(amount);
  const { sourceKind, qualifiedPlanType } = row;
  const fromEmployerPlan = sourceKind === 'employerPlan';
  if (fromEmployerPlan) {
    // These rows have nothing to exempt whatever their code, so they end here without a warning. A
    // 403(b) or a missing plan type goes on, because either may be the Washburn plan.
    if (amount === 0 || PLAN_TYPES_OF_NO_NAMED_SYSTEM.has(qualifiedPlanType)) {
      return emptyLeafAdjustment();
    }
  } else if (!SOURCES_OF_NAMED_SYSTEMS.has(sourceKind)) return emptyLeafAdjustment();

  // Only a retiree's own military pay implies its system. A military survivor's pension without a
  // code stays undecided and is refused below, and a code given on the row wins over the fallback.
  const planCode =
    row.planSystemCode ?? (sourceKind === 'militaryRetirement' ? MILITARY_PLAN : undefined);
  // An unknown public source is refused even with a listed code such as KPERS, since the code
  // alone does not prove who pays.
  if (planCode === undefined || sourceKind === 'unknownPublic') {
    return refusal(kansasPlanCodeWarning(row));
  }
  // An employer plan needs the Washburn code in particular: KPERS exempts a stateLocalPublic
  // pension of 9,000 in full, but gives 0 on an employerPlan row.
  const exempt =
    namedPlanCodes.includes(planCode) &&
    (!fromEmployerPlan || planCode === WASHBURN_UNIVERSITY_PLAN);
  return exempt ? subtraction(amount) : emptyLeafAdjustment();
}

/**
 * Must also appear in KANSAS_NAMED_PLAN_CODES, or military pay without a code would stop being
 * exempt.
 */
const MILITARY_PLAN = 'US-MILITARY';

/** The one employer plan among the named systems: a 403(b). */
const WASHBURN_UNIVERSITY_PLAN = 'KS-WASHBURN-403B';

/**
 * Any plan type outside this set, undefined included, still needs a plan code before an employer
 * plan can be settled.
 */
const PLAN_TYPES_OF_NO_NAMED_SYSTEM: ReadonlySet<PensionStateEligibility['qualifiedPlanType']> =
  new Set(['401a', '401k', '457b']);

/**
 * unknownPublic belongs here so that it reaches the refusal; left out, it would end as zero relief
 * with no warning.
 */
const SOURCES_OF_NAMED_SYSTEMS: ReadonlySet<StateSourceKind> = new Set([
  'militaryRetirement',
  'militarySurvivor',
  'federalCivilService',
  'stateLocalPublic',
  'governmentSurvivor',
  'unknownPublic',
]);

/** A gift that earned one of the charitable credits listed in K.S.A. 79-32,117 is added back. */
export function kansasCreditedGift({
  kansasCoveredCharitableCreditClaimed: isCredited,
  federalExcludedAmount,
}: StateQcdEvent): StateAdjustment {
  // Must precede the addition, where undefined would count as no credit and the gift would go
  // untaxed without a warning.
  if (isCredited === undefined) return refusal(CREDIT_UNKNOWN);
  // The floor at zero keeps a negative excluded amount from turning the add-back into a
  // subtraction.
  return addition(isCredited ? Math.max(0, federalExcludedAmount) : 0);
}

export function kansasPlanCodeWarning(row: Row): StateTaxWarning {
  return {
    code: 'ks-plan-code-unknown',
    ruleId: 'ks-stat-79-32-117-public-pension-exclusion',
    ...missingPlanFacts(row),
  };
}

/**
 * Branches follow the order of doubt: source first, then plan code, then plan type. Each list
 * names the facts that could settle the row, so it must change along with the tests in
 * kansasNamedPlanExclusion.
 */
function missingPlanFacts({
  sourceKind,
  qualifiedPlanType,
  planSystemCode,
}: Row): Pick<StateTaxWarning, 'message' | 'missingFacts'> {
  if (sourceKind === 'unknownPublic') {
    return {
      message:
        'Kansas named-plan exclusion fails closed for a public pension of unknown source; the source decides whether a named system can pay it.',
      missingFacts:
        planSystemCode === undefined ? ['sourceKind', 'planSystemCode'] : ['sourceKind'],
    };
  }
  if (sourceKind !== 'employerPlan') {
    return {
      message: 'Kansas named-plan exclusion fails closed without a statutory planSystemCode.',
      missingFacts: ['planSystemCode'],
    };
  }
  if (qualifiedPlanType === '403b') {
    return {
      message:
        "Kansas named-plan exclusion fails closed for a 403(b), which may be Washburn University's plan, without a statutory planSystemCode.",
      missingFacts: ['planSystemCode'],
    };
  }
  // Either fact can settle this case: the plan code decides directly, and a 401(a), 401(k) or
  // 457(b) type rules the exemption out.
  return {
    message:
      "Kansas named-plan exclusion fails closed for an employer plan that may be Washburn University's 403(b) without a statutory planSystemCode or a 401(k), 401(a) or 457(b) plan type.",
    missingFacts: ['planSystemCode', 'qualifiedPlanType'],
  };
}

const CREDIT_UNKNOWN: StateTaxWarning = {
  code: 'ks-qcd-charitable-credit-unknown',
  ruleId: 'ks-qcd-charitable-credit-adjustment',
  message: 'Kansas QCD treatment is incomplete until covered charitable-credit use is known.',
  missingFacts: ['kansasCoveredCharitableCreditClaimed'],
};
