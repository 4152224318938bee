/*
 * Checks that a year end grows the projection's own draws at the planning rate whether or not the
 * servicer's ledger is complete, while the rest of the debt takes the ledger's balance or an
 * estimate.
 */
import { expect, test } from 'vitest';
import {
  applyHudModeledDraw,
  commitHudYearEndFromComputed,
  computeHudYearEndFromServicing,
  type HudValidatedHecmLine,
} from './hecmLine.ts';

const drawnLine = () => {
  const line: HudValidatedHecmLine = {
    calculationMode: 'hudValidated',
    principalLimit: 200_000,
    loanBalance: 50_000,
    observedServicingBaseline: 50_000,
    modeledDebt: 0,
    annualMipRate: 0.005,
    maximumClaimAmount: 500_000,
    initialMip: 10_000,
    otherClosingCosts: 0,
    caseParameterYear: 2026,
    principalLimitFactorProvenance: 'quoted',
  };
  applyHudModeledDraw(line, 1_000);
  return line;
};

// The draw of 1,000 grows to 1,070 in both cases. The baseline is the ledger's 50,400 or 50,000 ×
// 1.07 = 53,500, and the loan is the sum of the two.
test.each([
  [{ status: 'complete', totalMipAccrued: 250, endingLoanBalance: 50_400 }, 50_400, 51_470],
  [{ status: 'timingEvidenceIncomplete', reason: '' }, 53_500, 54_570],
] as const)(
  "a year ends with the servicer's balance and the projection's draws: %j",
  (mip, baseline, loan) => {
    const line = drawnLine();
    commitHudYearEndFromComputed(line, 1.07, computeHudYearEndFromServicing(line, 1.07, mip));
    expect(line.observedServicingBaseline).toBeCloseTo(baseline, 6);
    expect(line.modeledDebt).toBeCloseTo(1_070, 6);
    expect(line.loanBalance).toBeCloseTo(loan, 6);
    expect(line.principalLimit).toBe(214_000);
  },
);
