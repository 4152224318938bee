import type { TipsLadder } from '#engine/model/plan.ts';
import { PARAMETER_PROVENANCE } from '#engine/params/provenance.ts';
import { CheckboxField } from '../../form/CheckboxField.tsx';
import { MoneyField } from '../../form/MoneyField.tsx';
import { NumberField } from '../../form/NumberField.tsx';
import { usePlan, usePlanDollarsWord } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { TextField } from '../../form/TextField.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { Record } from '../../kit/Record.tsx';
import { isOrdinarySavings } from '../accounts/accountKinds.ts';
import { accountOptions } from '../accounts/accountTitles.ts';
import { LadderQuote } from './LadderQuote.tsx';

const PURPOSES = [
  { value: 'floor', label: 'Essential-spending floor' },
  { value: 'bridge', label: 'Social Security bridge' },
] as const;

const REAL_YIELD_SOURCE = PARAMETER_PROVENANCE.find(({ id }) => id === 'real-yield-curve');

interface LadderRowProps {
  readonly ladder: TipsLadder;
  readonly index: number;
  /** The projection's first year. */
  readonly startYear: number;
}

export function LadderRow({ ladder, index, startYear }: LadderRowProps) {
  const { plan, update } = usePlan();
  const dollarsWord = usePlanDollarsWord();
  const path = `incomeFloor.ladders.${index}`;
  const savings = plan.accounts.filter(isOrdinarySavings);
  const { purchase } = ladder;

  const change = (mutator: (own: TipsLadder) => void) =>
    update(({ incomeFloor }) => {
      const own = incomeFloor?.ladders.find(({ id }) => id === ladder.id);
      if (own) mutator(own);
    });
  const remove = () =>
    update(({ incomeFloor }) => {
      if (!incomeFloor) return;
      incomeFloor.ladders = incomeFloor.ladders.filter(({ id }) => id !== ladder.id);
    });
  const changePurchase = (changes: Partial<NonNullable<TipsLadder['purchase']>>) =>
    change((own) => {
      if (own.purchase) Object.assign(own.purchase, changes);
    });

  return (
    <Record
      chip={ladder.purpose === 'bridge' ? 'Bridge' : 'Floor'}
      title={ladder.name}
      onRemove={remove}
    >
      <Fields>
        <TextField
          path={`${path}.name`}
          value={ladder.name}
          onCommit={(name) =>
            change((own) => {
              own.name = name || 'TIPS ladder';
            })
          }
        />
        <SelectField
          help="Labeling only: a bridge covers the years until a delayed Social Security claim; a floor covers essential spending. The math is the same."
          path={`${path}.purpose`}
          options={PURPOSES}
          value={ladder.purpose}
          onCommit={(purpose) =>
            change((own) => {
              own.purpose = purpose;
            })
          }
        />
        <MoneyField
          help={`The level inflation-adjusted income the ladder pays in each payout year. TIPS index to CPI, so this stays constant in ${dollarsWord} dollars. Quotes price each rung on the embedded Treasury real-yield curve.`}
          source={REAL_YIELD_SOURCE}
          path={`${path}.annualRealAmount`}
          value={ladder.annualRealAmount}
          onCommit={(amount) =>
            change((own) => {
              own.annualRealAmount = amount ?? 0;
            })
          }
        />
        <NumberField
          path={`${path}.startYear`}
          value={ladder.startYear}
          onCommit={(year) =>
            change((own) => {
              own.startYear = Math.round(year ?? 0);
            })
          }
        />
        <NumberField
          path={`${path}.endYear`}
          value={ladder.endYear}
          onCommit={(year) =>
            change((own) => {
              own.endYear = Math.round(year ?? 0);
            })
          }
        />
        <CheckboxField
          label="Purchase in the plan"
          help="When on, the quoted cost is withdrawn from the funding account in the purchase year (realizing capital gains pro-rata if it sells appreciated holdings). When off, the ladder is treated as already owned."
          value={purchase !== undefined}
          onCommit={(isPurchased) =>
            change((own) => {
              if (isPurchased) {
                own.purchase = {
                  year: Math.min(startYear, own.startYear - 1),
                  fundingAccountId: savings[0]?.id ?? '',
                };
              } else delete own.purchase;
            })
          }
        />
        {purchase && (
          <>
            <SelectField
              path={`${path}.purchase.fundingAccountId`}
              placeholder={savings.length > 0 ? 'Choose an account' : 'No cash/taxable account'}
              options={accountOptions(plan.accounts, isOrdinarySavings)}
              value={savings.find(({ id }) => id === purchase.fundingAccountId)?.id ?? ''}
              onCommit={(fundingAccountId) => changePurchase({ fundingAccountId })}
            />
            <NumberField
              hint="Must be before the first payout year."
              path={`${path}.purchase.year`}
              value={purchase.year}
              onCommit={(year) => changePurchase({ year: Math.round(year ?? 0) })}
            />
          </>
        )}
      </Fields>
      <LadderQuote ladder={ladder} index={index} startYear={startYear} />
    </Record>
  );
}
