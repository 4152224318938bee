import type { Plan } from '../model/planSchema.ts';
import { plainDollars } from './dollarTexts.ts';
import { form1040Line, type TenFortyInputs } from './form1040Inputs.ts';
import { type ImportReviewLine, unmappedItem } from './importReview.ts';

/** The yield assumed for estimating an account's balance from a year's interest and dividends. */
export const ASSUMED_TAXABLE_YIELD_PCT = 3;
export const ESTIMATED_BROKERAGE_NAME = 'Brokerage (estimated from your 1040)';

/** Puts into the plan the account that would have paid the return's interest and dividends. */
export function estimateTaxableAccount(
  { household, accounts }: Plan,
  inputs: TenFortyInputs,
  newId: () => string,
): ImportReviewLine[] {
  const { taxableInterest, qualifiedDividends, ordinaryDividends } = inputs;
  const income = taxableInterest + ordinaryDividends;
  if (income === 0) return [];
  const balance = Math.max(1, Math.round(income / (ASSUMED_TAXABLE_YIELD_PCT / 100)));
  const yieldPct = (amount: number) => Math.round((amount / balance) * 10_000) / 100;
  const qualifiedRatio =
    ordinaryDividends === 0 ? 0 : Math.min(1, qualifiedDividends / ordinaryDividends);
  const isJoint = inputs.filingStatus === 'marriedFilingJointly';
  accounts.push({
    id: newId(),
    type: 'taxable',
    name: ESTIMATED_BROKERAGE_NAME,
    ownerPersonId: isJoint ? null : (household.people[0]?.id ?? ''),
    annualReturnPct: null,
    balance,
    costBasis: balance,
    interestYieldPct: yieldPct(taxableInterest),
    dividendYieldPct: yieldPct(ordinaryDividends),
    qualifiedRatio: Math.round(qualifiedRatio * 100) / 100,
    reinvestDividends: true,
    annualContribution: 0,
  });
  return [
    {
      status: 'defaulted',
      ...sourceOf(inputs),
      detail: `Your ${plainDollars(income)} of interest + dividends implies roughly a ${plainDollars(balance)} taxable balance at a ${ASSUMED_TAXABLE_YIELD_PCT}% yield, an estimate to replace with the real balance and cost basis on the Accounts screen. ${qualifiedShareNote(inputs)}`,
      confidence: 'estimated',
      target: `accounts[${accounts.length - 1}]`,
    },
  ];
}

function sourceOf({
  taxableInterest,
  ordinaryDividends,
}: TenFortyInputs): Pick<ImportReviewLine, 'source' | 'locator'> {
  const [name, ...lines] =
    ordinaryDividends === 0
      ? ['line 2b (taxable interest)', '2b']
      : taxableInterest === 0
        ? ['lines 3a/3b (dividends)', '3a', '3b']
        : ['lines 2b/3a/3b (interest & dividends)', '2b', '3a', '3b'];
  const note = `balance implied by a ${ASSUMED_TAXABLE_YIELD_PCT}% yield`;
  return {
    source: `From your 1040, ${name}`,
    locator: { kind: 'derived', from: lines.map(form1040Line), note },
  };
}

function qualifiedShareNote({ qualifiedDividends, ordinaryDividends }: TenFortyInputs): string {
  if (ordinaryDividends === 0) {
    return 'Line 3b (ordinary dividends) is $0, so the balance is implied by your line 2b interest alone, and the account carries no dividend yield and no qualified share.';
  }
  if (qualifiedDividends > ordinaryDividends) {
    return `Line 3a (${plainDollars(qualifiedDividends)}) is larger than line 3b (${plainDollars(ordinaryDividends)}), and 3a is the qualified portion of 3b, so the qualified share was capped at 100%. Check both lines on your return, and the qualified share on the Accounts screen.`;
  }
  return 'The qualified-dividend share was kept.';
}

/**
 * Returns a review line if the return has qualified dividends (line 3a) but no ordinary dividends
 * (line 3b). Line 3a is a part of line 3b, so no balance can be estimated from it alone.
 */
export function dividendsLeftOut({
  taxableInterest,
  qualifiedDividends,
  ordinaryDividends,
}: TenFortyInputs): ImportReviewLine[] {
  if (qualifiedDividends === 0 || ordinaryDividends > 0) return [];
  const next =
    taxableInterest > 0
      ? `The draft already holds a “${ESTIMATED_BROKERAGE_NAME}” account, sized from your line 2b interest alone, so its dividend yield and qualified share are both 0; set them on that account on the Accounts screen rather than adding a second one.`
      : 'Then add the brokerage account with its real balance and qualified share on the Accounts screen.';
  return [
    unmappedItem(
      'From your 1040, line 3a (qualified dividends)',
      `${plainDollars(qualifiedDividends)} of qualified dividends with line 3b (ordinary dividends) at $0. Line 3a is the qualified portion of line 3b, so with 3b empty there is no dividend total to size a taxable balance from and none of it was applied. Check line 3b on your return. ${next}`,
      form1040Line('3a'),
    ),
  ];
}
