import { compareCodeUnits } from '../foundation/codeUnitOrder.ts';
import type { Account } from '../model/accounts.ts';
import type { ConsequentialTaxable } from './annualPass/assumedCharacter.ts';
import type { YearResult } from './yearResult.ts';

/**
 * Roth withdrawals that would be taxed or penalized differently without the contributions that are
 * only assumed, because the plan does not state them. Those from Roth IRAs are added up by owner,
 * those from employers' Roth accounts by account.
 */
export interface AssumedRothBasisActivity {
  readonly byOwner: ReadonlyMap<string, number>;
  readonly byEmployerAccount: ReadonlyMap<string, number>;
}

export function publishedEntityFacts(
  accounts: readonly Account[],
  primaryPersonId: string,
  roth: AssumedRothBasisActivity,
  form8606: ConsequentialTaxable,
): Pick<
  YearResult,
  | 'ownedRothIraPoolActivity'
  | 'employerRothAccountActivity'
  | 'ownedTraditionalIraAggregateActivity'
> {
  const { distributions, conversions, annuityPayments } = form8606;
  const owners = new Set([
    ...distributions.keys(),
    ...conversions.keys(),
    ...annuityPayments.keys(),
  ]);
  return {
    ownedRothIraPoolActivity: positive(roth.byOwner).map(([ownerPersonId, withdrawal]) => ({
      ownerPersonId,
      assumedBasisConsequential: { withdrawal },
    })),
    employerRothAccountActivity: positive(roth.byEmployerAccount).map(([accountId, withdrawal]) => {
      const owner = accounts.find(({ id }) => id === accountId)?.ownerPersonId;
      return {
        accountId,
        ownerPersonId: owner ?? primaryPersonId,
        assumedBasisConsequential: { withdrawal },
      };
    }),
    ownedTraditionalIraAggregateActivity: [...owners]
      .sort(compareCodeUnits)
      .map((ownerPersonId) => ({
        ownerPersonId,
        assumedBasisConsequential: {
          distributions: distributions.get(ownerPersonId) ?? 0,
          conversions: conversions.get(ownerPersonId) ?? 0,
          annuityPayments: annuityPayments.get(ownerPersonId) ?? 0,
        },
      })),
  };
}

const positive = (amounts: ReadonlyMap<string, number>): [string, number][] =>
  [...amounts].filter(([, amount]) => amount > 0).sort(([a], [b]) => compareCodeUnits(a, b));
