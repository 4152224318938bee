import { mapProjectionLabAccountType } from './accountTypeKeywords.ts';

/** Tells from a broker's label what kind of account it is. What says nothing else is taxable. */
export function guessAccountTypeFromLabel(
  label: string,
): 'taxable' | 'traditional' | 'roth' | 'hsa' | 'cash' {
  const type = mapProjectionLabAccountType('', wordsOf(label));
  // No broker's account is a debt or a house, whatever its owner calls it.
  return type === null || type === 'debt' || type === 'property' ? 'taxable' : type;
}

/** Of a traditional or Roth account: whether it belongs to an employer's plan, and is no IRA. */
export function isEmployerPlanLabel(label: string): boolean {
  return /401|403|tsp/i.test(wordsOf(label));
}

/**
 * The label without the account's number: one number in eighty has 401 or 403 in it. A BrokerageLink
 * is the window through which a 401(k) trades.
 */
function wordsOf(label: string): string {
  const words = label.split(/\s+/).filter((word) => !ACCOUNT_NUMBER.test(word));
  return words.join(' ').replace(/brokeragelink/i, '401(k)');
}

/** Four digits on end, or the last few behind a mark that hides the others: "...403". */
const ACCOUNT_NUMBER = /\d{4}|^\(?(?:[.…*•#-]+|x+-?)\d/i;
