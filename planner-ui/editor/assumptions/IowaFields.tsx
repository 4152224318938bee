/*
 * Shows the Iowa facts of one year's row as four money fields followed by six yes/no selects. Each
 * control reads one fact and commits a patch that holds only that fact. The facts do not depend on
 * each other here: no answer hides, fills in or checks another.
 */
import { OptionalBooleanSelect } from '../../form/OptionalBooleanSelect.tsx';
import { OptionalMoneyField } from './OptionalNumberFields.tsx';
import type { YearRow } from './yearFacts.ts';

/**
 * The parameter of each commit must bear the exact name of its fact, because the shorthand `{
 * iowaTestNetIncome }` makes that name the key of the patch. An emptied amount arrives as
 * undefined, meaning unknown, while 0 is recorded as an amount. The selects keep the same
 * distinction: 'No' records false, and 'Unknown' takes the answer back.
 */
export function IowaFields({ facts, patch }: YearRow) {
  return (
    <>
      <OptionalMoneyField
        label="Iowa alternate tax net income"
        value={facts.iowaTestNetIncome}
        onCommit={(iowaTestNetIncome) => patch({ iowaTestNetIncome })}
      />
      <OptionalMoneyField
        label="Iowa combined spouse net income"
        value={facts.iowaCombinedSpouseTestNetIncome}
        onCommit={(iowaCombinedSpouseTestNetIncome) => patch({ iowaCombinedSpouseTestNetIncome })}
      />
      <OptionalMoneyField
        label="Iowa spouse taxable income"
        value={facts.iowaSpouseTaxableIncome}
        onCommit={(iowaSpouseTaxableIncome) => patch({ iowaSpouseTaxableIncome })}
      />
      <OptionalMoneyField
        label="Iowa claimant net income"
        value={facts.iowaClaimantTestNetIncome}
        onCommit={(iowaClaimantTestNetIncome) => patch({ iowaClaimantTestNetIncome })}
      />
      <OptionalBooleanSelect
        label="Iowa spouse NOL carry election"
        value={facts.iowaSpouseNolCarryElection}
        onCommit={(iowaSpouseNolCarryElection) => patch({ iowaSpouseNolCarryElection })}
      />
      <OptionalBooleanSelect
        label="Iowa claimed as dependent"
        value={facts.iowaClaimedAsDependent}
        onCommit={(iowaClaimedAsDependent) => patch({ iowaClaimedAsDependent })}
      />
      <OptionalBooleanSelect
        label="Iowa joint threshold election"
        value={facts.iowaClaimantJointThreshold}
        onCommit={(iowaClaimantJointThreshold) => patch({ iowaClaimantJointThreshold })}
      />
      <OptionalBooleanSelect
        label="Iowa senior for threshold"
        value={facts.iowaSeniorForThreshold}
        onCommit={(iowaSeniorForThreshold) => patch({ iowaSeniorForThreshold })}
      />
      <OptionalBooleanSelect
        label="Iowa alternate tax facts complete"
        value={facts.iowaAlternateTaxFactsComplete}
        onCommit={(iowaAlternateTaxFactsComplete) => patch({ iowaAlternateTaxFactsComplete })}
      />
      <OptionalBooleanSelect
        label="Iowa alternate tax eligible"
        value={facts.iowaAlternateTaxEligible}
        onCommit={(iowaAlternateTaxEligible) => patch({ iowaAlternateTaxEligible })}
      />
    </>
  );
}
