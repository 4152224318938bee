import type { PlanRepair } from '#engine/migration/planRepairs.ts';
import { named } from './named.ts';

type Separation = Extract<PlanRepair, { kind: 'sharedIdSeparated' }>;

/** Explains the repair of two items with the same id, which the plan had mixed up. */
export function sharedIdSeparatedMessage(repair: Separation): string {
  const { accountName, renamedType, keptName, keptType } = repair;
  if (renamedType === 'property' && keptType === 'cash') {
    const cash = keptName.trim() === '' ? 'a cash account' : `the cash account ${keptName}`;
    return `${named(accountName, 'A property')} and ${cash} were stored under one internal reference, so the plan showed the property's value as cash. The property now has a reference of its own. Its value and the cash balance are as you entered them, and cash totals no longer include the property, so your figures change. Open Accounts to check both.`;
  }
  const noun = renamedType === 'property' || renamedType === 'debt' ? renamedType : 'policy';
  const separated = named(accountName, noun === 'policy' ? 'An insurance policy' : `A ${noun}`);
  const kept = named(keptName, isPolicy(keptType) ? 'another policy' : 'another account');
  return `${separated} and ${kept} were stored under one internal reference, ${collision(repair)}. The ${noun} now has a reference of its own, and both are as you entered them, so your figures change. Open ${pagesOf(repair)} to check both.`;
}

function collision({ renamedType, keptType }: Separation): string {
  if (renamedType === 'ltc') {
    return 'so the plan counted their benefit years together, and a year one policy paid used up a year of the other';
  }
  return renamedType === keptType
    ? 'so the plan kept one value for the two and left the other out of your totals'
    : 'so the plan showed one in place of the other in your year-by-year balances';
}

function pagesOf({ renamedType, keptType }: Separation): string {
  if (!isPolicy(renamedType)) return 'Accounts';
  return isPolicy(keptType) ? 'Insurance' : 'Accounts and Insurance';
}

function isPolicy(type: string): boolean {
  return type === 'permanentLife' || type === 'ltc';
}
