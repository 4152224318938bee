/*
 * Renders the subsection where the user states facts about IRAs, with one row per account from
 * classifiableIraAccounts and one block per donor from contributionDonors. Both lists are derived
 * again from the plan in context on each render, so an edit to the plan can add or remove rows.
 * The heading and anchor are exported because the gift form links here by them.
 */
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { usePlan } from '../../form/planContext.ts';
import { Subsection } from '../Subsection.tsx';
import { ClassificationRow } from './ClassificationRow.tsx';
import { ContributionBlock } from './ContributionBlock.tsx';
import { contributionDonors } from './contributionDonors.ts';
import { classifiableIraAccounts } from './eligibilityFacts.ts';

/**
 * QcdForm gives this constant to its JumpLink, so the link and the Subsection below agree on one
 * target.
 */
export const RETIREMENT_ACTION_IRA_FACTS_ANCHOR = 'retirement-action-ira-facts';
export const RETIREMENT_ACTION_IRA_FACTS_HEADING = 'IRA facts on record';

/** Asks for facts that conversions and charitable gifts need, but that accounts do not contain. */
export function RetirementActionEligibilityFactsEditor() {
  const { plan } = usePlan();
  const accounts = classifiableIraAccounts(plan);
  const donors = contributionDonors(plan, projectionStartYear(plan, new Date()));
  // With neither an account nor a donor to ask about, the whole subsection goes, anchor included.
  if (accounts.length === 0 && donors.length === 0) return null;
  return (
    <Subsection
      title={RETIREMENT_ACTION_IRA_FACTS_HEADING}
      anchor={RETIREMENT_ACTION_IRA_FACTS_ANCHOR}
      hint="These are your own statements about your accounts, kept with the plan. Nothing is recorded until you confirm it, and a blank answer stays blank. If you change an account's type or owner, or a person's date of birth, the recorded facts that no longer apply are removed."
    >
      {accounts.map((account) => (
        <ClassificationRow key={account.id} account={account} />
      ))}
      {donors.map((donor) => (
        <ContributionBlock key={donor.person.id} {...donor} />
      ))}
    </Subsection>
  );
}
