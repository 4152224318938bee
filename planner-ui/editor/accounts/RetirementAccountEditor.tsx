import type { InheritedAccount } from '#engine/model/inheritedAccount.ts';
import type { Plan, RothAccount, TraditionalAccount } from '#engine/model/plan.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { CheckboxField } from '../../form/CheckboxField.tsx';
import { MoneyField } from '../../form/MoneyField.tsx';
import { NumberField } from '../../form/NumberField.tsx';
import { usePlan, usePlanDollarsWord } from '../../form/planContext.ts';
import { ReadonlyField } from '../../form/ReadonlyField.tsx';
import { SelectField } from '../../form/SelectField.tsx';
import { Fields } from '../../kit/Fields.tsx';
import { Fold } from '../../kit/Fold.tsx';
import styles from './accountEditor.module.css';
import { updateAccountField } from './accountWrites.ts';
import { BeneficiaryDetails } from './BeneficiaryDetails.tsx';
import { inheritedWithStartedRmds } from './beneficiaryRecord.ts';
import { useAccountCommit } from './useAccountCommit.ts';
import { EmployerMatchFields, PriorYearWagesField } from './WorkplaceFields.tsx';

const KINDS = [
  { value: 'employer', label: '401(k)/403(b)' },
  { value: 'ira', label: 'IRA' },
] as const;

const SEPP_METHODS = [
  { value: 'rmd', label: 'RMD: recomputed yearly (smaller, flexible)' },
  { value: 'amortization', label: 'Amortization: level payment (larger)' },
] as const;

const INHERITED_ROTH_CONTRIBUTION_BASIS_HINT =
  'Not needed: the original owner’s first Roth year decides what is taxed.';

const INHERITED_ROTH_EMPLOYER_HINT =
  'Inherited Roth workplace plans stay on the simpler planning estimate: all of it comes out by the tenth year after the owner’s death. The first Roth year below still decides what is taxed.';

interface RetirementAccountEditorProps {
  readonly account: TraditionalAccount | RothAccount;
  readonly index: number;
}

export function RetirementAccountEditor({ account, index }: RetirementAccountEditorProps) {
  const commit = useAccountCommit(index);
  const { type, kind, inherited } = account;
  return (
    <>
      <Fields>
        <SelectField
          path={`accounts.${index}.kind`}
          options={KINDS}
          value={kind}
          onCommit={(chosen) => commit('kind', chosen)}
        />
        {type === 'roth' ? (
          <ContributionBasisField account={account} index={index} />
        ) : (
          kind === 'ira' &&
          !inherited && <NondeductibleBasisField account={account} index={index} />
        )}
      </Fields>
      <SpecialCases account={account} index={index} />
      {/* An IRA cannot have an employer match. One that was entered before the account became an
          IRA stays visible, so that the user can remove it. */}
      {(kind === 'employer' || account.employerMatch) && (
        <Fields>
          <EmployerMatchFields account={account} index={index} />
        </Fields>
      )}
    </>
  );
}

function SpecialCases({ account, index }: RetirementAccountEditorProps) {
  const { people } = usePlan().plan.household;
  const commit = useAccountCommit(index);
  const { type, kind, inherited, priorCalendarYearFicaWages } = account;
  const ownFacts = type === 'traditional' && (account.spouseSoleBeneficiary || account.sepp);
  return (
    <Fold
      title="Special cases"
      isSet={Boolean(inherited || ownFacts || priorCalendarYearFicaWages)}
    >
      <Fields>
        {type === 'traditional' && people.length === 2 && (
          <CheckboxField
            label="Spouse is sole beneficiary"
            help="If your spouse is more than 10 years younger, a tick here makes required distributions smaller: they then follow the IRS Joint Life table. Leave it off where a child, a trust, an estate or several people inherit. The standard Uniform Lifetime Table applies then."
            value={account.spouseSoleBeneficiary ?? false}
            onCommit={(isSole) => commit('spouseSoleBeneficiary', isSole)}
          />
        )}
        <InheritedField account={account} index={index} />
        {inherited && <InheritanceFields account={account} index={index} inherited={inherited} />}
        {type === 'traditional' && !inherited && <SeppFields account={account} index={index} />}
        {kind === 'employer' && <PriorYearWagesField account={account} index={index} />}
      </Fields>
    </Fold>
  );
}

interface RothFieldProps {
  readonly account: RothAccount;
  readonly index: number;
}

function ContributionBasisField({ account, index }: RothFieldProps) {
  const commit = useAccountCommit(index);
  const dollarsWord = usePlanDollarsWord();
  if (account.inherited) {
    return (
      <ReadonlyField label="Contribution basis" value={INHERITED_ROTH_CONTRIBUTION_BASIS_HINT} />
    );
  }
  return (
    <MoneyField
      help={`All that you paid or converted into this Roth, less what you took out, in ${dollarsWord} dollars. It comes out first and free of income tax, also in early retirement. What you leave out here counts as earnings. A conversion less than five years old can still cost a 10% penalty before 59½, which the plan does not charge for those made before it starts. Conversions in the plan start five-year clocks of their own.`}
      hint="Blank = treat whole balance as contributions and conversions."
      path={`accounts.${index}.contributionBasis`}
      allowNull
      value={account.contributionBasis ?? null}
      onCommit={(basis) => commit('contributionBasis', basis ?? undefined)}
    />
  );
}

interface TraditionalFieldProps {
  readonly account: TraditionalAccount;
  readonly index: number;
}

function NondeductibleBasisField({ account, index }: TraditionalFieldProps) {
  const commit = useAccountCommit(index);
  return (
    <MoneyField
      help="After-tax money that is already in this IRA, as an estimate. A part of each withdrawal and Roth conversion is then free of tax, reckoned over all IRAs of the owner. It is no complete tax record and proves nothing for gifts and conversions that you schedule."
      hint="Planning input only; blank = fully pre-tax IRA."
      path={`accounts.${index}.nondeductibleBasis`}
      allowNull
      value={account.nondeductibleBasis ?? null}
      onCommit={(basis) => commit('nondeductibleBasis', basis ?? undefined)}
    />
  );
}

function InheritedField({ account, index }: RetirementAccountEditorProps) {
  const { plan, update } = usePlan();
  const isRoth = account.type === 'roth';
  return (
    <CheckboxField
      label={isRoth ? 'Inherited Roth account' : 'Inherited account'}
      help={
        isRoth
          ? 'For an account that was someone else’s. It has to be emptied by the rules for beneficiaries, so the plan needs the beneficiary details below. A Roth owner always counts as having died before distributions had to begin.'
          : 'For an account that was someone else’s. Many beneficiaries must empty it within 10 years; a surviving spouse and some others may spread it over their life expectancy. The facts below decide. Withdrawals are taxed, but never carry the 10% early-withdrawal penalty, and your own age requires none.'
      }
      value={account.inherited !== undefined}
      onCommit={(isInherited) =>
        update((draft) => {
          if (isInherited) inherit(draft, index, projectionStartYear(plan, new Date()));
          else updateAccountField(draft, index, 'inherited', undefined);
        })
      }
    />
  );
}

/**
 * Marks an account as inherited. Also removes some of what does not apply to inherited accounts,
 * such as contributions to a Roth account or early payments (SEPP) from a traditional one.
 */
function inherit(plan: Plan, index: number, startYear: number): void {
  updateAccountField(plan, index, 'inherited', {
    ownerDeathYear: startYear - 1,
    decedentHadStartedRmds: false,
  });
  if (plan.accounts[index]?.type === 'roth') {
    stopContributions(plan, index);
    updateAccountField(plan, index, 'contributionBasis', undefined);
  } else {
    updateAccountField(plan, index, 'sepp', undefined);
  }
}

function stopContributions(plan: Plan, index: number): void {
  updateAccountField(plan, index, 'annualContribution', 0);
  updateAccountField(plan, index, 'contributionSchedule', undefined);
}

interface InheritanceFieldsProps extends RetirementAccountEditorProps {
  readonly inherited: InheritedAccount;
}

function InheritanceFields({ account, index, inherited }: InheritanceFieldsProps) {
  const { plan, update } = usePlan();
  const commit = useAccountCommit(index);
  const { type, kind } = account;
  const commitBeneficiary = (changed: InheritedAccount) =>
    update((draft) => {
      updateAccountField(draft, index, 'inherited', changed);
      // Removes contributions that were entered before the account was marked as inherited.
      if (type === 'traditional' && isTreatedAsOwn(changed) && !isTreatedAsOwn(inherited)) {
        stopContributions(draft, index);
      }
    });
  return (
    <>
      <NumberField
        hint="Starts the distribution clock. What is due each year depends on the beneficiary facts below."
        path={`accounts.${index}.inherited.ownerDeathYear`}
        value={inherited.ownerDeathYear}
        onCommit={(year) =>
          commit('inherited', { ...inherited, ownerDeathYear: Math.round(year ?? 0) })
        }
      />
      {type === 'traditional' && (
        <CheckboxField
          label="Owner had started RMDs"
          help="Select this if the original owner had reached the age at which distributions must begin. Then you have to take one each year from the first to the ninth, by your own life expectancy, and not only empty the account by the tenth."
          value={inherited.decedentHadStartedRmds}
          onCommit={(hadStarted) =>
            commit('inherited', inheritedWithStartedRmds(inherited, hadStarted))
          }
        />
      )}
      {type === 'roth' && kind === 'employer' && (
        <p className={styles['wholeRowHint']}>{INHERITED_ROTH_EMPLOYER_HINT}</p>
      )}
      {type === 'traditional' && kind === 'employer' ? (
        <p className={styles['wholeRowHint']}>
          Beneficiary details apply to inherited IRAs. Inherited workplace plans stay on the simpler
          planning estimate.
        </p>
      ) : (
        <BeneficiaryDetails
          account={account}
          index={index}
          inherited={inherited}
          planningYear={projectionStartYear(plan, new Date())}
          onCommit={commitBeneficiary}
        />
      )}
    </>
  );
}

function isTreatedAsOwn({ beneficiary }: InheritedAccount): boolean {
  return beneficiary?.election === 'treat-as-own';
}

/** Substantially equal periodic payments (IRC § 72(t)). */
function SeppFields({ account, index }: TraditionalFieldProps) {
  const commit = useAccountCommit(index);
  const { sepp } = account;
  const path = `accounts.${index}.sepp`;
  return (
    <>
      <CheckboxField
        label="72(t) SEPP (penalty-free early access)"
        help="A fixed series of yearly payments lets you use the account before 59½ without the 10% penalty. They go on for 5 years or until 59½, whichever is longer. A 401(k) that you left at 55 or later has no penalty anyway, so this is mainly for IRAs, or for access before 55."
        value={sepp !== undefined}
        onCommit={(isUsed) => commit('sepp', isUsed ? { startAge: 55, method: 'rmd' } : undefined)}
      />
      {sepp && (
        <>
          <NumberField
            hint="Under 59½. Payments run for the longer of 5 years or until 59½."
            path={`${path}.startAge`}
            value={sepp.startAge}
            onCommit={(age) => commit('sepp', { ...sepp, startAge: Math.round(age ?? 0) })}
          />
          <SelectField
            path={`${path}.method`}
            options={SEPP_METHODS}
            value={sepp.method}
            onCommit={(method) => commit('sepp', { ...sepp, method })}
          />
        </>
      )}
    </>
  );
}
