/*
 * Decides whether a servicer's ledger is good enough to price one year of mortgage insurance, and
 * prices it if so. The checks run from the closing date through the ledger's own evidence to the
 * single rows, and the first that fails returns its reason. The sum at the end therefore works on
 * a full, ordered set of months. Nothing passed in is changed.
 */
import type { Property } from '../../../model/propertyAndDebt.ts';
import { parseCivilIsoDate } from '../../../params/civilDates.ts';
import type { HecmMipYear } from './hecmLine.ts';

type HecmFacts = NonNullable<Property['hecm']>;
type MipAssessment = NonNullable<HecmFacts['outstandingBalanceAtMipAssessmentByMonth']>[number];

/**
 * Adds up a year's mortgage insurance (MIP) month by month. Incomplete unless the servicer's ledger
 * proves every month of it.
 */
export function priceHecmHudMipAssessmentYear(
  hecm: HecmFacts,
  year: number,
  annualMipRate: number,
): HecmMipYear {
  const incomplete = (reason: string): HecmMipYear => ({
    status: 'timingEvidenceIncomplete',
    reason,
  });
  const closing = parseCivilIsoDate(hecm.closingDate ?? '');
  if (closing === null || closing.year > year) {
    return incomplete('Closing date is missing, invalid, or after this year.');
  }
  const isFirstYear = closing.year === year;
  const countsWholeMonths =
    closing.day === 1 && hecm.firstMipPeriodConvention === 'fullCalendarMonths';
  if (isFirstYear && !countsWholeMonths) {
    return incomplete('The closing period lacks a supported full-calendar-month MIP convention.');
  }
  const { mipAssessmentLedgerEvidence: ledger } = hecm;
  if (!ledger || !isCompleteThrough(ledger, `${year}-12-31`)) {
    return incomplete('The assessment ledger is not verified complete through year end.');
  }
  const { outstandingBalanceAtMipAssessmentByMonth: rows } = hecm;
  if (rows === undefined) return incomplete('The monthly assessment ledger is missing.');
  // A row whose date cannot be parsed has no year, so it drops out here and shows up as a missing
  // month in the count below.
  const ofYear = rows.filter((row) => parseCivilIsoDate(row.assessmentDate)?.year === year);
  const firstMonth = isFirstYear ? closing.month : 1;
  // A closing in March needs 13 - 3 = 10 rows, March to December; a later year needs 12.
  if (ofYear.length !== 13 - firstMonth) {
    return incomplete('The year does not contain every required monthly assessment.');
  }
  // The index ties each row to its month, so a repeated or swapped month fails even when the count
  // is right.
  const areObserved = ofYear.every(
    (row, index) =>
      parseCivilIsoDate(row.assessmentDate)?.month === firstMonth + index &&
      row.assessmentDate >= (hecm.closingDate ?? '') &&
      isObserved(row, ledger.provenance.asOf),
  );
  if (!areObserved) {
    return incomplete(
      'Assessment dates, order, monthly coverage, or observation provenance are invalid.',
    );
  }
  const monthlyRate = annualMipRate / 12;
  let totalMipAccrued = 0;
  let endingLoanBalance = 0;
  // Each balance is read from the ledger, not carried over from the month before, so the ending
  // balance is the last row's plus that month's premium alone.
  for (const { outstandingBalanceBeforeMip } of ofYear) {
    const premium = outstandingBalanceBeforeMip * monthlyRate;
    totalMipAccrued += premium;
    endingLoanBalance = outstandingBalanceBeforeMip + premium;
  }
  return { status: 'complete', totalMipAccrued, endingLoanBalance };
}

// Valid ISO dates can be compared as texts.

function isCompleteThrough(
  ledger: NonNullable<HecmFacts['mipAssessmentLedgerEvidence']>,
  yearEnd: string,
): boolean {
  const { completeThroughDate, provenance } = ledger;
  return (
    parseCivilIsoDate(completeThroughDate) !== null &&
    completeThroughDate >= yearEnd &&
    ledger.noUnrepresentedTransactionsAfterLastAssessment &&
    parseCivilIsoDate(provenance.asOf) !== null &&
    provenance.asOf >= completeThroughDate &&
    provenance.source.trim() !== ''
  );
}

/**
 * The row must have been observed on or after its assessment, and no later than the ledger's own
 * date.
 */
function isObserved({ assessmentDate, provenance }: MipAssessment, ledgerAsOf: string): boolean {
  const { asOf, source } = provenance;
  return (
    parseCivilIsoDate(asOf) !== null &&
    asOf >= assessmentDate &&
    asOf <= ledgerAsOf &&
    source.trim() !== ''
  );
}
