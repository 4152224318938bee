/*
 * Builds the source lines of a year's statement from the notes that the projection's phases left
 * behind. `collectSourceLines` joins four groups: income, forced distributions, withdrawals made
 * by choice or need, and loans with late deposits. All of them go through `line`, which derives
 * the id and drops empty tax entries. The group decides the role, and with it whether the
 * reconciliation counts the money as paying for the year, so each dollar may appear in one group
 * only.
 */
import { planDollarsMoveNoLedgerCent } from '../../model/exactCents.ts';
import {
  accountRef,
  cashFlowLineId,
  type EntityRef,
  iraPoolRef,
  ownerRefs,
  personRef,
  type SourceKind,
  type SourceLine,
  type SourceRole,
  type TaxCharacterEntry,
  taxCharacterOf,
} from './cashFlowLines.ts';
import { type CashFlowYear, ownerOf } from './cashFlowYear.ts';

/**
 * Pairs of tax kind and amount. One kind may occur more than once, as with interest and ordinary
 * dividends, and the entries are not merged.
 */
type Character = readonly (readonly [TaxCharacterEntry['kind'], number])[];

/** Lists where a year's cash came from, including lines with an amount of 0. */
export function collectSourceLines(year: CashFlowYear): SourceLine[] {
  return [
    ...incomeLines(year),
    ...distributionLines(year),
    ...withdrawalLines(year),
    ...loansAndDeposits(year),
  ];
}

/**
 * The parts must tell apart all lines of one kind within a year, since a repeated id keeps the
 * year from reconciling.
 */
function line(
  role: SourceRole,
  kind: SourceKind,
  parts: readonly string[],
  amountPlanDollars: number,
  identities: readonly EntityRef[],
  character: Character = [],
): SourceLine {
  const id = cashFlowLineId('source', kind, ...parts);
  return { id, kind, role, amountPlanDollars, identities, ...taxCharacterOf(character) };
}

/**
 * Maps an income's tax treatment to the kind used on statement lines; null means that the line has
 * no tax character.
 */
const TREATMENTS = { ordinary: 'ordinaryIncome', capitalGain: 'capitalGain', none: null } as const;

function incomeLines({ sites, half, capture }: CashFlowYear): SourceLine[] {
  const income = (
    kind: SourceKind,
    part: string,
    amount: number,
    identities: readonly EntityRef[],
    character?: Character,
  ) => line('spendableSource', kind, [part], amount, identities, character);
  const stream = (incomeStreamId: string): EntityRef => ({
    entityKind: 'incomeStream',
    incomeStreamId,
  });
  // Recurring and one-time incomes have the same shape, so one function serves both, and the first
  // call fixes only the kind. The whole amount gets a single character, or none if the treatment
  // is `none`.
  const otherIncome =
    (kind: 'recurringIncome' | 'oneTimeIncome') =>
    ({ incomeStreamId, amount, taxTreatment }: (typeof sites.oneTime)[number]) => {
      const treatment = TREATMENTS[taxTreatment];
      const character: Character = treatment === null ? [] : [[treatment, amount]];
      return income(kind, incomeStreamId, amount, [stream(incomeStreamId)], character);
    };
  // Yield counts as income only if it was not reinvested, because reinvested yield never reaches
  // household cash. Taxable and tax-exempt yield of one account become two lines with different
  // kinds, so both can use the account id.
  return [
    ...sites.wages.map(({ incomeStreamId, personId, amount }) =>
      income('wages', incomeStreamId, amount, [stream(incomeStreamId), personRef(personId)]),
    ),
    ...half.socialSecurity.socialSecurityStreams.map(({ streamId, personId, annualAmount }) =>
      income('socialSecurity', streamId, annualAmount, [stream(streamId), personRef(personId)]),
    ),
    ...sites.pensions.map(({ accountId, payeePersonId, amount }) =>
      income(
        'pension',
        accountId,
        amount,
        [accountRef(accountId), personRef(payeePersonId)],
        [['ordinaryIncome', amount]],
      ),
    ),
    ...sites.annuityPayments.map((payment) => {
      const { accountId, recipientPersonId, fundingOwnerPersonId: funder, paid } = payment;
      // For a contract paid for with qualified IRA money the untaxed part is looked up in the
      // capture and is 0 if none was noted. Otherwise the payment itself states its excludable
      // part.
      const basis = payment.qualifiedIraFunded
        ? (capture.annuityBasisReturnByAccountId.get(accountId) ?? 0)
        : payment.nonqualifiedExcludable;
      // The set keeps a person who both funded the contract and receives its payments from being
      // named twice.
      const people = new Set([recipientPersonId, ...(funder === null ? [] : [funder])]);
      return income(
        'annuityPayment',
        accountId,
        paid,
        [
          { entityKind: 'annuityContract', annuityAccountId: accountId },
          accountRef(accountId),
          ...Array.from(people, personRef),
        ],
        [['returnOfBasis', basis]],
      );
    }),
    ...sites.tipsLadderCash.map(({ ladderId, cash, maturingPrincipal }) =>
      income(
        'tipsLadderCash',
        ladderId,
        cash,
        [{ entityKind: 'tipsLadder', ladderId }],
        [['returnOfBasis', maturingPrincipal]],
      ),
    ),
    ...sites.recurring.map(otherIncome('recurringIncome')),
    ...sites.oneTime.map(otherIncome('oneTimeIncome')),
    ...sites.distributedYield
      .filter(({ reinvest }) => !reinvest)
      .flatMap(({ accountId, taxableGross, interest, ordinaryDividends, qualified, exempt }) => [
        income(
          'taxableAccountYield',
          accountId,
          taxableGross,
          [accountRef(accountId)],
          [
            ['ordinaryIncome', interest],
            ['ordinaryIncome', ordinaryDividends],
            ['qualifiedDividend', qualified],
          ],
        ),
        income(
          'taxExemptInterest',
          accountId,
          exempt,
          [accountRef(accountId)],
          [['taxExemptIncome', exempt]],
        ),
      ]),
    ...sites.propertySales.map(
      ({ propertyAccountId, netProceedsAfterHecm, ordinaryGain, capitalGain }) =>
        income(
          'propertySaleProceeds',
          propertyAccountId,
          netProceedsAfterHecm,
          [{ entityKind: 'propertyAccount', propertyAccountId }],
          [
            ['ordinaryIncome', ordinaryGain],
            ['capitalGain', capitalGain],
          ],
        ),
    ),
  ];
}

/** What the law or a series of periodic payments forced out of retirement accounts. */
function distributionLines(year: CashFlowYear): SourceLine[] {
  const { half, forced, capture, state } = year;
  // Adds the word `account` to the id of a required distribution, which keeps it distinct from the
  // `ownedIraPool` lines of the same kind even if an account and a person share an id. Other kinds
  // are told apart by the account alone.
  const distribution = (
    kind: SourceKind,
    accountId: string,
    amount: number,
    character: Character = [],
  ) =>
    line(
      'portfolioFunding',
      kind,
      kind === 'requiredMinimumDistribution' ? ['account', accountId] : [accountId],
      amount,
      ownerRefs(accountId, ownerOf(year, accountId)),
      character,
    );
  // Required distributions that are settled for each account by itself. IRAs that are pooled by
  // owner are skipped, since the pooled lines below already hold their money and it would
  // otherwise count twice.
  const employerRmds = half.facts.annualIdKeyedBalances.flatMap(({ account }) => {
    const take = forced.owners.rmdTakeByAccount.get(account.id) ?? 0;
    if (planDollarsMoveNoLedgerCent(take) || forced.owned.isAggregatedIraThisYear(account))
      return [];
    return distribution('requiredMinimumDistribution', account.id, take);
  });
  // Gives one line per owner, because the requirement applies to the pool and not to a single IRA.
  // Gifts to charity made out of it never became household cash and are subtracted: 10,000
  // required with 10,000 given leaves 0, and the floor keeps a larger gift from making the source
  // negative.
  const iraRmds = Array.from(forced.rmds.ofIrasByOwner, ([ownerId, gross]) =>
    line(
      'portfolioFunding',
      'requiredMinimumDistribution',
      ['ownedIraPool', ownerId],
      Math.max(0, gross - (forced.gifts.qcdFromRmdByOwner.get(ownerId) ?? 0)),
      [iraPoolRef(ownerId)],
      [['returnOfBasis', capture.rmdNontaxableByOwner.get(ownerId) ?? 0]],
    ),
  );
  // The basis entry is only the part of the payment noted as nontaxable; where nothing was noted
  // it is 0 and disappears from the line.
  const sepps = Array.from(capture.seppByAccountId, ([accountId, { take }]) =>
    distribution('seppDistribution', accountId, take, [
      ['returnOfBasis', capture.seppNontaxableByAccountId.get(accountId) ?? 0],
    ]),
  );
  const inherited = state.retirementRuntimeOccurrences
    .filter(({ kind }) => kind === 'inheritedIraRmd')
    .map(({ sourceAccountId, grossAmountPlanDollars: amount }) => {
      const accountId = sourceAccountId ?? '';
      // Only a traditional account makes the whole distribution ordinary income. For other types
      // the line carries no tax character.
      const isTraditional = half.facts.balanceById.get(accountId)?.account.type === 'traditional';
      return distribution(
        'inheritedAccountDistribution',
        accountId,
        amount,
        isTraditional ? [['ordinaryIncome', amount]] : [],
      );
    });
  return [...employerRmds, ...iraRmds, ...sepps, ...inherited];
}

/**
 * Translates the tax kinds of named withdrawals. Withdrawn cash principal has no tax effect and
 * maps to null; gains and losses share one kind and differ by sign.
 */
const WITHDRAWN = {
  cashPrincipal: null,
  ordinaryIncome: 'ordinaryIncome',
  basisReturn: 'returnOfBasis',
  capitalGain: 'capitalGain',
  capitalLoss: 'capitalGain',
} as const;

/**
 * What the household took out itself: planned withdrawals, those that pay for the year, and cash
 * without an account.
 */
function withdrawalLines(year: CashFlowYear): SourceLine[] {
  const { half, forced, closed, capture } = year;
  const named = forced.byName.results?.withdrawals?.evidence ?? [];
  // An action can draw on several accounts, and each allocation becomes a line with both ids in
  // its own. Amounts in this evidence are in cents, so 1,234,500 becomes 12,345 dollars.
  const planned = named.flatMap(({ actionId, personId, allocations, taxCharacter }) =>
    allocations.map(({ allocationId, sourceAccountId, executedAmount }) =>
      line(
        'portfolioFunding',
        'retirementActionWithdrawal',
        [actionId, allocationId],
        executedAmount / 100,
        [
          { entityKind: 'retirementAction', actionId, allocationId },
          ...ownerRefs(sourceAccountId, personId),
        ],
        taxCharacter.flatMap(({ allocationId: of, kind, amount }) => {
          // Tax entries are recorded for the whole action, so each line picks out those of its own
          // allocation. Without this, an action with two allocations would state its tax twice.
          const character = WITHDRAWN[kind];
          if (of !== allocationId || character === null) return [];
          // Losses are recorded as positive amounts and are negated here: a loss of 25,000 cents
          // becomes a capital gain of -250 dollars.
          return [[character, (kind === 'capitalLoss' ? -amount : amount) / 100] as const];
        }),
      ),
    ),
  );
  const { withdrawalPlan, effects } = closed.evaluation;
  // Withdrawals made to pay for the year, one line per account. In an asset sale the proceeds
  // split into gain and recovered basis, for example 10,000 into 3,000 and 7,000.
  const needed = Array.from(withdrawalPlan.byAccountId, ([accountId, amount]) => {
    const sale = withdrawalPlan.taxableSales.get(accountId);
    const isTraditional = half.facts.balanceById.get(accountId)?.account.type === 'traditional';
    // A traditional account without an entry of its own is taken as fully taxable. With 8,000
    // taxable out of 10,000, the other 2,000 becomes return of basis below.
    const taxable = isTraditional ? (effects.taxableByAccountId.get(accountId) ?? amount) : 0;
    return line(
      'portfolioFunding',
      'needBasedPortfolioWithdrawal',
      [accountId],
      amount,
      ownerRefs(accountId, ownerOf(year, accountId)),
      [
        ['capitalGain', sale?.realizedCapitalGainOrLoss ?? 0],
        ['returnOfBasis', sale?.recoveredCostBasis ?? (isTraditional ? amount - taxable : 0)],
        ['ordinaryIncome', taxable],
        ['ordinaryIncome', capture.hsaNonqualifiedOrdinaryByAccountId.get(accountId) ?? 0],
        ['ordinaryIncome', capture.employerRothTaxableOrdinaryByAccountId.get(accountId) ?? 0],
      ],
    );
  });
  // Has no identities because this money belongs to no account. It counts as portfolio funding, as
  // it was saved in an earlier year and is no income of this one.
  const idle = line(
    'portfolioFunding',
    'unassignedCash',
    ['household'],
    closed.unassignedCashSpent,
    [],
  );
  return [...planned, idle, ...needed];
}

function loansAndDeposits({ capture }: CashFlowYear): SourceLine[] {
  const property = (propertyAccountId: string): EntityRef => ({
    entityKind: 'propertyAccount',
    propertyAccountId,
  });
  // Borrowed money has a role of its own because it pays for uses like other sources but is
  // neither income nor a withdrawal.
  const draws = (kind: SourceKind, amounts: ReadonlyMap<string, number>) =>
    Array.from(amounts, ([id, amount]) => line('loanProceeds', kind, [id], amount, [property(id)]));
  // Sale deposits and death benefits arrive after the year has been paid for. Each therefore
  // states its destination, which the reconciliation demands for this role, and neither counts
  // towards the cash that covers the uses.
  return [
    ...draws('hecmCoordinatedDraw', capture.hecmCoordinatedByProperty),
    ...draws('hecmBackstopDraw', capture.hecmBackstopByProperty),
    ...capture.legacyPropertySaleDeposits.map(({ propertyAccountId: id, amount, destination }) => ({
      ...line('postSolveDeposit', 'legacyPropertySaleDeposit', [id], amount, [property(id)]),
      postSolveDestination: destination,
    })),
    ...capture.deathBenefits.map(({ policyId, insuredPersonId, amount, destination }) => ({
      ...line('postSolveDeposit', 'lifeInsuranceDeathBenefit', [policyId], amount, [
        { entityKind: 'insurancePolicy', policyId },
        personRef(insuredPersonId),
      ]),
      postSolveDestination: destination,
    })),
  ];
}
