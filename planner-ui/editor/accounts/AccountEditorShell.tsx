import type { ReactNode } from 'react';
import type { Account } from '#engine/model/plan.ts';
import { ACCOUNT_LABEL } from '#report-model/planLabels.ts';
import { MoneyField } from '../../form/MoneyField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { TextField } from '../../form/TextField.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { JOINT, ownerHelp, ownerOptions } from './accountOwners.ts';
import { updateAccountField } from './accountWrites.ts';
import { lowerLateStartAge } from './annuityStartAge.ts';
import { ContributionFields } from './ContributionFields.tsx';
import { EstateBeneficiaryFields } from './EstateBeneficiaryFields.tsx';
import { InvestmentFields } from './InvestmentFields.tsx';
import { useAccountCommit } from './useAccountCommit.ts';

interface AccountEditorShellProps {
  readonly account: Account;
  readonly index: number;
  /** The further fields for the account's type. */
  readonly children: ReactNode;
}

/** The fields that several types of account share, around those for the account's own type. */
export function AccountEditorShell({ account, index, children }: AccountEditorShellProps) {
  const { plan, update } = usePlan();
  const commit = useAccountCommit(index);
  const { type, name, ownerPersonId } = account;
  const path = `accounts.${index}`;
  return (
    <>
      <Fields>
        <TextField
          path={`${path}.name`}
          value={name}
          onCommit={(text) => commit('name', text || ACCOUNT_LABEL[type])}
        />
        <SelectField
          help={ownerHelp(account, plan.household.people.length)}
          path={`${path}.ownerPersonId`}
          options={ownerOptions(plan, type)}
          value={ownerPersonId ?? JOINT}
          onCommit={(owner) =>
            update((draft) => {
              updateAccountField(draft, index, 'ownerPersonId', owner === JOINT ? null : owner);
              lowerLateStartAge(draft, index);
            })
          }
        />
        {'balance' in account && (
          <MoneyField
            path={`${path}.balance`}
            value={account.balance}
            onCommit={(balance) => commit('balance', balance ?? 0)}
          />
        )}
      </Fields>
      {children}
      <Fields>
        <InvestmentFields account={account} index={index} />
      </Fields>
      <Fields>
        <ContributionFields account={account} index={index} />
        <EstateBeneficiaryFields account={account} index={index} />
      </Fields>
    </>
  );
}
