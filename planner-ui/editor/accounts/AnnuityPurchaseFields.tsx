import type { Annuity, AnnuityPurchase } from '#engine/model/plan.ts';
import { packForYear } from '#engine/params/packForYear.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { CheckboxField } from '../../form/CheckboxField.tsx';
import { MoneyField } from '../../form/MoneyField.tsx';
import { NumberField } from '../../form/NumberField.tsx';
import { usePlan } from '../../form/planContext.ts';
import { SelectField } from '../../form/SelectField.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { Fold } from '../../kit/Fold.tsx';
import { accountOptions } from './accountTitles.ts';
import { setOrRemove, updateAccountField } from './accountWrites.ts';
import {
  canFundAnnuityPurchase,
  newAnnuityPurchase,
  requalifiedPurchase,
} from './annuityPurchase.ts';
import { lowerLateStartAge } from './annuityStartAge.ts';

const TAX_QUALIFICATIONS = [
  { value: 'nonQualified', label: 'Non-qualified (after-tax money)' },
  { value: 'qualified', label: 'Qualified (pre-tax IRA/401k)' },
] as const;

interface AnnuityPurchaseFieldsProps {
  readonly account: Annuity;
  readonly index: number;
}

/** Fields for an annuity that is still to be bought, with money from the plan's accounts. */
export function AnnuityPurchaseFields({ account, index }: AnnuityPurchaseFieldsProps) {
  const { plan, update } = usePlan();
  const { purchase } = account;
  const startYear = projectionStartYear(plan, new Date());
  const setPurchase = (changed: AnnuityPurchase | undefined) =>
    update((draft) => {
      updateAccountField(draft, index, 'purchase', changed);
      lowerLateStartAge(draft, index);
    });
  return (
    <Fold title="Purchase" isSet={purchase !== undefined}>
      <CheckboxField
        label="Model a purchase event"
        help="For an annuity that you do not own yet. The plan takes the premium out of an account in the purchase year, and works out the tax on the payments from it."
        value={purchase !== undefined}
        onCommit={(isBought) =>
          setPurchase(isBought ? newAnnuityPurchase(plan.accounts, startYear) : undefined)
        }
      />
      {purchase && <PurchaseTerms purchase={purchase} index={index} setPurchase={setPurchase} />}
    </Fold>
  );
}

interface PurchaseTermsProps {
  readonly purchase: AnnuityPurchase;
  readonly index: number;
  readonly setPurchase: (purchase: AnnuityPurchase) => void;
}

function PurchaseTerms({ purchase, index, setPurchase }: PurchaseTermsProps) {
  const { plan } = usePlan();
  const { year, premium, fundingAccountId, taxQualification, qlac } = purchase;
  const fundingAccounts = accountOptions(plan.accounts, (account) =>
    canFundAnnuityPurchase(account, taxQualification),
  );
  const { pack } = packForYear(projectionStartYear(plan, new Date()));
  const path = `accounts.${index}.purchase`;
  return (
    <Fields>
      <NumberField
        path={`${path}.year`}
        value={year}
        onCommit={(entry) => setPurchase({ ...purchase, year: Math.round(entry ?? 0) })}
      />
      <MoneyField
        help="What the contract costs, all at once. It comes out of the funding account in the purchase year."
        path={`${path}.premium`}
        value={premium}
        onCommit={(amount) => setPurchase({ ...purchase, premium: amount ?? 0 })}
      />
      <SelectField
        help="After-tax money comes from cash, a brokerage account or equity compensation. Pre-tax money comes from an IRA or 401(k) of the annuitant's own, never from an inherited one."
        path={`${path}.fundingAccountId`}
        options={fundingAccounts}
        placeholder="Choose an account"
        value={
          fundingAccounts.some(({ value }) => value === fundingAccountId) ? fundingAccountId : ''
        }
        onCommit={(id) => setPurchase({ ...purchase, fundingAccountId: id })}
      />
      <SelectField
        help="With after-tax money, part of each payment is your own money coming back, free of tax until all of it is back (IRS Publication 939). With pre-tax money, all of each payment is taxed as income."
        path={`${path}.taxQualification`}
        options={TAX_QUALIFICATIONS}
        value={taxQualification}
        onCommit={(chosen) => setPurchase(requalifiedPurchase(purchase, chosen, plan.accounts))}
      />
      {taxQualification === 'qualified' && (
        <CheckboxField
          label="QLAC (qualified longevity annuity)"
          help={`An annuity that starts late in life, bought inside a traditional account. The premium is limited by law (${fmtMoney(pack.annuities.qlacPremiumCap)} for ${pack.year}) and counts for no required distribution until payments begin. They have to begin by the first of the month after the 85th birthday.`}
          value={qlac ?? false}
          onCommit={(isQlac) => {
            const changed = { ...purchase };
            setOrRemove(changed, 'qlac', isQlac || undefined);
            setPurchase(changed);
          }}
        />
      )}
    </Fields>
  );
}
