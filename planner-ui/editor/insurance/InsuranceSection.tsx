/*
 * Puts the insurance editor together: the list of policies, the buttons that add them, the care
 * events and the LTC stress test. `titledPolicies` arranges the list for display but passes along
 * each policy's index in the plan, and both editing and removal use that index. The panels below
 * take no props and read the same plan from context, so a change to a policy or a care event
 * reaches the stress test without any wiring here.
 */
import { usePlan } from '../../form/planContext.ts';
import { addAndFocus } from '../../kit/addAndFocus.ts';
import { Button } from '../../kit/Button.tsx';
import { EmptyState } from '../../kit/EmptyState.tsx';
import { Record } from '../../kit/Record.tsx';
import { RecordList } from '../../kit/RecordList.tsx';
import { LearnAboutScreen } from '../../learn/LearnAboutScreen.tsx';
import { LearnLink } from '../../learn/LearnLink.tsx';
import { LEARN } from '../../learn/learnLinks.ts';
import { AddButtons, EditorSection } from '../EditorSection.tsx';
import { CareEvents } from './CareEvents.tsx';
import { InsuranceFields } from './InsuranceFields.tsx';
import { LtcStressPanel } from './LtcStressPanel.tsx';
import {
  INSURANCE_KIND_ORDER,
  INSURANCE_LABEL,
  type InsuranceKind,
  makeInsurance,
} from './policyDefaults.ts';
import { titledPolicies } from './titledPolicies.ts';

export function InsuranceSection() {
  const { plan, update } = usePlan();
  // Run inside `addAndFocus`, which takes the user to the new record once it exists.
  const add = (kind: InsuranceKind) =>
    update(({ household, insurance }) => {
      // A new policy needs a person to refer to, so the first one in the household is used; the
      // user can choose another in the fields. In a household without people, nothing is added.
      const [first] = household.people;
      if (first) insurance.push(makeInsurance(kind, first.id));
    });
  return (
    <EditorSection
      section="insurance"
      hint={
        <>
          Long-term-care and permanent-life policies. Premiums feed your spending; permanent-life
          cash value is an asset in net worth, and the death benefit pays income-tax-free at the
          insured's death. Add care events to test whether an LTC policy offsets a late-life care
          shock. <LearnLink {...LEARN.insuranceOverview} />
        </>
      }
      below={<LearnAboutScreen />}
    >
      {plan.insurance.length === 0 && <EmptyState>No policies yet. Add one below.</EmptyState>}
      <RecordList path="insurance">
        {titledPolicies(plan.insurance).map(({ policy, index, title }) => (
          <Record
            // Policies of different kinds may share an id.
            key={`${policy.kind} ${policy.id}`}
            chip={INSURANCE_LABEL[policy.kind]}
            title={title}
            removeLabel={`Remove ${INSURANCE_LABEL[policy.kind]} ${title}`}
            onRemove={() => update(({ insurance }) => insurance.splice(index, 1))}
          >
            <InsuranceFields policy={policy} index={index} />
          </Record>
        ))}
      </RecordList>
      <AddButtons>
        {INSURANCE_KIND_ORDER.map((kind) => (
          <Button key={kind} small onClick={() => addAndFocus(() => add(kind))}>
            + {INSURANCE_LABEL[kind]}
          </Button>
        ))}
      </AddButtons>
      <CareEvents />
      <LtcStressPanel />
    </EditorSection>
  );
}
