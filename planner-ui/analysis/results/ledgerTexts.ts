/** The id of a year's button for the cash flow. Links to the year's row move the focus there. */
export const flowButtonId = (year: number): string => `cash-flow-of-${year}`;

export const ACA_CREDIT_MARKER = '†';

const CREDIT_CAN_SHRINK =
  'can also shrink the credit; if it was paid in advance, the part you lose is paid back as federal tax when you file. The room does not include that.';

const ACA_CREDIT_MARKER_TEXT = `This year has an ACA premium credit. Realizing gains this year ${CREDIT_CAN_SHRINK}`;

/** The text after the marker where a page explains it. */
export const ACA_CREDIT_MARKER_EXPLAINER = `marks a year with an ACA premium credit. Realizing gains that year ${CREDIT_CAN_SHRINK}`;

export const TAX_FREE_GAINS_ROOM_TOOLTIP =
  "Extra long-term gains you could realize this year without raising this year's federal income tax. Your remaining loss carryforward absorbs gains first. After that, gains count only while they add no federal tax: they stay in the 0% bracket and do not make more of your Social Security taxable, use up a loss deduction your other income was using, shrink a deduction, or reach the 3.8% net investment income tax or the AMT. State tax, the ACA premium credit, and Medicare premiums are not included. The figure is rounded down to the dollar.";

export function acaCreditMarkerText(year: number, incomeTaxProjected: boolean): string {
  if (!incomeTaxProjected) return ACA_CREDIT_MARKER_TEXT;
  return `${ACA_CREDIT_MARKER_TEXT} The ${year} credit uses the published ${year} Marketplace figures; your ${year} income uses projected ${year} tax brackets, because the ${year} brackets are not published yet.`;
}
