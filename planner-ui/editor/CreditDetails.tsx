import { type ReactNode, useState } from 'react';
import {
  type AcaContractEdit,
  removeStaleAcaContracts,
} from '#engine/model/acaContractRemovals.ts';
import type { HealthcareConfig, Plan } from '#engine/model/plan.ts';
import { usePlan } from '../form/planContext.ts';

interface CreditDetailsProps<Value> {
  /** The value that the wrapped fields edit. It is compared with `===`. */
  readonly value: Value;
  /** The kind of change. If it removes details, the plan records it as the reason. */
  readonly edit: AcaContractEdit;
  readonly children: (change: ChangeWithDetails<Value>) => ReactNode;
}

type ChangeWithDetails<Value> = (value: Value, mutator: (plan: Plan) => void) => void;

type StoredDetails = Pick<HealthcareConfig, 'acaYears' | 'acaYearsRemoved'>;

/**
 * Wraps fields on which details of the premium tax credit depend. A new value removes the details
 * that no longer apply. They come back if the user restores the value that a field had when it got
 * the focus.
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
    // biome-ignore lint/a11y/noStaticElementInteractions: the element only watches the focus of its field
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
