import { useState } from 'react';
import type { Plan, TraditionalAccount } from '#engine/model/plan.ts';
import { PREVIOUSLY_TAXED_BASIS } from '#engine/tax/stateTax/worksheet/pensionQuestions.ts';
import { afterPress } from '../../form/afterPress.ts';
import { usePlan } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { Fields } from '../../kit/Fields.tsx';
import type { Option } from '../../kit/option.ts';
import { updateAccountField } from '../accounts/accountWrites.ts';
import { OptionalMoneyField } from './OptionalNumberFields.tsx';

export type EmployerPlanType = NonNullable<TraditionalAccount['employerPlanType']>;

export const EMPLOYER_PLAN_TYPES: readonly Option<EmployerPlanType>[] = [
  { value: '401k', label: '401(k)' },
  { value: '403b', label: '403(b)' },
  { value: '457b', label: '457(b)' },
];

/**
 * Lets the user correct facts about accounts that the Optimize page has asked for. If a fact is
 * cleared here, that page asks for it again.
 */
export function AccountFacts() {
  const { plan, update } = usePlan();
  const { accounts, stateTaxFacts } = plan;
  const [emptied, setEmptied] = useState<EmptiedEvidence | null>(null);
  const planTypes = accounts.map(
    (account, index) =>
      account.type === 'traditional' &&
      account.employerPlanType && (
        <SelectField<EmployerPlanType | ''>
          key={account.id}
          path={`accounts.${index}.employerPlanType`}
          labelEnd={`: ${account.name}`}
          options={[{ value: '', label: 'Unknown' }, ...EMPLOYER_PLAN_TYPES]}
          value={account.employerPlanType}
          onCommit={(type) =>
            update((draft) =>
              updateAccountField(draft, index, 'employerPlanType', type || undefined),
            )
          }
        />
      ),
  );
  const recorded = stateTaxFacts.basisPoolEvidence ?? [];
  // Keeps the field of a cleared amount while it has the focus, so that the user can type another
  // amount.
  const shown = emptied ? recorded.toSpliced(emptied.index, 0, emptied.evidence) : recorded;
  const openingBasis = shown.map(
    (evidence, index) =>
      evidence.kind === 'pension' && (
        // biome-ignore lint/a11y/noStaticElementInteractions: the element only watches the focus of its field
        <div key={evidence.accountId} onBlur={() => afterPress(() => setEmptied(null))}>
          <OptionalMoneyField
            {...PREVIOUSLY_TAXED_BASIS}
            labelEnd={`: ${accounts.find(({ id }) => id === evidence.accountId)?.name}`}
            value={evidence === emptied?.evidence ? undefined : evidence.openingBasis}
            onCommit={(basis) => {
              const changed = basis === undefined ? [] : [{ ...evidence, openingBasis: basis }];
              const others = recorded.filter((one) => one !== evidence);
              update((draft) => {
                draft.stateTaxFacts.basisPoolEvidence = others.toSpliced(index, 0, ...changed);
              });
              setEmptied(basis === undefined ? { index, evidence } : null);
            }}
          />
        </div>
      ),
  );
  const fields = [...planTypes, ...openingBasis].filter(Boolean);
  return fields.length > 0 && <Fields>{fields}</Fields>;
}

/** A fact removed because its amount was cleared, while its field still has the focus. */
interface EmptiedEvidence {
  /** The fact's place in the plan's list. */
  readonly index: number;
  readonly evidence: NonNullable<Plan['stateTaxFacts']['basisPoolEvidence']>[number];
}
