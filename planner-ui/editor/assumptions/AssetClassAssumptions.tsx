/*
 * Shows a group of percent fields for each asset class and stores the user's edits as overrides in
 * the plan's assumptions. The fields display resolved parameters, while an edit goes through
 * `overrideParameter`, which writes only the one value that changed. `FIELDS_BY_CLASS` decides
 * which parameters a class offers and in what order. The reset button removes all overrides at
 * once.
 */
import { DEFAULT_ASSET_CLASS_PARAMS } from '#engine/markets/assetClassDefaults.ts';
import { resolveAssetClassParams } from '#engine/markets/assetClasses.ts';
import { ASSET_CLASS_IDS, type AssetClassId, type Plan } from '#engine/model/plan.ts';
import type { FieldHelp } from '../../form/HelpTip.tsx';
import { PercentField } from '../../form/NumberField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { Button } from '../../kit/Button.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { LEARN } from '../../learn/learnLinks.ts';
import { Subsection } from '../Subsection.tsx';
import { NamedFields } from './NamedFields.tsx';

export function AssetClassAssumptions() {
  const { plan, update } = usePlan();
  const { assetClassParams } = plan.assumptions;
  // Resolving gives a label and a value for each field even when the plan holds no overrides.
  const params = resolveAssetClassParams(assetClassParams);
  return (
    <Subsection
      title="Asset classes"
      hint='Used by accounts with "Model asset classes" turned on: growth blends these returns, Monte Carlo shocks each class with long-horizon historical volatility and correlations, and brokerage yields drive annual tax drag. Defaults are documented planning assumptions. Edit them to match your own outlook.'
    >
      {ASSET_CLASS_IDS.map((id) => (
        <NamedFields key={id} name={params[id].label}>
          <Fields>
            {FIELDS_BY_CLASS[id].map(({ name, ...field }) => (
              <PercentField
                key={name}
                {...field}
                path={`assumptions.assetClassParams.${id}.${name}`}
                value={params[id][name]}
                onCommit={(value) => update((draft) => overrideParameter(draft, id, name, value))}
              />
            ))}
          </Fields>
        </NamedFields>
      ))}
      {assetClassParams && (
        <Button
          small
          onClick={() =>
            update(({ assumptions }) => {
              // Deletes the member instead of emptying it: an empty object is truthy, so the reset
              // button would stay.
              delete assumptions.assetClassParams;
            })
          }
        >
          Reset to defaults
        </Button>
      )}
    </Subsection>
  );
}

/** A value that equals the default is an override too: it stays when the default changes. */
function overrideParameter(
  { assumptions }: Plan,
  id: AssetClassId,
  name: ClassParameter,
  value: number | null,
): void {
  // The spreads keep earlier overrides, and spreading undefined adds nothing. With nothing stored,
  // setting the return of bonds to 4 gives `{ bonds: { returnPct: 4 } }`, and a later volatility
  // joins it there. A null value stores the current default, while 0 is kept as 0.
  assumptions.assetClassParams = {
    ...assumptions.assetClassParams,
    [id]: {
      ...assumptions.assetClassParams?.[id],
      [name]: value ?? DEFAULT_ASSET_CLASS_PARAMS[id][name],
    },
  };
}

type ClassParameter =
  'returnPct' | 'volatilityPct' | 'dividendYieldPct' | 'qualifiedRatioPct' | 'interestYieldPct';

/**
 * Apart from `name`, which selects the value and the path, the members are passed to
 * `PercentField` as they are.
 */
interface ParameterField extends FieldHelp {
  readonly name: ClassParameter;
}

const GROWTH_FIELDS: readonly ParameterField[] = [
  {
    name: 'returnPct',
    help: 'The average return of a year, before inflation. Accounts that model asset classes grow by the mix of these returns, and Monte Carlo lets each year differ from it by the volatility.',
    learn: LEARN.investmentReturns,
  },
  {
    name: 'volatilityPct',
    help: "Annual standard deviation of returns; drives the size of this class's Monte Carlo shocks.",
  },
];

/**
 * The qualified ratio is a share of the dividends, not of the balance: a yield of 2 with a ratio
 * of 90 means that 1.8% of the balance is qualified.
 */
const STOCK_FIELDS: readonly ParameterField[] = [
  ...GROWTH_FIELDS,
  {
    name: 'dividendYieldPct',
    help: 'Distributed as dividends each year; taxable in a brokerage account.',
  },
  {
    name: 'qualifiedRatioPct',
    help: "Share of this class's dividends taxed at long-term capital-gain rates.",
  },
];

const INTEREST_FIELDS: readonly ParameterField[] = [
  ...GROWTH_FIELDS,
  {
    name: 'interestYieldPct',
    help: 'Distributed as taxable interest each year in a brokerage account.',
  },
];

/**
 * The `Record` type demands an entry for each class id, so a new class does not compile until its
 * fields are chosen here.
 */
const FIELDS_BY_CLASS: Readonly<Record<AssetClassId, readonly ParameterField[]>> = {
  usStocks: STOCK_FIELDS,
  intlStocks: STOCK_FIELDS,
  bonds: INTEREST_FIELDS,
  cash: INTEREST_FIELDS,
};
