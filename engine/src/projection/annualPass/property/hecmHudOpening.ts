/*
 * Works out the opening state of a reverse mortgage line from the facts of the plan and the
 * parameters of the year its case was assigned. A chain of checks comes first, and the first that
 * fails returns its reason; the figures are computed only after all have passed. The result
 * separates the state of the debt from the cash that the borrower receives at closing.
 */
import type { Property } from '../../../model/propertyAndDebt.ts';
import { isoYear, parseCivilIsoDate } from '../../../params/civilDates.ts';
import { packForYear } from '../../../params/packForYear.ts';
import type { HudValidatedHecmLine } from './hecmLine.ts';

type HecmFacts = NonNullable<Property['hecm']>;

export type HudOpening =
  | { readonly status: 'refused'; readonly reason: string }
  | {
      readonly status: 'opened';
      readonly line: {
        readonly state: HudValidatedHecmLine;
        readonly borrowerAdvanceCashReceipt: number;
      };
    };

/**
 * Opens a line of credit with the figures that HUD sets for an ordinary origination. Refuses if a
 * fact is missing or does not fit.
 */
export function hudValidatedOpening(hecm: HecmFacts, startYear: number): HudOpening {
  const { caseAssignmentDate = '', closingDate = '', closingDayBorrowerAdvance = 0 } = hecm;
  // ISO dates sort as text in the order of time, so `>=` compares days. A closing on the day of
  // assignment passes.
  const isChronological =
    parseCivilIsoDate(caseAssignmentDate) !== null &&
    parseCivilIsoDate(closingDate)?.year === hecm.openYear &&
    closingDate >= caseAssignmentDate;
  if (!isChronological) {
    return refused('valid chronological case and closing dates matching openYear are required.');
  }
  if (hecm.openYear < startYear) {
    return refused(
      'a pre-projection loan needs an observed opening debt and principal-limit ledger.',
    );
  }
  if (closingDayBorrowerAdvance > 0 && !isAdvanceExplained(hecm, closingDate, startYear)) {
    return refused(
      'the closing advance must be identified as already included in starting cash or a new modeled cash receipt.',
    );
  }
  // The case year picks the parameters, not the closing year: a case assigned in December 2026
  // that closes in January 2027 uses those of 2026.
  const caseYear = isoYear(caseAssignmentDate);
  const { pack, components } = packForYear(caseYear);
  if (components.hudHecm.standIn) {
    return refused(`unpublished or stand-in case-year MCA/MIP parameters for ${caseYear}.`);
  }
  const { appraisedValue, verifiedPrincipalLimitFactorPct, hudTransactionKind } = hecm;
  const { kind: provenance = 'unverified' } = hecm.principalLimitFactorProvenance ?? {};
  // A missing provenance or transaction kind is refused just like one marked as unverified or
  // unknown.
  if (
    appraisedValue === undefined ||
    verifiedPrincipalLimitFactorPct === undefined ||
    provenance === 'unverified' ||
    (hudTransactionKind ?? 'unknown') === 'unknown'
  ) {
    return refused(
      'verified transaction kind, appraisal, and verified PLF provenance are required.',
    );
  }
  if (hudTransactionKind !== 'ordinaryOrigination') return refused('unsupportedTransactionKind.');
  if (verifiedPrincipalLimitFactorPct <= 0) return refused('invalidPrincipalLimitFactor.');
  if (appraisedValue <= 0) return refused('invalidAppraisal.');

  const { maximumClaimAmount: ceiling, initialMipPct, annualMipPct } = pack.hecm;
  // An appraisal of 500,000 under a ceiling of 400,000 gives a claim of 400,000. At a factor of 50
  // percent the principal limit is then 200,000, and an initial MIP of 2 percent is 8,000.
  const maximumClaimAmount = Math.min(appraisedValue, ceiling);
  const initialMip = (maximumClaimAmount * initialMipPct) / 100;
  const { otherClosingCosts = 0 } = hecm;
  // Costs and the advance are owed from the start: 8,000 + 4,000 + 10,000 opens the debt at
  // 22,000.
  const loanBalance = initialMip + otherClosingCosts + closingDayBorrowerAdvance;
  // An advance already in the starting cash raises the debt but yields no receipt, or the plan
  // would count the money twice.
  const isPaidOutNow = hecm.closingDayBorrowerAdvanceTreatment === 'disburseAtModeledClosing';
  return {
    status: 'opened',
    line: {
      state: {
        calculationMode: 'hudValidated',
        principalLimit: (maximumClaimAmount * verifiedPrincipalLimitFactorPct) / 100,
        loanBalance,
        observedServicingBaseline: loanBalance,
        modeledDebt: 0,
        annualMipRate: annualMipPct / 100,
        maximumClaimAmount,
        initialMip,
        otherClosingCosts,
        caseParameterYear: caseYear,
        principalLimitFactorProvenance: provenance,
      },
      borrowerAdvanceCashReceipt: isPaidOutNow ? closingDayBorrowerAdvance : 0,
    },
  };
}

/**
 * Whether the plan says where the closing advance went. The plan's balances can include it only if
 * the loan closed by January 1 of the plan's first year.
 */
function isAdvanceExplained(hecm: HecmFacts, closingDate: string, startYear: number): boolean {
  const { closingDayBorrowerAdvanceTreatment: treatment } = hecm;
  // Opening years before `startYear` are refused before this is called, so here it holds only for
  // a closing on January 1 itself.
  const isFromBefore = closingDate <= `${startYear}-01-01`;
  return (
    treatment === 'disburseAtModeledClosing' ||
    (treatment === 'alreadyIncludedInStartingCash' && isFromBefore)
  );
}

function refused(reason: string): HudOpening {
  return { status: 'refused', reason };
}
