/** The open line of credit of a home's reverse mortgage. */
export type HecmLine = QuotedHecmLine | HudValidatedHecmLine;

interface HecmLineAmounts {
  /** All that may be borrowed. It grows every year. */
  principalLimit: number;
  loanBalance: number;
}

/** Opened from a lender's quote, or from the table of principal limits by age. */
export interface QuotedHecmLine extends HecmLineAmounts {
  readonly calculationMode?: never;
}

/**
 * Opened from HUD's own figures. `loanBalance` is always the sum of `observedServicingBaseline` and
 * `modeledDebt`.
 */
export interface HudValidatedHecmLine extends HecmLineAmounts {
  readonly calculationMode: 'hudValidated';
  /** The part of the debt that does not come from the projection's own draws. */
  observedServicingBaseline: number;
  /** The part of the debt that comes from the projection's own draws. */
  modeledDebt: number;
  /** A fraction: 0.005 for half a percent. */
  readonly annualMipRate: number;
  readonly maximumClaimAmount: number;
  readonly initialMip: number;
  readonly otherClosingCosts: number;
  /** The year of the limits under which the line was opened. */
  readonly caseParameterYear: number;
  readonly principalLimitFactorProvenance: 'quoted' | 'hudTableVerified';
}

export function isHudValidatedHecmLine(line: HecmLine): line is HudValidatedHecmLine {
  return line.calculationMode === 'hudValidated';
}

export function availableHecmCredit({ principalLimit, loanBalance }: Readonly<HecmLine>): number {
  return Math.max(0, principalLimit - loanBalance);
}

export function applyHudModeledDraw(line: HecmLine, amount: number): void {
  if (isHudValidatedHecmLine(line)) {
    setHudDebt(line, line.observedServicingBaseline, line.modeledDebt + amount);
  } else {
    line.loanBalance += amount;
  }
}

/** A year's mortgage insurance, calculated from the servicer's ledger if that is complete. */
export type HecmMipYear =
  | {
      readonly status: 'complete';
      readonly totalMipAccrued: number;
      readonly endingLoanBalance: number;
    }
  | { readonly status: 'timingEvidenceIncomplete'; readonly reason: string };

export interface HudYearEnd {
  readonly observedServicingBaseline: number;
  readonly modeledDebt: number;
  readonly loanBalance: number;
  /** Null where the servicer's ledger does not tell. */
  readonly totalMipAccrued: number | null;
  readonly incompleteReason: 'timingEvidenceIncomplete' | null;
}

/**
 * The debt as a year ends: the servicer's balance where its ledger is complete, else an estimate.
 * The projection's own draws always grow at the planning rate, since nothing says when they were
 * made.
 */
export function computeHudYearEndFromServicing(
  line: Readonly<HudValidatedHecmLine>,
  growthMultiplier: number,
  mip: HecmMipYear,
): HudYearEnd {
  const isComplete = mip.status === 'complete';
  const observedServicingBaseline = isComplete
    ? mip.endingLoanBalance
    : line.observedServicingBaseline * growthMultiplier;
  const modeledDebt = line.modeledDebt * growthMultiplier;
  return {
    observedServicingBaseline,
    modeledDebt,
    loanBalance: observedServicingBaseline + modeledDebt,
    totalMipAccrued: isComplete ? mip.totalMipAccrued : null,
    incompleteReason: isComplete ? null : mip.status,
  };
}

export function commitHudYearEndFromComputed(
  line: HudValidatedHecmLine,
  growthMultiplier: number,
  { observedServicingBaseline, modeledDebt }: HudYearEnd,
): void {
  line.principalLimit *= growthMultiplier;
  setHudDebt(line, observedServicingBaseline, modeledDebt);
}

/** Lets a line of credit that was opened without HUD's figures grow by one year. */
export function growQuotedHecmLine(line: QuotedHecmLine, growthMultiplier: number): void {
  line.principalLimit *= growthMultiplier;
  line.loanBalance *= growthMultiplier;
}

export function cloneHecmLineStateForRollback(line: Readonly<HecmLine>): HecmLine {
  return { ...line };
}

function setHudDebt(line: HudValidatedHecmLine, baseline: number, modeledDebt: number): void {
  line.observedServicingBaseline = baseline;
  line.modeledDebt = modeledDebt;
  line.loanBalance = baseline + modeledDebt;
}
