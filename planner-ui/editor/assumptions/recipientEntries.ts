import { useState } from 'react';
import type {
  RecipientSocialSecurity,
  StateTaxYearHouseholdFacts,
} from '#engine/model/householdYearFacts.ts';
import { usePlan } from '../../form/planContext.ts';
import { recordRecipientAmounts } from './yearFacts.ts';

export const RECIPIENT_SOCIAL_SECURITY_KEYS = [
  'grossSocialSecurity',
  'federallyIncludedSocialSecurity',
  'grossRailroadTier1',
  'federallyIncludedRailroadTier1',
] as const;

export type RecipientAmountKey = (typeof RECIPIENT_SOCIAL_SECURITY_KEYS)[number];

export type RecipientEntry = Pick<RecipientSocialSecurity, 'ownerPersonId'> & {
  readonly [Key in RecipientAmountKey]?: number | undefined;
};

export interface RecipientEntries {
  /** The amounts that a person's fields show, whether recorded or not. */
  readonly entryOf: (personId: string) => RecipientEntry;
  readonly isIncomplete: (personId: string) => boolean;
  readonly setRecipientField: (
    personId: string,
    key: RecipientAmountKey,
    amount: number | undefined,
  ) => void;
}

/**
 * A person's four amounts are recorded together: until all are there, the plan keeps what it has.
 */
export function useRecipientEntries({
  year,
  recipientSocialSecurity = [],
}: StateTaxYearHouseholdFacts): RecipientEntries {
  const { update } = usePlan();
  const [incomplete, setIncomplete] = useState<ReadonlyMap<string, RecipientEntry>>(new Map());

  const entryOf = (personId: string) =>
    incomplete.get(personId) ??
    recipientSocialSecurity.find(({ ownerPersonId }) => ownerPersonId === personId) ?? {
      ownerPersonId: personId,
    };

  return {
    entryOf,
    isIncomplete: (personId) => incomplete.has(personId),
    setRecipientField(personId, key, amount) {
      const entry: RecipientEntry = { ...entryOf(personId), [key]: amount };
      const others = new Map(incomplete);
      others.delete(personId);
      if (isComplete(entry)) {
        update((draft) => recordRecipientAmounts(draft, year, entry));
        setIncomplete(others);
      } else {
        setIncomplete(others.set(personId, entry));
      }
    },
  };
}

function isComplete(entry: RecipientEntry): entry is RecipientSocialSecurity {
  return RECIPIENT_SOCIAL_SECURITY_KEYS.every((key) => entry[key] !== undefined);
}
