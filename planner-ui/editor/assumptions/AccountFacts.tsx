import type { Plan, TraditionalAccount } from '#engine/model/plan.ts';
import { PREVIOUSLY_TAXED_BASIS } from '#engine/tax/stateTax/worksheet/pensionQuestions.ts';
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

/** What was said once of an account, to be corrected. What is cleared here is asked again. */
export function AccountFacts() {
  const { plan, update } = usePlan();
  const { accounts, stateTaxFacts } = plan;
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
  const openingBasis = stateTaxFacts.basisPoolEvidence?.map(
    (evidence, index) =>
      evidence.kind === 'pension' && (
        <OptionalMoneyField
          key={evidence.accountId}
          {...PREVIOUSLY_TAXED_BASIS}
          labelEnd={`: ${accounts.find(({ id }) => id === evidence.accountId)?.name}`}
          value={evidence.openingBasis}
          onCommit={(basis) => update((draft) => setOpeningBasis(draft, index, basis))}
        />
      ),
  );
  const fields = [...planTypes, ...(openingBasis ?? [])].filter(Boolean);
  return fields.length > 0 && <Fields>{fields}</Fields>;
}

function setOpeningBasis({ stateTaxFacts }: Plan, index: number, basis: number | undefined): void {
  const evidence = stateTaxFacts.basisPoolEvidence?.[index];
  if (evidence && basis !== undefined) evidence.openingBasis = basis;
  else stateTaxFacts.basisPoolEvidence?.splice(index, 1);
}
