import type { RothConversionStrategy } from '../../../model/strategies.ts';
import { indexFederalTaxPack } from '../../../params/indexing.ts';
import type { PackFilingStatus, ParameterPack } from '../../../params/lawPack.ts';
import { acaParametersForCoverageYear } from '../../../params/lookups.ts';
import { type FederalTaxFigures, federalTaxFigures } from '../../../tax/federalIncomeTax.ts';
import { jointReturnFilingStatus } from '../../../tax/filingStatus.ts';
import type { FederalTaxInput } from '../../../tax/taxInput.ts';
import type { HealthcareExpenses } from '../healthcare/healthcareExpenses.ts';
import { acaFederalPovertyLine } from '../healthcare/premiumCredit.ts';

/** The limit up to which a year's income is filled, such as the top of a tax bracket. */
export type FillTarget = Readonly<
  Pick<Extract<RothConversionStrategy, { mode: 'fillToTarget' }>, 'target' | 'targetValue'>
>;

/** The year's tax input without the conversion or withdrawal that is to be sized. */
export interface SizingYear {
  readonly pack: ParameterPack;
  readonly taxFilingStatus: PackFilingStatus;
  /** Ordinary income may be negative here. It is raised to 0 only after the conversion is added. */
  readonly federal: FederalTaxInput;
  readonly healthcareExpenses: HealthcareExpenses;
}

export type SizedConversion =
  | { readonly ok: true; readonly amount: number }
  | {
      readonly ok: false;
      readonly reason: 'aca_nonactionable' | 'bad_target' | 'already_over_ceiling';
    };

const LEAST_SEARCH_RANGE = 1_000;
const MOST_DOUBLINGS = 30;
const MOST_HALVINGS = 60;
const SIZING_TOLERANCE = 0.01;

/** The largest taxable conversion that keeps a year's income at or below its target. */
export function sizeRothConversion(target: FillTarget, year: SizingYear): SizedConversion {
  if (target.target === 'acaCliff' && !isAcaSizable(year)) {
    return { ok: false, reason: 'aca_nonactionable' };
  }
  const ceiling = fillTargetCeiling(target, year);
  if (ceiling === null) return { ok: false, reason: 'bad_target' };
  const metric = (conversion: number) => {
    const ordinaryIncome = Math.max(0, year.federal.ordinaryIncome + conversion);
    return fillTargetMetric(target, federalTaxFigures({ ...year.federal, ordinaryIncome }), year);
  };
  const base = metric(0);
  if (base >= ceiling) return { ok: false, reason: 'already_over_ceiling' };
  let fits = 0;
  let tooMuch = Math.max(ceiling - base, LEAST_SEARCH_RANGE);
  for (let step = 0; step < MOST_DOUBLINGS && metric(tooMuch) <= ceiling; step += 1) tooMuch *= 2;
  for (let step = 0; step < MOST_HALVINGS && tooMuch - fits > SIZING_TOLERANCE; step += 1) {
    const middle = (fits + tooMuch) / 2;
    if (metric(middle) > ceiling) tooMuch = middle;
    else fits = middle;
  }
  return { ok: true, amount: fits };
}

/** The income figure that a target limits. */
export function fillTargetMetric(
  { target }: FillTarget,
  detail: Pick<FederalTaxFigures, 'taxableIncome' | 'agiBeforeFloor' | 'taxableSocialSecurity'>,
  { federal, healthcareExpenses }: Pick<SizingYear, 'federal' | 'healthcareExpenses'>,
): number {
  if (target === 'topOfBracket') return detail.taxableIncome;
  const income = detail.agiBeforeFloor + (federal.taxExemptInterest ?? 0);
  if (target !== 'acaCliff') {
    return Math.max(0, income + (federal.foreignExclusionAddback ?? 0));
  }
  const untaxedBenefits = Math.max(0, federal.ssBenefits - detail.taxableSocialSecurity);
  return income + untaxedBenefits + fixedMagiAddbacks(healthcareExpenses);
}

/**
 * The most that `fillTargetMetric` may reach. Null if there is no such limit, for example because
 * the plan names an unknown bracket.
 */
export function fillTargetCeiling(
  { target, targetValue }: FillTarget,
  year: SizingYear,
): number | null {
  const { pack, taxFilingStatus, federal } = year;
  const { inflationScale = 1 } = federal;
  switch (target) {
    case 'topOfBracket': {
      const { brackets } = indexFederalTaxPack(pack, inflationScale).federalTax;
      const ofStatus = brackets[taxFilingStatus];
      const index = ofStatus.findIndex(({ ratePct }) => ratePct === targetValue);
      return index === -1 ? null : (ofStatus[index + 1]?.lowerBound ?? null);
    }
    case 'irmaaTier': {
      const tier = pack.medicare.irmaaTiers[(targetValue ?? 0) - 1];
      const filingStatus = jointReturnFilingStatus(federal.filingStatus);
      return tier ? tier.magiOver[filingStatus] * inflationScale : null;
    }
    case 'acaCliff':
      return acaCliff(year);
    case 'fixedMagi':
      return targetValue !== null && targetValue > 0 ? targetValue : null;
  }
}

function isAcaSizable({ healthcareExpenses, federal }: SizingYear): boolean {
  const { acaActive, acaContract, acaInitialSupportCodes } = healthcareExpenses;
  return (
    acaActive &&
    acaContract !== null &&
    acaInitialSupportCodes.length === 0 &&
    !acaParametersForCoverageYear(federal.year).isStandIn
  );
}

function acaCliff({ healthcareExpenses: { acaContract }, federal }: SizingYear): number | null {
  if (acaContract === null) return null;
  const { params } = acaParametersForCoverageYear(federal.year);
  const { taxFamilyMembers, fplRegion } = acaContract;
  const povertyLine = acaFederalPovertyLine(params, taxFamilyMembers.length, fplRegion);
  return (povertyLine * params.aca.maxFplPctForCredit) / 100;
}

/**
 * What the premium tax credit counts as income in addition to the household's own return: the
 * income of dependents who have to file, and excluded foreign income.
 */
function fixedMagiAddbacks({ acaContract }: HealthcareExpenses): number {
  if (acaContract === null) return 0;
  return acaContract.taxFamilyMembers
    .filter(({ relationship, requiredToFile }) => {
      return relationship === 'dependent' && requiredToFile === 'required';
    })
    .reduce((sum, { magi }) => sum + magi, acaContract.foreignExclusionAddback.amount ?? 0);
}
