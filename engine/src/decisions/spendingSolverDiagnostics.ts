export const ACA_GROSS_PREMIUM_DIAGNOSTIC_LEAD = 'The ACA premium tax credit is not priced in ';

export const isAcaGrossPremiumDiagnostic = (message: string): boolean =>
  message.startsWith(ACA_GROSS_PREMIUM_DIAGNOSTIC_LEAD);

/**
 * Leaves out the sentence about the unpriced credit, for pages that explain it in a note of their
 * own.
 */
export const diagnosticsWithoutUnpricedCreditSentence = (
  diagnostics: readonly string[],
): readonly string[] => diagnostics.filter((message) => !isAcaGrossPremiumDiagnostic(message));
