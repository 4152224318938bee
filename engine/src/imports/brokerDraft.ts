import type { Account } from '../model/accounts.ts';
import { createEmptyPlan } from '../model/emptyPlan.ts';
import { guessAccountTypeFromLabel, isEmployerPlanLabel } from './accountLabels.ts';
import { BROKER_LABEL, type Broker, type BrokerAccountSummary } from './brokerAccounts.ts';
import { checkedDraft, type ReaderAnswer } from './checkedDraft.ts';
import { roundedDollars } from './dollarTexts.ts';
import { draftAccount } from './draftAccount.ts';
import { assumedItem, type ImportReviewLine, unmappedItem } from './importReview.ts';
import { newRecordId } from './newRecordId.ts';

/** Drafts a plan with the accounts of a broker's file, in the order of the file. */
export function draftPlanFromBrokerAccounts(
  broker: Broker,
  accounts: readonly BrokerAccountSummary[],
  newId = newRecordId,
): ReaderAnswer {
  const plan = createEmptyPlan({ name: `Imported from ${BROKER_LABEL[broker]}`, newId });
  const personId = plan.household.people[0]?.id ?? '';
  const review = accounts.flatMap((summary, index) => {
    const account = accountOf(summary, newId(), personId);
    plan.accounts.push(account);
    return accountLines(summary, account.type, `accounts[${index}]`);
  });
  return checkedDraft(plan, [...review, ONLY_BALANCES]);
}

function accountOf(
  { accountLabel, totalValue, costBasis }: BrokerAccountSummary,
  id: string,
  personId: string,
): Account {
  const type = guessAccountTypeFromLabel(accountLabel);
  const account = draftAccount(type, {
    id,
    name: accountLabel,
    amount: Math.max(0, totalValue),
    personId,
    isEmployerPlan: isEmployerPlanLabel(accountLabel),
    costBasis: costBasis === null ? undefined : Math.max(0, costBasis),
  });
  // Taxable accounts are taken for joint ones, and all others for the user's own. That is a choice,
  // because the file does not name owners.
  return type === 'taxable' ? account : { ...account, ownerPersonId: personId };
}

function accountLines(
  { accountLabel, totalValue, costBasis }: BrokerAccountSummary,
  type: Account['type'],
  target: string,
): ImportReviewLine[] {
  const assumed = (detail: string, note: string, place = target) =>
    assumedItem(accountLabel, detail, { kind: 'none', note }, place);
  const basisTarget = `${target}.costBasis`;
  const lines: ImportReviewLine[] = [];
  if (totalValue < 0) {
    lines.push(
      assumed(
        `The file's net-negative total of -${roundedDollars(-totalValue)} was clamped to a $0 balance. Set the real balance on the Accounts screen.`,
        'net-negative account totals cannot be modeled and were clamped to zero',
      ),
    );
  }
  if (type === 'taxable' && costBasis === null) {
    lines.push(
      assumed(
        'No cost basis in the file. Basis was set equal to the balance (no unrealized gain). Correct it on the Accounts screen.',
        'the imported broker file carried no cost basis for this account',
        basisTarget,
      ),
    );
  }
  if (type === 'taxable' && costBasis !== null && costBasis < 0) {
    lines.push(
      assumed(
        `The file's negative cost basis of -${roundedDollars(-costBasis)} was clamped to $0. Correct it on the Accounts screen.`,
        'a negative cost basis cannot be modeled and was clamped to zero',
        basisTarget,
      ),
    );
  }
  if ((type === 'traditional' || type === 'roth') && costBasis !== null) {
    lines.push(
      unmappedItem(
        accountLabel,
        `The file's ${roundedDollars(costBasis)} cost basis was not imported. Cost basis only applies to taxable accounts, and this was created as a ${type} account.`,
        { kind: 'none', note: 'cost basis does not apply to this account type' },
      ),
    );
  }
  const [typeName, owner] =
    type === 'taxable' ? ['taxable brokerage', 'the household'] : [type, 'you'];
  lines.push(
    assumed(
      `Created as a ${typeName} account (guessed from the name) owned by ${owner}. Change the type or owner on the Accounts screen if the guess is wrong.`,
      'account type guessed from the account name',
    ),
  );
  return lines;
}

const ONLY_BALANCES = unmappedItem(
  'Everything except balances',
  'Broker files carry no household, income, spending, or Social Security data. Enter those in the planner sections.',
  {
    kind: 'none',
    note: 'broker files carry no household, income, spending, or Social Security data',
  },
);
