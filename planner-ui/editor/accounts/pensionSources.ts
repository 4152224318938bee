import {
  type PensionSourceKind,
  type PensionStateEligibility,
  pensionSourceKindSchema,
} from '#engine/model/pensionStateEligibility.ts';
import type { Option } from '../../kit/option.ts';
import { US_STATES } from '../../kit/usStates.ts';

const SOURCE_LABELS: Readonly<Record<PensionSourceKind, string>> = {
  private: 'Private pension',
  public: 'Public pension',
  ordinaryPrivatePension: 'Pension from a private employer',
  ira: 'IRA',
  employerPlan: 'Employer plan such as a 401(k), 403(b) or 457(b)',
  militaryRetirement: 'Military retired pay',
  militarySurvivor: 'Military survivor benefit',
  federalCivilService: 'Federal civil service pension',
  stateLocalPublic: 'State or local government pension',
  railroadTier1: 'Railroad Tier I, the part on Form RRB-1099-R',
  railroadTier2: 'Railroad Tier II',
  railroadRetirementAct: 'Other benefit under the Railroad Retirement Act',
  governmentSurvivor: 'Other government survivor benefit',
  unknownPublic: 'Public pension of unknown kind',
  unknownPrivate: 'Private pension of unknown kind',
};

/** The label of a pension's source. Undefined means that no source is recorded. */
export function pensionSourceLabel(source: PensionSourceKind | undefined): string {
  return source === undefined ? 'Not recorded' : SOURCE_LABELS[source];
}

/** Whether the source is from an older plan, which knew only public and private pensions. */
export function isPensionSourceLegacy(source: PensionSourceKind | undefined): boolean {
  return source === 'public' || source === 'private';
}

/** Whether it is still open what exactly pays the pension. */
export function isPensionSourceUnconfirmed(source: PensionSourceKind | undefined): boolean {
  return isUnknown(source) || isPensionSourceLegacy(source);
}

/**
 * Whether to ask for the facts that states need. False while the pension's source is missing or of
 * unknown kind.
 */
export function pensionSourceNeedsEligibilityDetails(
  source: PensionSourceKind | undefined,
): boolean {
  return !isUnknown(source);
}

function isUnknown(source: PensionSourceKind | undefined): boolean {
  return source === undefined || source === 'unknownPublic' || source === 'unknownPrivate';
}

export const PENSION_SOURCE_OPTIONS: readonly Option<PensionSourceKind>[] =
  pensionSourceKindSchema.options
    .filter((source) => !isPensionSourceLegacy(source))
    .map((source) => ({ value: source, label: SOURCE_LABELS[source] }));

/** The options for a fact. The empty value means that nothing is recorded. */
type FactOptions<Fact extends keyof PensionStateEligibility> = readonly Option<
  Extract<PensionStateEligibility[Fact], string> | ''
>[];

const NOT_RECORDED = { value: '', label: 'Unknown (not recorded)' } as const;

/**
 * Records that the fact could not be found out. If nothing is recorded, the plan may infer the
 * fact: the reason for a distribution, for example, from who receives it.
 */
const UNKNOWN = { value: 'unknown', label: 'Unknown' } as const;

export const QUALIFIED_PLAN_TYPE_OPTIONS: FactOptions<'qualifiedPlanType'> = [
  NOT_RECORDED,
  { value: '401a', label: '401(a) pension plan' },
  { value: '401k', label: '401(k)' },
  { value: '403b', label: '403(b)' },
  { value: '457b', label: '457(b)' },
  { value: 'ira', label: 'IRA' },
  { value: 'other', label: 'Another type' },
  UNKNOWN,
];

export const EARLY_DISTRIBUTION_OPTIONS: FactOptions<'earlyDistributionDisqualifier'> = [
  NOT_RECORDED,
  { value: 'true', label: 'Yes' },
  { value: 'false', label: 'No' },
  UNKNOWN,
];

export const CONTRIBUTORY_STATUS_OPTIONS: FactOptions<'contributoryStatus'> = [
  NOT_RECORDED,
  { value: 'contributory', label: 'Employee paid in' },
  { value: 'noncontributory', label: 'Only the employer paid in' },
  UNKNOWN,
];

export const DISTRIBUTION_REASON_OPTIONS: FactOptions<'distributionReason'> = [
  NOT_RECORDED,
  { value: 'ordinary', label: 'Retirement' },
  { value: 'disability', label: 'Disability' },
  { value: 'death', label: 'Death' },
  { value: 'earlyDistributionCode1', label: 'Early distribution (code 1 on Form 1099-R)' },
  UNKNOWN,
];

export const PENSION_STATE_OPTIONS: readonly Option<string>[] = [NOT_RECORDED, ...US_STATES];
