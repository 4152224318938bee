/*
 * Renders a checkbox for each entry of `STATEMENTS` and translates between ticks and stored
 * assertions. The table serves both directions: a stored value equal to `whenTrue` shows as
 * ticked, and a commit stores either `whenTrue` or 'unsupported'. The component has no state of
 * its own, so the parent must pass the changed assertions back in for a tick to show.
 */
import type { AcaYearContractAssertions } from '#engine/model/acaYearContracts.ts';
import { CheckboxField } from '../../../form/CheckboxField.tsx';

/**
 * Statements that rule out what the planner does not model. For each one that the user confirms,
 * the plan stores its `whenTrue`.
 */
const STATEMENTS = [
  {
    fact: 'coverageEligibility',
    whenTrue: 'supported',
    label: 'Everyone covered is eligible for the credit',
    help: 'From 2027 on, this also says that everyone on the return who lives here lawfully without being a citizen is a lawful permanent resident, a Cuban or Haitian entrant, or a resident under a Compact of Free Association.',
  },
  {
    fact: 'form8814',
    whenTrue: 'notApplicable',
    label: "No parent reports a child's interest or dividends",
    help: 'Parents would do so with form 8814.',
  },
  {
    fact: 'specialAllocation',
    whenTrue: 'notApplicable',
    label: 'No policy is shared with another tax return',
    help: 'It would be shared out on form 8962, as in a year of marriage or divorce.',
  },
  {
    fact: 'marriedFilingSeparatelyException',
    whenTrue: 'notApplicable',
    label: 'Nobody claims the exception for married people who file separately',
    help: 'It is there for victims of domestic abuse and for abandoned spouses.',
  },
  {
    fact: 'selfEmployedHealthInsuranceDeduction',
    whenTrue: 'notApplicable',
    label: 'Nobody deducts these premiums as self-employed',
    help: 'The deduction for self-employed health insurance and the credit depend on each other.',
  },
  {
    fact: 'otherMaterialFacts',
    whenTrue: 'none',
    label: 'Nothing else unusual affects the credit',
    help: 'If you are not sure, leave it open. The plan then pays the full premium.',
  },
] as const;

interface CreditStatementsProps {
  readonly assertions: AcaYearContractAssertions;
  readonly onChange: (assertions: AcaYearContractAssertions) => void;
}

/**
 * Each change hands over a full copy of the assertions with one fact replaced. Unticking the last
 * statement, for example, turns `otherMaterialFacts` from 'none' into 'unsupported' and keeps the
 * other five. A single 'unsupported' is enough for `CreditYears` to label the row as not counted.
 */
export function CreditStatements({ assertions, onChange }: CreditStatementsProps) {
  return STATEMENTS.map(({ fact, whenTrue, label, help }) => (
    <CheckboxField
      key={fact}
      label={label}
      help={help}
      value={assertions[fact] === whenTrue}
      onCommit={(isTrue) => onChange({ ...assertions, [fact]: isTrue ? whenTrue : 'unsupported' })}
    />
  ));
}
