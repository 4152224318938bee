/*
 * Lets heirs be taxed at separate rates for traditional and HSA accounts. The presence of
 * `heirTaxByClass` in the plan is the switch: the checkbox creates or deletes it, and the two rate
 * fields show only while it exists. A class without its own rate shows `heirTaxRatePct`.
 */
import type { Assumptions } from '#engine/model/assumptions.ts';
import { CheckboxField } from '../../form/CheckboxField.tsx';
import { PercentField } from '../../form/NumberField.tsx';
import { usePlan } from '../../form/planContext.ts';

type HeirTaxClass = keyof NonNullable<Assumptions['heirTaxByClass']>;

export function HeirTaxByClassFields() {
  const { plan, update } = usePlan();
  const { heirTaxRatePct, heirTaxByClass } = plan.assumptions;
  const rateOf = (name: HeirTaxClass) => ({
    allowNull: true,
    path: `assumptions.heirTaxByClass.${name}`,
    value: heirTaxByClass?.[name] ?? heirTaxRatePct,
    onCommit: (rate: number | null) =>
      update(({ assumptions }) => setClassRate(assumptions, name, rate)),
  });
  return (
    <>
      <CheckboxField
        label="Override heir tax by account class"
        help="Takes separate rates for traditional and HSA accounts in place of the one rate for all pre-tax balances. An inherited traditional IRA may be taxed at 32%, say, and a modest HSA at 22%."
        value={heirTaxByClass !== undefined}
        onCommit={(isByClass) =>
          update(({ assumptions }) => {
            if (isByClass) {
              // Both classes start from the single rate, 30 and 30 if that is 30. They are copies,
              // so a later change of the single rate does not reach them.
              assumptions.heirTaxByClass = { traditional: heirTaxRatePct, hsa: heirTaxRatePct };
            } else delete assumptions.heirTaxByClass;
          })
        }
      />
      {heirTaxByClass && (
        <>
          <PercentField
            help="What heirs pay on an inherited traditional IRA or 401(k). Blank: the heir tax rate above."
            {...rateOf('traditional')}
          />
          <PercentField
            help="What heirs other than a spouse pay on an inherited HSA. Blank: the heir tax rate above."
            {...rateOf('hsa')}
          />
        </>
      )}
    </>
  );
}

function setClassRate(
  { heirTaxByClass }: Assumptions,
  name: HeirTaxClass,
  rate: number | null,
): void {
  if (!heirTaxByClass) return;
  // Deleting the key brings the single rate back for this class. The object stays even when both
  // keys are gone, so the checkbox remains ticked.
  if (rate === null) delete heirTaxByClass[name];
  else heirTaxByClass[name] = rate;
}
