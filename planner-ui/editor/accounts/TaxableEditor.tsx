import type { TaxableAccount } from '#engine/model/plan.ts';
import { CheckboxField } from '../../form/CheckboxField.tsx';
import { PercentField } from '../../form/NumberField.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { CostBasisField } from './CostBasisField.tsx';
import { useAccountCommit } from './useAccountCommit.ts';

const TAX_EXEMPT_INTEREST_HELP =
  'Yearly interest of municipal bonds, which the federal government does not tax, in percent of the balance. A mix of asset classes never includes it, so enter it here.';

const TAX_EXEMPT_ALLOCATION_DOUBLE_COUNT_WARNING =
  'The mix already counts interest on all bonds, as taxable. If these bonds are in it, enter an interest yield override for the taxable part alone.';

interface TaxableAccountEditorProps {
  readonly account: TaxableAccount;
  readonly index: number;
}

export function TaxableAccountEditor({ account, index }: TaxableAccountEditorProps) {
  const commit = useAccountCommit(index);
  const { interestYieldPct, dividendYieldPct, qualifiedRatio } = account;
  const isBlended = account.allocation !== undefined;
  const path = `accounts.${index}`;
  return (
    <Fields>
      <CostBasisField account={account} index={index} />
      <YieldField
        help="Interest that the account pays in a year, in percent of the balance. Growth in price comes on top."
        path={`${path}.interestYieldPct`}
        isBlended={isBlended}
        value={interestYieldPct}
        usual={0}
        onCommit={(pct) => commit('interestYieldPct', pct)}
      />
      <YieldField
        help="Dividends that the account pays in a year, in percent of the balance. Growth in price comes on top."
        path={`${path}.dividendYieldPct`}
        isBlended={isBlended}
        value={dividendYieldPct}
        usual={0}
        onCommit={(pct) => commit('dividendYieldPct', pct)}
      />
      <YieldField
        help="The share of the dividends that federal tax treats like long-term gains, at lower rates. The rest is taxed like wages."
        path={`${path}.qualifiedRatio`}
        isBlended={isBlended}
        blend="share"
        value={qualifiedRatio === undefined ? undefined : percentOf(qualifiedRatio)}
        usual={85}
        onCommit={(pct) => commit('qualifiedRatio', pct === undefined ? undefined : pct / 100)}
      />
      <PercentField
        help={TAX_EXEMPT_INTEREST_HELP}
        path={`${path}.taxExemptInterestYieldPct`}
        value={account.taxExemptInterestYieldPct ?? 0}
        warning={
          showTaxExemptAllocationDoubleCountWarning(account)
            ? TAX_EXEMPT_ALLOCATION_DOUBLE_COUNT_WARNING
            : null
        }
        onCommit={(pct) => commit('taxExemptInterestYieldPct', pct ?? 0)}
      />
      <CheckboxField
        label="Reinvest yield"
        help="Ticked, interest and dividends stay in the account and add to its cost basis. Otherwise they are there to be spent in the year."
        value={account.reinvestDividends ?? true}
        onCommit={(isReinvested) => commit('reinvestDividends', isReinvested)}
      />
    </Fields>
  );
}

interface YieldFieldProps {
  readonly help: string;
  readonly path: string;
  /** Whether a mix of asset classes gives the figure, so that an entry overrides it. */
  readonly isBlended: boolean;
  readonly blend?: 'yield' | 'share';
  readonly value: number | undefined;
  /** The percentage shown if neither the account nor a mix gives one. */
  readonly usual: number;
  readonly onCommit: (pct: number | undefined) => void;
}

function YieldField({
  help,
  path,
  isBlended,
  blend = 'yield',
  value,
  usual,
  onCommit,
}: YieldFieldProps) {
  return isBlended ? (
    <PercentField
      labelEnd=" override"
      help="What the mix of asset classes gives is shown as “This year's blend”. An entry replaces it for this account."
      hint={`Blank = use blended ${blend}.`}
      path={path}
      allowNull
      value={value ?? null}
      onCommit={(pct) => onCommit(pct ?? undefined)}
    />
  ) : (
    <PercentField
      help={help}
      path={path}
      value={value ?? usual}
      onCommit={(pct) => onCommit(pct ?? 0)}
    />
  );
}

/** A ratio in percent. Rounded to 12 digits, because 0.57 * 100 is not exactly 57. */
function percentOf(ratio: number): number {
  return Number((ratio * 100).toPrecision(12));
}

/**
 * Whether tax-exempt interest may be counted twice: a mix treats the interest of all its bonds as
 * taxable unless the account has its own `interestYieldPct`.
 */
function showTaxExemptAllocationDoubleCountWarning({
  allocation,
  taxExemptInterestYieldPct = 0,
  interestYieldPct,
}: TaxableAccount): boolean {
  return (
    allocation !== undefined && taxExemptInterestYieldPct > 0 && interestYieldPct === undefined
  );
}
