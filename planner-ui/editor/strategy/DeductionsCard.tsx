import type { ItemizedDeductions, Strategies } from '#engine/model/strategies.ts';
import { MoneyField } from '../../form/MoneyField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { Card } from '../../kit/Card.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { Fold } from '../../kit/Fold.tsx';
import { LearnLink } from '../../learn/LearnLink.tsx';
import { LEARN } from '../../learn/learnLinks.ts';
import { useSoundProjection } from '../../workspace/useSoundProjection.ts';

const DEDUCTIONS = ['stateAndLocalTaxes', 'mortgageInterest', 'charitable'] as const;

const NO_DEDUCTIONS: ItemizedDeductions = {
  stateAndLocalTaxes: 0,
  mortgageInterest: 0,
  charitable: 0,
};

export function DeductionsCard() {
  const { plan, update } = usePlan();
  const { qcdAnnual, itemizedDeductions } = plan.strategies;
  const givesNothing = useGivesNothing();
  return (
    <Card title="Giving and deductions">
      <Fields>
        <MoneyField
          help="Given from an IRA straight to charity each year. Not used in years with a scheduled gift."
          learn={LEARN.qcd}
          path="strategies.qcdAnnual"
          value={qcdAnnual}
          warning={givesNothing ? GIVES_NOTHING : null}
          onCommit={(amount) =>
            update(({ strategies }) => {
              strategies.qcdAnnual = amount ?? 0;
            })
          }
        />
        <MoneyField
          help="Losses that you may still deduct, from your last return."
          learn={LEARN.lossHarvesting}
          path="household.capitalLossCarryforward"
          value={plan.household.capitalLossCarryforward}
          onCommit={(amount) =>
            update(({ household }) => {
              household.capitalLossCarryforward = amount ?? 0;
            })
          }
        />
      </Fields>
      <Fold title="Itemized deductions" isSet={itemizedDeductions !== undefined}>
        <p>
          A year's amounts. They count in years in which they come to more than the standard
          deduction. <LearnLink {...LEARN.itemizedDeductions} />
        </p>
        <Fields>
          {DEDUCTIONS.map((member) => (
            <MoneyField
              key={member}
              path={`strategies.itemizedDeductions.${member}`}
              value={itemizedDeductions?.[member] ?? 0}
              onCommit={(amount) =>
                update((draft) => setDeduction(draft.strategies, member, amount ?? 0))
              }
            />
          ))}
        </Fields>
      </Fold>
    </Card>
  );
}

const GIVES_NOTHING =
  'Your plan never gives this: no IRA of your own has money once you are 70½. It is taken from no 401(k) and no inherited account.';

/** Whether the plan has a yearly gift, but the projection makes no gift in any year. */
function useGivesNothing(): boolean {
  const { plan, projection } = useSoundProjection();
  return (
    plan.strategies.qcdAnnual > 0 &&
    projection !== null &&
    projection.result.years.every(({ qcd }) => qcd === 0)
  );
}

/** Stores an amount. If all amounts are 0, removes `itemizedDeductions` from the plan. */
function setDeduction(
  strategies: Strategies,
  member: keyof ItemizedDeductions,
  amount: number,
): void {
  const deductions = { ...NO_DEDUCTIONS, ...strategies.itemizedDeductions, [member]: amount };
  if (Object.values(deductions).some((figure) => figure > 0)) {
    strategies.itemizedDeductions = deductions;
  } else {
    delete strategies.itemizedDeductions;
  }
}
