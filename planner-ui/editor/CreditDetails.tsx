import { type ReactNode, useState } from 'react';
import {
  type AcaContractEdit,
  removeStaleAcaContracts,
} from '#engine/model/acaContractRemovals.ts';
import type { HealthcareConfig, Plan } from '#engine/model/plan.ts';
import { usePlan } from '../form/planContext.ts';

interface CreditDetailsProps<Value> {
  /** What the field around it edits. */
  readonly value: Value;
  /** Says in the plan why the details went. */
  readonly edit: AcaContractEdit;
  readonly children: (change: ChangeWithDetails<Value>) => ReactNode;
}

type ChangeWithDetails<Value> = (value: Value, mutator: (plan: Plan) => void) => void;

type StoredDetails = Pick<HealthcareConfig, 'acaYears' | 'acaYearsRemoved'>;

/**
 * For a field that the details of the premium tax credit rest on: another value removes those that no
 * longer hold. On the way to the right one, people pass through others, so the details come back with the
 * value that the field had when it was entered.
 */
export function CreditDetails<Value>({ value, edit, children }: CreditDetailsProps<Value>) {
  const { plan, update } = usePlan();
  const [atFocus, setAtFocus] = useState<{ value: Value; details: StoredDetails } | null>(null);
  const change: ChangeWithDetails<Value> = (next, mutator) => {
    update((draft) => {
      mutator(draft);
      const { healthcare } = draft.expenses;
      if (next === atFocus?.value) restoreDetails(healthcare, atFocus.details);
      else removeStaleAcaContracts(healthcare, edit);
    });
  };
  const remember = () => {
    const { acaYears, acaYearsRemoved } = plan.expenses.healthcare;
    setAtFocus({ value, details: { acaYears, acaYearsRemoved } as StoredDetails });
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only watches the field in it
    <div onFocus={remember}>{children(change)}</div>
  );
}

function restoreDetails(
  healthcare: HealthcareConfig,
  { acaYears, acaYearsRemoved }: StoredDetails,
): void {
  delete healthcare.acaYears;
  delete healthcare.acaYearsRemoved;
  if (acaYears) healthcare.acaYears = structuredClone(acaYears);
  if (acaYearsRemoved) healthcare.acaYearsRemoved = structuredClone(acaYearsRemoved);
}
