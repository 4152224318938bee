/*
 * Holds the changes to state income taxes that are already law for 2027 to 2033, as one pack per
 * year, listed in ascending order at the end. A pack names only the states and fields that change
 * in its year. `StateChange` lets the compiler check which fields may be taken away with null.
 * Blocks that recur with one different number come from the functions at the end, which are
 * hoisted and so can be called by the constants above them.
 */
import type { PerStatus } from '../lawPack.ts';
import { bothStatuses, schedule } from './rateSchedule.ts';
import type { StateOwnRules } from './stateOwnRules.ts';
import type { RetirementRule, StateBracketRow, StateRecord } from './stateRecord.ts';

/** What the law already says of a later year. */
export interface EnactedStatePack {
  /** The first tax year of the changes. */
  readonly year: number;
  /**
   * Keyed by two-letter code, with DC among the states. A state without a change in that year is
   * left out.
   */
  readonly states: Readonly<Record<string, StateChange>>;
}

/**
 * A field replaces the record's whole field, nothing is merged; null takes an optional one away. Most
 * blocks of a state's own cannot be taken away, since its rules would go on with the last published
 * one (`latestPublishedRule`): their repeal sets the amounts to 0.
 */
export type StateChange = {
  /**
   * An entry may leave out any field, but one that it names must be complete. Montana therefore
   * restates all members of `montanaLtcg`.
   */
  readonly [Field in keyof StateRecord]?: StateRecord[Field] | NullWhereRemovable<Field>;
};

/** Blocks without which the state's rules give nothing. */
type RemovableBlock = 'californiaMilitaryExclusions' | 'oregonRetirementIncomeCredit';

/**
 * The first condition refuses null for a state's own blocks, such as `delawareUnder60Pension`,
 * unless they are listed as removable. The second asks whether an empty object would satisfy the
 * field, which holds only for optional ones. So null is accepted for
 * `militaryRetirementExclusion`, while a required field yields `never`.
 */
type NullWhereRemovable<Field extends keyof StateRecord> =
  Field extends Exclude<keyof StateOwnRules, RemovableBlock>
    ? never
    : Record<never, never> extends Pick<StateRecord, Field>
      ? null
      : never;

/**
 * Used for private and public pensions alike, so a change here alters both. It begins at 65, the
 * age at which Georgia's military exclusion below falls to a cap of 0.
 */
const GEORGIA_RETIREMENT_2027: RetirementRule = {
  kind: 'capped',
  capPerPerson: 70_000,
  minAge: 65,
};

/**
 * A row of `schedule` gives where a bracket starts, its rate in percent and, in some tables, the
 * tax on all income below it in whole dollars. For single filers in Hawaii, 14,400 at 1.4% is
 * 201.60, written as 202, and 4,800 more at 2.5% adds 120, which gives 322. Each such amount
 * builds on the row before, so changing a start or a rate means working out all later rows again.
 * Montana's thresholds for capital gains repeat the starts of its upper brackets and must change
 * with them.
 */
export const stateEnacted2027: EnactedStatePack = {
  year: 2027,
  states: {
    // 30 Del. C. 1106
    DE: delawareMilitaryPension(15_000),
    // O.C.G.A. 48-7-27
    GA: {
      retirementPrivate: GEORGIA_RETIREMENT_2027,
      retirementPublic: GEORGIA_RETIREMENT_2027,
      militaryRetirementExclusion: {
        byAge: [
          { minAge: 0, cap: 65_000 },
          { minAge: 65, cap: 0 },
        ],
        survivor: 100,
      },
    },
    // HRS 235-51, by Act 24 of 2026
    HI: {
      brackets: {
        single: schedule(
          [0, 1.4],
          [14_400, 2.5, 202],
          [19_200, 5, 322],
          [24_000, 6.4, 562],
          [36_000, 6.8, 1_330],
          [48_000, 7.2, 2_146],
          [125_000, 7.6, 7_690],
          [175_000, 8.25, 11_490],
          [225_000, 9, 15_615],
          [275_000, 10, 20_115],
          [325_000, 11, 25_115],
          [500_000, 13, 44_365],
        ),
        marriedFilingJointly: schedule(
          [0, 1.4],
          [28_800, 2.5, 403],
          [38_400, 5, 643],
          [48_000, 6.4, 1_123],
          [72_000, 6.8, 2_659],
          [96_000, 7.2, 4_291],
          [250_000, 7.6, 15_379],
          [350_000, 8.25, 22_979],
          [450_000, 9, 31_229],
          [550_000, 10, 40_229],
          [650_000, 11, 50_229],
          [1_000_000, 13, 88_729],
        ),
      },
      bracketsHeadOfHousehold: schedule(
        [0, 1.4],
        [21_600, 2.5, 302],
        [28_800, 5, 482],
        [36_000, 6.4, 842],
        [54_000, 6.8, 1_994],
        [72_000, 7.2, 3_218],
        [187_500, 7.6, 11_534],
        [262_500, 8.25, 17_234],
        [337_500, 9, 23_422],
        [412_500, 10, 30_172],
        [487_500, 11, 37_672],
        [750_000, 13, 66_547],
      ),
    },
    // IC 6-3-2-1
    IN: { brackets: bothStatuses(schedule([0, 2.9])) },
    // 36 M.R.S. 5124-C
    ME: {
      standardDeduction: { single: 16_100, marriedFilingJointly: 32_200 },
      standardDeductionConformity: 'federal',
      standardDeductionAge65AdditionConformity: null,
    },
    // Md. Tax-General 10-207(mm)
    MD: marylandPublicSafety(17_000),
    // Miss. Code 27-7-5
    MS: { brackets: bothStatuses(schedule([0, 0], [10_000, 3.75])) },
    // MCA 15-30-2103, by HB 337 of 2025
    MT: {
      brackets: {
        single: schedule([0, 4.7], [65_000, 5.4]),
        marriedFilingJointly: schedule([0, 4.7], [130_000, 5.4]),
      },
      bracketsHeadOfHousehold: schedule([0, 4.7], [97_500, 5.4]),
      bracketsMarriedFilingSeparately: schedule([0, 4.7], [65_000, 5.4]),
      montanaLtcg: {
        lowerRate: 0.03,
        upperRate: 0.041,
        thresholdSingle: 65_000,
        thresholdHoh: 97_500,
        thresholdJoint: 130_000,
      },
    },
    // Neb. Rev. Stat. 77-2715.03, by LB 754
    NE: {
      brackets: {
        single: schedule([0, 2.46], [4_130, 3.51], [24_760, 3.99]),
        marriedFilingJointly: schedule([0, 2.46], [8_250, 3.51], [49_530, 3.99]),
      },
    },
    // N.Y. Tax Law 601
    NY: { brackets: newYorkBrackets(9.65) },
    // N.C.G.S. 105-153.7
    NC: { brackets: bothStatuses(schedule([0, 3.49])) },
    // R.I. Gen. Laws 44-30-2.6, 44-30-12
    RI: {
      brackets: rhodeIslandBrackets(6.99),
      rhodeIslandSocialSecurityModification: { nonjointAgiLimit: 107_000, jointAgiLimit: 133_750 },
    },
    // Appropriation Act of 2026, item 4-14
    VA: { standardDeduction: { single: 9_200, marriedFilingJointly: 18_400 } },
  },
};

/**
 * Washington's entry switches the income tax on and brings the fields that go with it. Its
 * deduction is 1,000,000 for either status, not doubled for couples, and the single rate applies
 * from the first taxable dollar. An income of 1,200,000 thus leaves 200,000 to be taxed at 9.9%,
 * which is 19,800.
 */
export const stateEnacted2028: EnactedStatePack = {
  year: 2028,
  states: {
    DE: delawareMilitaryPension(20_000),
    // HRS 235-2.4, by HB 2404 of 2024
    HI: { standardDeduction: { single: 9_000, marriedFilingJointly: 18_000 } },
    MD: marylandPublicSafety(18_000),
    MS: { brackets: bothStatuses(schedule([0, 0], [10_000, 3.5])) },
    RI: { brackets: rhodeIslandBrackets(7.99) },
    VA: { standardDeduction: { single: 9_300, marriedFilingJointly: 18_600 } },
    // ESSB 6346
    WA: {
      hasIncomeTax: true,
      taxesSocialSecurity: true,
      capitalGainsAsOrdinary: false,
      capitalGainsTaxablePct: 0,
      standardDeduction: { single: 1_000_000, marriedFilingJointly: 1_000_000 },
      standardDeductionStatutoryIndexing: {
        firstIndexedYear: 2029,
        intervalYears: 2,
        roundToNearest: 1_000,
      },
      brackets: bothStatuses(schedule([0, 9.9])),
      directQcdPolicy: {
        kind: 'conforms',
        citation:
          'ESSB 6346 (chapter 238, Laws of 2026) section 301: an item excluded from federal adjusted gross income is excluded from the tax',
        effectiveTaxYears: { from: 2028 },
      },
    },
  },
};

/**
 * Hawaii's tables are written out anew with one row fewer than in 2027, because the 7.6% bracket
 * is gone and other brackets start higher. The amounts below each row change with them: 19,200 at
 * 1.4% gives 269, and 4,800 more at 2.5% gives 389. Null ends Colorado's exclusion altogether.
 */
export const stateEnacted2029: EnactedStatePack = {
  year: 2029,
  states: {
    // C.R.S. 39-22-104
    CO: { militaryRetirementExclusion: null },
    DE: delawareMilitaryPension(25_000),
    // HRS 235-51, by Act 24 of 2026
    HI: {
      brackets: {
        single: schedule(
          [0, 1.4],
          [19_200, 2.5, 269],
          [24_000, 5, 389],
          [36_000, 6.4, 989],
          [48_000, 6.8, 1_757],
          [125_000, 7.2, 6_993],
          [175_000, 8.25, 10_593],
          [225_000, 9, 14_718],
          [275_000, 10, 19_218],
          [325_000, 11, 24_218],
          [500_000, 13, 43_468],
        ),
        marriedFilingJointly: schedule(
          [0, 1.4],
          [38_400, 2.5, 538],
          [48_000, 5, 778],
          [72_000, 6.4, 1_978],
          [96_000, 6.8, 3_514],
          [250_000, 7.2, 13_986],
          [350_000, 8.25, 21_186],
          [450_000, 9, 29_436],
          [550_000, 10, 38_436],
          [650_000, 11, 48_436],
          [1_000_000, 13, 86_936],
        ),
      },
      bracketsHeadOfHousehold: schedule(
        [0, 1.4],
        [28_800, 2.5, 403],
        [36_000, 5, 583],
        [54_000, 6.4, 1_483],
        [72_000, 6.8, 2_635],
        [187_500, 7.2, 10_489],
        [262_500, 8.25, 15_889],
        [337_500, 9, 22_077],
        [412_500, 10, 28_827],
        [487_500, 11, 36_327],
        [750_000, 13, 65_202],
      ),
    },
    // 35 ILCS 5/204
    IL: {
      illinoisPersonalExemption: {
        basicAllowance: 1_000,
        age65Addition: 1_000,
        agiCutoffNonjoint: 250_000,
        agiCutoffJoint: 500_000,
      },
    },
    MD: marylandPublicSafety(19_000),
    MS: { brackets: bothStatuses(schedule([0, 0], [10_000, 3.25])) },
    RI: { brackets: rhodeIslandBrackets(8.99) },
  },
};

/**
 * DC moves to the federal deduction, so its own indexing and the separate rule for the addition at
 * 65 are cleared in the same entry. Virginia's deduction falls here, from 9,300 to 3,000 for
 * single filers.
 */
export const stateEnacted2030: EnactedStatePack = {
  year: 2030,
  states: {
    CA: { californiaMilitaryExclusions: null },
    // D.C. Code 47-1801.04
    DC: {
      standardDeduction: { single: 16_100, marriedFilingJointly: 32_200 },
      standardDeductionConformity: 'federal',
      standardDeductionAge65AdditionConformity: null,
      standardDeductionStatutoryIndexing: null,
    },
    HI: { standardDeduction: { single: 10_000, marriedFilingJointly: 20_000 } },
    MD: marylandPublicSafety(20_000),
    MS: { brackets: bothStatuses(schedule([0, 0], [10_000, 3])) },
    NC: { brackets: bothStatuses(schedule([0, 3.24])) },
    VA: { standardDeduction: { single: 3_000, marriedFilingJointly: 6_000 } },
  },
};

/**
 * The higher rates end simply because the new table has no rows for them, as it replaces the old
 * one whole. Each joint start is twice the single one, for example 22,158 for 11,079, so the two
 * tables have to be changed together.
 */
export const stateEnacted2031: EnactedStatePack = {
  year: 2031,
  states: {
    // Cal. Const. art. XIII, s. 36: the rates above 9.3% end with 2030.
    CA: {
      brackets: {
        single: schedule([0, 1], [11_079, 2], [26_264, 4], [41_452, 6], [57_542, 8], [72_724, 9.3]),
        marriedFilingJointly: schedule(
          [0, 1],
          [22_158, 2],
          [52_528, 4],
          [82_904, 6],
          [115_084, 8],
          [145_448, 9.3],
        ),
      },
    },
    HI: { standardDeduction: { single: 12_000, marriedFilingJointly: 24_000 } },
  },
};

/**
 * Null compiles here because the block is listed in `RemovableBlock`.
 */
export const stateEnacted2032: EnactedStatePack = {
  year: 2032,
  states: {
    // ORS 316.157
    OR: { oregonRetirementIncomeCredit: null },
  },
};

/**
 * New York's top rate falls from the 9.65% set for 2027 to 8.82%, with the same starts and lower
 * rates.
 */
export const stateEnacted2033: EnactedStatePack = {
  year: 2033,
  states: {
    NY: { brackets: newYorkBrackets(8.82) },
    NC: { brackets: bothStatuses(schedule([0, 2.99])) },
  },
};

/** Ascending by year. */
export const STATE_ENACTED_YEARS: readonly EnactedStatePack[] = [
  stateEnacted2027,
  stateEnacted2028,
  stateEnacted2029,
  stateEnacted2030,
  stateEnacted2031,
  stateEnacted2032,
  stateEnacted2033,
];

/**
 * The military cap is the same below and from 60, and rises from 15,000 in 2027 to 25,000 in 2029.
 * The ordinary cap does not change, but is restated because a block is replaced whole.
 */
function delawareMilitaryPension(militaryCap: number): StateOwnRules {
  return {
    delawareUnder60Pension: { ordinaryCap: 2_000, militaryCap },
    delawareMilitaryPension60Plus: { militaryCap },
  };
}

/**
 * Only the amount differs between years, rising by 1,000 a year from 17,000 in 2027 to 20,000 in
 * 2030. The age and the plan code are repeated so that each year's block is complete.
 */
function marylandPublicSafety(amount: number): StateOwnRules {
  return {
    marylandPublicSafetySubtraction: { amount, minAge: 55, planSystemCode: 'MD-PUBLIC-SAFETY' },
  };
}

/**
 * The last number of a row is the tax on the income below it: 8,500 at 3.8% is 323. The 70,983 and
 * 143,107 of the top rows rest on the lower rates alone, so another top rate leaves them right.
 */
function newYorkBrackets(topRatePct: number): PerStatus<readonly StateBracketRow[]> {
  return {
    single: schedule(
      [0, 3.8],
      [8_500, 4.3, 323],
      [11_700, 5.05, 461],
      [13_900, 5.3, 572],
      [80_650, 5.8, 4_110],
      [215_400, 6.85, 11_926],
      [1_077_550, topRatePct, 70_983],
    ),
    marriedFilingJointly: schedule(
      [0, 3.8],
      [17_150, 4.3, 652],
      [23_600, 5.05, 929],
      [27_900, 5.3, 1_146],
      [161_550, 5.8, 8_229],
      [323_200, 6.85, 17_605],
      [2_155_350, topRatePct, 143_107],
    ),
  };
}

/**
 * Both statuses share one table, and only the rate above 1,000,000 differs between years. An
 * income of 1,200,000 owes 13,980 on its top 200,000 at the 6.99% of 2027, and 15,980 at the 7.99%
 * of 2028.
 */
function rhodeIslandBrackets(topRatePct: number): PerStatus<readonly StateBracketRow[]> {
  return bothStatuses(
    schedule([0, 3.75], [82_050, 4.75], [186_450, 5.99], [1_000_000, topRatePct]),
  );
}
