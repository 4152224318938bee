import type { Account, Pension, Plan, TraditionalAccount } from '#engine/model/plan.ts';
import { isPublicPensionSourceKind } from '#engine/tax/pensionSourceKinds.ts';

// The functions in this file find accounts that lack facts which a state asks for.

/**
 * Returns the accounts for which nobody knows how much of the contributions Massachusetts has
 * already taxed. The state does not tax this part again when it is paid out.
 */
export function accountsOfUnknownBasis({ accounts, stateTaxFacts }: Plan): readonly Account[] {
  return accounts.filter((account) => {
    switch (account.type) {
      case 'pension':
        return (
          account.stateEligibility?.knownPreviouslyTaxedBasis === undefined &&
          !isPublicPensionSourceKind(account.source)
        );
      case 'traditional':
      case 'annuity':
        return !isOnRecord(account);
      case 'roth':
        return account.inherited !== undefined && !isOnRecord(account);
      default:
        return false;
    }
  });

  function isOnRecord({ id }: Account): boolean {
    return (stateTaxFacts.basisPoolEvidence ?? []).some(
      ({ accountId, state, openingBasis }) =>
        accountId === id && state === 'MA' && openingBasis !== undefined,
    );
  }
}

export function employerPlansOfUnknownType({ accounts }: Plan): TraditionalAccount[] {
  return accounts
    .filter((account) => account.type === 'traditional')
    .filter(({ kind, employerPlanType }) => kind === 'employer' && employerPlanType === undefined);
}

const UNKNOWN_SOURCES: readonly Pension['source'][] = ['public', 'unknownPublic', 'unknownPrivate'];

export function pensionsOfUnknownSource({ accounts }: Plan): Pension[] {
  return accounts
    .filter((account) => account.type === 'pension')
    .filter(({ source }) => source !== undefined && UNKNOWN_SOURCES.includes(source));
}
