import * as z from 'zod';
import {
  accountBase,
  assetAllocationPolicySchema,
  contributionPhaseSchema,
  employerMatchSchema,
} from './accountCommon.ts';
import { idSchema, isoDate, nonNegative, wholeNumber } from './fieldKinds.ts';
import { inheritedAccountSchema } from './inheritedAccount.ts';

/** Takes the place of `annualReturnPct`. */
const allocation = z.exactOptional(assetAllocationPolicySchema);

/** Takes the place of `annualContribution`, unless it is empty. */
const contributionSchedule = z.exactOptional(z.array(contributionPhaseSchema));

/** The person whose age the contribution schedule of a joint account follows. */
const contributionScheduleAgeOf = z.exactOptional(idSchema);

/**
 * Yields are in percent of the balance at the start of a year. If the yield of interest or
 * dividends is absent, it follows from the allocation. Without an allocation it is 0.
 */
export const taxableAccountSchema = z.object({
  ...accountBase,
  type: z.literal('taxable'),
  balance: nonNegative,
  /** The basis of the whole account. There are no tax lots. */
  costBasis: nonNegative,
  interestYieldPct: z.exactOptional(nonNegative),
  dividendYieldPct: z.exactOptional(nonNegative),
  /** The part of the dividends that is taxed as qualified. */
  qualifiedRatio: z.exactOptional(z.number().min(0).max(1)),
  /**
   * Interest of municipal bonds, on top of `interestYieldPct` or the interest that follows from the
   * allocation. All yields are parts of the account's return, and do not raise it.
   */
  taxExemptInterestYieldPct: z.exactOptional(nonNegative),
  /** Absent: true. */
  reinvestDividends: z.exactOptional(z.boolean()),
  allocation,
  annualContribution: nonNegative,
  contributionSchedule,
  contributionScheduleAgeOf,
});

/**
 * Shares of an employer. With the vesting mode `cliff`, none of them can be spent before the year
 * of `vestDate`, and planned withdrawals must wait for the day itself.
 */
export const equityCompAccountSchema = z.object({
  ...accountBase,
  type: z.literal('equityComp'),
  balance: nonNegative,
  costBasis: nonNegative,
  annualContribution: nonNegative,
  contributionSchedule,
  contributionScheduleAgeOf,
  vestingMode: z.enum(['final', 'cliff']),
  vestDate: isoDate.nullable(),
});

/** Substantially equal periodic payments, free of the early-withdrawal penalty (IRC § 72(t)). */
export const seppElectionSchema = z.object({
  startAge: wholeNumber(40, 59),
  method: z.enum(['rmd', 'amortization']),
});

/** The members that end the records of both pre-tax and Roth accounts. */
const retirementPlanMembers = {
  employerMatch: z.exactOptional(employerMatchSchema),
  contributionSchedule,
  /**
   * Wages from the employer whose plan this is. They decide whether catch-up contributions must be
   * Roth (IRC § 414(v)(7)).
   */
  priorCalendarYearFicaWages: z.exactOptional(nonNegative),
  /** Links the pre-tax and Roth accounts of one employer's plan. */
  employerPlanId: z.exactOptional(idSchema),
  allocation,
};

export const traditionalAccountSchema = z.object({
  ...accountBase,
  type: z.literal('traditional'),
  kind: z.enum(['ira', 'employer']),
  /**
   * The required distributions of an owner's 403(b) plans may be taken from any of them. Those of
   * other employer plans must come from each plan itself.
   */
  employerPlanType: z.exactOptional(z.enum(['401k', '403b', '457b'])),
  balance: nonNegative,
  annualContribution: nonNegative,
  inherited: z.exactOptional(inheritedAccountSchema),
  /** After-tax money in the IRA. Absent: the IRA counts as containing none. */
  nondeductibleBasis: z.exactOptional(nonNegative),
  spouseSoleBeneficiary: z.exactOptional(z.boolean()),
  sepp: z.exactOptional(seppElectionSchema),
  ...retirementPlanMembers,
});

export const rothAccountSchema = z.object({
  ...accountBase,
  type: z.literal('roth'),
  kind: z.enum(['ira', 'employer']),
  balance: nonNegative,
  annualContribution: nonNegative,
  /**
   * Contributions and past conversions, which come out first and untaxed. Absent: the whole
   * balance.
   */
  contributionBasis: z.exactOptional(nonNegative),
  inherited: z.exactOptional(inheritedAccountSchema),
  ...retirementPlanMembers,
});

export const hsaAccountSchema = z.object({
  ...accountBase,
  type: z.literal('hsa'),
  balance: nonNegative,
  annualContribution: nonNegative,
  contributionSchedule,
  /** Absent: no withdrawal is taxed, and each one before age 65 is penalized. */
  withdrawalTreatment: z.exactOptional(z.enum(['assumeAllQualified', 'capByMedicalExpenses'])),
  /**
   * Whether medical costs that were paid out of pocket may be withdrawn untaxed in later years. If
   * one HSA allows it, all do.
   */
  reimburseLater: z.exactOptional(z.boolean()),
  /** Ignored if there is an `estateBeneficiary`. */
  beneficiary: z.exactOptional(z.enum(['spouse', 'nonSpouse'])),
  allocation,
});

export const cashAccountSchema = z.object({
  ...accountBase,
  type: z.literal('cash'),
  balance: nonNegative,
  annualContribution: nonNegative,
  contributionSchedule,
  contributionScheduleAgeOf,
});

export type TaxableAccount = z.output<typeof taxableAccountSchema>;
export type EquityCompAccount = z.output<typeof equityCompAccountSchema>;
export type TraditionalAccount = z.output<typeof traditionalAccountSchema>;
export type RothAccount = z.output<typeof rothAccountSchema>;
export type HsaAccount = z.output<typeof hsaAccountSchema>;
export type CashAccount = z.output<typeof cashAccountSchema>;
export type BalanceAccount =
  TaxableAccount | EquityCompAccount | TraditionalAccount | RothAccount | HsaAccount | CashAccount;
