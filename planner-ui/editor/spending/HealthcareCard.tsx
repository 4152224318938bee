/*
 * Edits the plan's healthcare costs: premiums before and after 65, the premium tax credit and
 * relief from Medicare surcharges. Most edits go straight into the plan through update, but the
 * premium before 65 passes through CreditDetails, which supplies the function that commits it. The
 * notice about wages reads a projection result instead of form values, so it appears only when
 * there is one. Surcharge relief is stored only while at least one of its switches is on.
 */
import { dobMonth } from '#engine/model/household.ts';
import type { Plan } from '#engine/model/plan.ts';
import { marketplaceMonths } from '#engine/projection/annualPass/healthcare/healthcareExpenses.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { CheckboxField } from '../../form/CheckboxField.tsx';
import { MoneyField } from '../../form/MoneyField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { Card } from '../../kit/Card.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { Fold } from '../../kit/Fold.tsx';
import { Notice } from '../../kit/Notice.tsx';
import { LEARN } from '../../learn/learnLinks.ts';
import { useSoundProjection } from '../../workspace/useSoundProjection.ts';
import { CreditDetails } from '../CreditDetails.tsx';
import { CreditYears } from './credit/CreditYears.tsx';
import styles from './HealthcareCard.module.css';

export function HealthcareCard() {
  const { plan, update } = usePlan();
  const { healthcare } = plan.expenses;
  return (
    <Card title="Healthcare">
      <Fields>
        <CreditDetails value={healthcare.pre65MonthlyPremiumPerPerson} edit="premiumChanged">
          {(change) => (
            <MoneyField
              help="The full price of a marketplace plan. It is paid until 65 from the plan's first year on, also while you work."
              learn={LEARN.healthcareBefore65}
              path="expenses.healthcare.pre65MonthlyPremiumPerPerson"
              value={healthcare.pre65MonthlyPremiumPerPerson}
              onCommit={(amount) =>
                change(amount ?? 0, ({ expenses }) => {
                  // The amount is handed over twice: as the new value for CreditDetails, and here
                  // as the edit to make in the plan. Both turn an empty entry into 0, and they
                  // must agree.
                  expenses.healthcare.pre65MonthlyPremiumPerPerson = amount ?? 0;
                })
              }
            />
          )}
        </CreditDetails>
        <MoneyField
          help="Part D with a Medigap policy, or a Medicare Advantage plan. The plan adds Part B by itself."
          learn={LEARN.healthcareAfter65}
          path="expenses.healthcare.medicareExtrasMonthlyPerPerson"
          value={healthcare.medicareExtrasMonthlyPerPerson}
          onCommit={(amount) =>
            update(({ expenses }) => {
              expenses.healthcare.medicareExtrasMonthlyPerPerson = amount ?? 0;
            })
          }
        />
        <CheckboxField
          label="Premium tax credit"
          help="Takes the marketplace credit off the premium before 65. It needs some details of each year. It is not counted under a dynamic spending policy."
          learn={LEARN.acaCredit}
          value={healthcare.applyAcaCredit}
          onCommit={(isApplied) =>
            update(({ expenses }) => {
              expenses.healthcare.applyAcaCredit = isApplied;
            })
          }
        />
      </Fields>
      <div role="status" className={styles['premium']}>
        <PremiumAtWork />
      </div>
      {healthcare.applyAcaCredit && <CreditYears />}
      <SurchargeRelief />
    </Card>
  );
}

/**
 * Tells people with wages that the plan pays the premium from its first year on, even if an
 * employer insures them.
 */
function PremiumAtWork() {
  const { plan, projection } = useSoundProjection();
  const [first] = projection?.result.years ?? [];
  const paid = first && premiumsOf(first, plan);
  // The amount is undefined without a first year, and 0 when nobody has marketplace months or the
  // premium is 0. Either one suppresses the notice.
  if (!paid || first.incomes.wages === 0) return null;
  const hasCredit = plan.expenses.healthcare.applyAcaCredit;
  return (
    <Notice kind="info">
      Your plan pays {fmtMoney(paid)} for this in {first.year} already
      {hasCredit && ' (before its tax credit)'}, while you work. If an employer insures you, enter
      $0 here, and the premiums from your last day at work to 65
      {hasCredit && ', less the tax credit you expect,'} as one-time goals.
    </Notice>
  );
}

/**
 * The marketplace premiums of the plan's first year. Adds no inflation, because they are entered in
 * that year's prices.
 */
function premiumsOf({ people }: YearResult, { household, expenses }: Plan): number {
  // Matches people by id, because the year's result and the household are separate lists. Somebody
  // whom the year's result lacks adds 0 months.
  const months = household.people.map(({ id, dob }) => {
    const person = people.find(({ personId }) => personId === id);
    return person ? marketplaceMonths(person, dobMonth(dob)) : 0;
  });
  const paidMonths = months.reduce((sum, count) => sum + count, 0);
  // The premium is per person and month, so the months of all people are added first: 12 and 5
  // months at 800 a month give 17 × 800 = 13,600.
  return paidMonths * expenses.healthcare.pre65MonthlyPremiumPerPerson;
}

/**
 * Doubles as the marker for nothing stored: SurchargeRelief compares with this very object, so it
 * must stay one shared constant and not become a fresh object on each render.
 */
const NO_RELIEF = { survivorYears: false, retirementYears: false };

/**
 * Hiding the survivor switch for a single person does not clear its stored value, because each
 * change is merged over what the plan holds.
 */
function SurchargeRelief() {
  const { plan, update } = usePlan();
  const { ssa44 = NO_RELIEF } = plan.expenses.healthcare;
  const change = (changes: Partial<typeof NO_RELIEF>) =>
    update(({ expenses: { healthcare } }) => {
      // Starts from both off, applies what the plan holds and then the change, so flipping one
      // switch leaves the other as it was.
      const relief = { ...NO_RELIEF, ...healthcare.ssa44, ...changes };
      // Switching off the last relief deletes the member. If an object with both values false were
      // stored instead, the fold would still count as set, since that object is not NO_RELIEF.
      if (relief.survivorYears || relief.retirementYears) healthcare.ssa44 = relief;
      else delete healthcare.ssa44;
    });
  return (
    <Fold title="Lower Medicare surcharges after a life event" isSet={ssa44 !== NO_RELIEF}>
      <Fields>
        {plan.household.people.length > 1 && (
          <CheckboxField
            label="SSA-44 survivor relief"
            help="After a death, Medicare surcharges follow the newer income if it is lower. The survivor asks for it with form SSA-44."
            learn={LEARN.ssa44}
            value={ssa44.survivorYears}
            onCommit={(survivorYears) => change({ survivorYears })}
          />
        )}
        <CheckboxField
          label="SSA-44 retirement relief"
          help="After the end of work, Medicare surcharges follow the newer income if it is lower. You ask for it with form SSA-44."
          learn={LEARN.ssa44}
          value={ssa44.retirementYears}
          onCommit={(retirementYears) => change({ retirementYears })}
        />
      </Fields>
    </Fold>
  );
}
