import { usePlan } from '../../form/planContext.ts';
import { type AccountField, type AccountFieldValue, updateAccountField } from './accountWrites.ts';

type AccountCommit = <Key extends AccountField>(key: Key, value: AccountFieldValue<Key>) => void;

/**
 * Returns a function that writes one member of an account, or removes it if the value is undefined.
 */
export function useAccountCommit(accountIndex: number): AccountCommit {
  const { update } = usePlan();
  return (key, value) => update((plan) => updateAccountField(plan, accountIndex, key, value));
}
