import type { Plan } from '#engine/model/plan.ts';
import type { SocialSecurityClaimant } from '#engine/socialSecurity/openClaims.ts';
import { usePlan } from '../../form/planContext.ts';
import { useCanChange } from '../../workspace/useCanChange.ts';
import type { Claims } from './sweepTexts.ts';

export const claimsOf = (claimants: readonly SocialSecurityClaimant[]): Claims =>
  Object.fromEntries(claimants.map(({ person, stream }) => [person.id, stream.claimAge]));

/**
 * Returns a function that puts claim ages into the plan; people without an entry keep theirs. Null
 * in a read-only workspace, and if `foundFor` is not the current version of the plan.
 */
export function useApplyClaims(foundFor: Plan | null): ((claims: Claims) => void) | null {
  const { update } = usePlan();
  const canChange = useCanChange(foundFor);
  if (!canChange) return null;
  return (claims) =>
    update((draft) => {
      for (const income of draft.incomes) {
        const claimAge = income.type === 'socialSecurity' && claims[income.personId];
        if (claimAge) income.claimAge = { ...claimAge };
      }
    });
}
