import type { InheritedAccount } from '../../model/inheritedAccount.ts';
import type { RbdComparison } from '../required/requiredBeginningDate.ts';

/**
 * The law behind each row of the matrix. A row is a way to distribute an inherited IRA, or a
 * refusal to determine one.
 */
export const CITATIONS = {
  // Beneficiaries other than the spouse.
  R1: [
    'IRC §401(a)(9)(B)(i)',
    'IRC §401(a)(9)(H)(i)–(ii)',
    'Treas. Reg. §1.401(a)(9)-5(d)(1)(i)–(ii)',
    'Treas. Reg. §1.401(a)(9)-5(d)(3)(i)–(iii)',
    'Treas. Reg. §1.401(a)(9)-5(e)(2)',
    'Notices 2022-53/2023-54/2024-35',
  ],
  R2: [
    'IRC §401(a)(9)(B)(ii)',
    'IRC §401(a)(9)(H)(i)',
    'Treas. Reg. §1.401(a)(9)-3(c)(3)',
    'Treas. Reg. §1.401(a)(9)-3(c)(5)(i)',
    'Treas. Reg. §1.401(a)(9)-5(e)(2)',
  ],
  R3: [
    'IRC §401(a)(9)(B)(iii)',
    'IRC §401(a)(9)(E)(ii)–(iii)',
    'IRC §401(a)(9)(H)(ii)',
    'Treas. Reg. §1.401(a)(9)-4(e)',
    'Treas. Reg. §1.401(a)(9)-3(c)(4)',
    'Treas. Reg. §1.401(a)(9)-3(c)(5)(i)',
    'Treas. Reg. §1.401(a)(9)-5(d)(1)(ii)',
    'Treas. Reg. §1.401(a)(9)-5(d)(2)',
    'Treas. Reg. §1.401(a)(9)-5(d)(3)(iii)',
    'Treas. Reg. §1.401(a)(9)-5(e)(1)',
    'Treas. Reg. §1.401(a)(9)-5(e)(4)',
  ],
  R3a: ['Treas. Reg. §1.401(a)(9)-3(c)(5)(iii)'],

  // A surviving spouse. `S3x` also applies to other beneficiaries.
  S0: [
    'Treas. Reg. §1.401(a)(9)-3(c)(5)(i)',
    'IRC §401(a)(9)(B)(i)',
    'Treas. Reg. §1.401(a)(9)-3(d)',
    'Treas. Reg. §1.401(a)(9)-5(d)(1)',
    'Treas. Reg. §1.401(a)(9)-5(d)(2)',
    'Treas. Reg. §1.401(a)(9)-5(d)(3)(iv)',
    'Treas. Reg. §1.408-8(c)(2)',
  ],
  S1: [
    'IRC §401(a)(9)(B)(iii)–(iv)',
    'Treas. Reg. §1.401(a)(9)-3(d)',
    'Treas. Reg. §1.401(a)(9)-5(d)(1)(ii)',
    'Treas. Reg. §1.401(a)(9)-5(d)(2)',
    'Treas. Reg. §1.401(a)(9)-5(d)(3)(ii)',
    'Treas. Reg. §1.401(a)(9)-5(d)(3)(iv)',
  ],
  S2: ['IRC §408(d)(3)(C)(ii)', 'Treas. Reg. §1.408-8(c)(1)(i)–(iv)', 'Treas. Reg. §1.408-8(c)(3)'],
  S3: ['Treas. Reg. §1.401(a)(9)-3(c)(3)', 'Treas. Reg. §1.401(a)(9)-3(c)(5)(iii)'],
  S3x: ['Treas. Reg. §1.401(a)(9)-3(c)(5)(iii)'],
  /** A spouse treated as the employee: no plan can state it yet. */
  S4: ['Treas. Reg. §1.401(a)(9)-5(g)(3)(ii)', 'REG-103529-23', 'Announcement 2026-7'],

  // Roth accounts.
  K1: [
    'Treas. Reg. §1.408A-6, A-14(b)',
    'IRC §401(a)(9)(H)(i) via §408(a)(6)',
    'Treas. Reg. §1.401(a)(9)-3(c)(3)',
    'Treas. Reg. §1.401(a)(9)-5(e)(2)',
  ],
  K2: [
    'Treas. Reg. §1.408A-6, A-14(b)',
    'Treas. Reg. §1.401(a)(9)-3(c)(4)',
    'Treas. Reg. §1.401(a)(9)-3(d)',
    'Treas. Reg. §1.401(a)(9)-5(d)(2)',
    'Treas. Reg. §1.401(a)(9)-5(d)(3)(iii)–(iv)',
  ],

  // Refusals.
  /** Deaths before the ten-year rule, and traditional IRAs without a stated beneficiary. */
  X1: ['SECURE Act §401(b)(1)'],
  /** Successors of a beneficiary. */
  X2: ['IRC §401(a)(9)(H)(iii)', 'Treas. Reg. §1.401(a)(9)-5(e)(3)', 'SECURE Act §401(b)(5)'],
  /** Estates and trusts. Also the row of the five-year rule. */
  X3: ['Treas. Reg. §1.401(a)(9)-4(f)'],
  /** Several beneficiaries. */
  X4: ['Treas. Reg. §1.401(a)(9)-8(a)'],
  /** Employer plans, and facts that are missing or contradict each other. */
  X5: ['IRC §401(a)(9)(B)'],
} as const satisfies Readonly<Record<string, readonly string[]>>;

export type RegimeMatrixRow = keyof typeof CITATIONS;

/** Returns a copy, so that callers cannot change `CITATIONS`. */
export function citationsOf(row: RegimeMatrixRow): readonly string[] {
  return [...CITATIONS[row]];
}

/**
 * The number of years within which an account must be emptied after the owner's death (IRC §
 * 401(a)(9)(H)), or after a child's majority ((E)(iii)).
 */
export const TEN_YEAR_RULE = 10;

export interface InheritedRegimeInput {
  readonly accountType: 'traditional' | 'roth';
  readonly accountKind: 'ira' | 'employer';
  readonly inherited: Readonly<InheritedAccount>;
}

export type InheritedRegime =
  | 'non-designated-five-year'
  | 'ten-year-with-annual-rmds'
  | 'ten-year-no-annual'
  | 'roth-ten-year-no-annual'
  | 'edb-life-expectancy'
  | 'roth-edb-life-expectancy'
  | 'edb-ten-year-elected'
  | 'spouse-remain-beneficiary'
  | 'spouse-ten-year-elected'
  | 'spouse-treat-as-own-transition';

/**
 * A reservation about a regime, such as a fact that is not verified or a rule that is not modeled.
 */
export type RegimeDisclosure =
  | 'edb-category-year-precision-unverified'
  | 'treat-as-own-timing-gate-unverified'
  | 'ira-agreement-election'
  | 'successor-clock-out-of-scope'
  | 'deemed-election-risk'
  | 'prop-reg-spouse-as-employee'
  | 'roth-taxability-needs-review';

export interface InheritedRegimeClassification {
  readonly kind: 'regime';
  readonly regime: InheritedRegime;
  readonly row: RegimeMatrixRow;
  /** Unsettled where proposed regulations or the IRA's own agreement may say otherwise. */
  readonly classification: 'settled' | 'unsettled';
  readonly rbdComparison: RbdComparison;
  readonly citations: readonly string[];
  readonly disclosures: readonly RegimeDisclosure[];
  /** The year in which everything that is left must be distributed. */
  readonly finalDeadlineYear?: number;
  readonly minorMajorityYear?: number;
}

export type RefusalKey = 'legacy-planning-approximation' | 'needs-review' | 'unsupported';

export interface InheritedRegimeRefusal {
  readonly kind: 'refusal';
  readonly refusal: RefusalKey;
  readonly row: RegimeMatrixRow;
  readonly citations: readonly string[];
  /**
   * Tells the user why the rules cannot be determined and, if it helps, what to supply or to
   * correct.
   */
  readonly reason: string;
}

export function refusal(
  refusalKey: RefusalKey,
  row: RegimeMatrixRow,
  reason: string,
  citations: readonly string[] = citationsOf(row),
): InheritedRegimeRefusal {
  return { kind: 'refusal', refusal: refusalKey, row, citations, reason };
}

/** Refuses until a fact is supplied or corrected. */
export function needsReview(reason: string): InheritedRegimeRefusal {
  return refusal('needs-review', 'X5', reason);
}

export type InheritedIraRefusalCode =
  | 'needs-review'
  | 'successor-beneficiary'
  | 'entity-beneficiary'
  | 'multiple-beneficiaries'
  | 'employer-plan';

const UNSUPPORTED_CODES: Partial<Record<RegimeMatrixRow, InheritedIraRefusalCode>> = {
  X2: 'successor-beneficiary',
  X3: 'entity-beneficiary',
  X4: 'multiple-beneficiaries',
  X5: 'employer-plan',
};

/** The code of a refusal in results. Undefined for `legacy-planning-approximation`. */
export function inheritedIraRefusalCode({
  refusal: refusalKey,
  row,
}: Pick<InheritedRegimeRefusal, 'refusal' | 'row'>): InheritedIraRefusalCode | undefined {
  switch (refusalKey) {
    case 'legacy-planning-approximation':
      return undefined;
    case 'needs-review':
      return 'needs-review';
    case 'unsupported':
      return UNSUPPORTED_CODES[row] ?? 'needs-review';
    default:
      throw new Error(
        `Unhandled inherited-IRA refusal key: ${JSON.stringify(refusalKey satisfies never)}`,
      );
  }
}
