import {
  accountRef,
  type CashFlowEndpoint,
  cashFlowLineId,
  type EntityRef,
  iraPoolRef,
  ownerRefs,
  personRef,
  type TransferKind,
  type TransferLine,
  taxCharacterOf,
  type UseLine,
} from './cashFlowLines.ts';
import { type CashFlowYear, ownerOf } from './cashFlowYear.ts';
import { CASH_FLOW_RECONCILIATION_TOLERANCE_PLAN_DOLLARS as TOLERANCE } from './reconcile.ts';

/**
 * Lists what was saved, converted, rolled over, reinvested or given to charity, and what annuities
 * and TIPS ladders cost.
 */
export function collectTransferLines(
  year: CashFlowYear,
  useLines: readonly UseLine[],
): TransferLine[] {
  return [
    ...savingTransfers(year, useLines),
    ...purchaseTransfers(year),
    ...conversionTransfers(year),
    ...giftTransfers(year),
    ...yieldTransfers(year),
  ].filter(({ debitPlanDollars }) => debitPlanDollars > 0);
}

function transfer(
  kind: TransferKind,
  parts: readonly string[],
  amount: number,
  [source, destination]: readonly [CashFlowEndpoint, CashFlowEndpoint],
  identities: readonly EntityRef[],
  character: Parameters<typeof taxCharacterOf>[0] = [],
): TransferLine {
  return {
    id: cashFlowLineId('transfer', kind, ...parts),
    kind,
    source,
    destination,
    debitPlanDollars: amount,
    creditPlanDollars: amount,
    identities,
    ...taxCharacterOf(character),
  };
}

const HOUSEHOLD_CASH: CashFlowEndpoint = { entityKind: 'householdCash' };

function savingTransfers(
  { sites, closed, half }: CashFlowYear,
  useLines: readonly UseLine[],
): TransferLine[] {
  const contributions = sites.contributions.map(
    ({ destinationAccountId: id, ownerPersonId, credited }) => {
      const lineId = cashFlowLineId('use', 'contribution', id);
      const funded = useLines.find((line) => line.id === lineId)?.fundedPlanDollars;
      const isBeyond = credited - (funded ?? 0) > TOLERANCE;
      const relationship = isBeyond ? 'committedCreditBeyondFunding' : 'sameDollarLaterStage';
      return {
        ...transfer(
          'employeeContribution',
          [id],
          credited,
          [HOUSEHOLD_CASH, accountRef(id)],
          ownerRefs(id, ownerPersonId),
        ),
        ...(funded !== undefined && { lineage: [{ lineId, relationship } as const] }),
      };
    },
  );
  const matches = sites.employerMatch.map(({ destinationAccountId: id, ownerPersonId, amount }) =>
    transfer(
      'employerMatch',
      [id],
      amount,
      [{ entityKind: 'employer' }, accountRef(id)],
      ownerRefs(id, ownerPersonId),
    ),
  );
  const target = half.facts.surplusDepositTarget?.account.id;
  const parts = target === undefined ? ['unassignedCash'] : ['account', target];
  const destination: CashFlowEndpoint =
    target === undefined ? { entityKind: 'unassignedCash' } : accountRef(target);
  const surplus = transfer(
    'surplusInvestment',
    parts,
    closed.surplus,
    [HOUSEHOLD_CASH, destination],
    target === undefined ? [] : [accountRef(target)],
  );
  const lineId = cashFlowLineId('use', 'surplusInvestment', ...parts);
  const lineage = [{ lineId, relationship: 'sameDollarLaterStage' }] as const;
  return [...contributions, ...matches, { ...surplus, lineage }];
}

function purchaseTransfers(year: CashFlowYear): TransferLine[] {
  const { sites } = year;
  return [
    ...sites.annuityPurchases.map(
      ({ fundingAccountId, annuityAccountId, funded, capitalGainOrLoss }) => {
        const contract: EntityRef = { entityKind: 'annuityContract', annuityAccountId };
        return transfer(
          'annuityPurchase',
          [annuityAccountId],
          funded,
          [accountRef(fundingAccountId), contract],
          [...ownerRefs(fundingAccountId, ownerOf(year, fundingAccountId)), contract],
          [['capitalGain', capitalGainOrLoss]],
        );
      },
    ),
    ...sites.tipsPurchases.map(({ fundingAccountId, ladderId, funded, capitalGainOrLoss }) => {
      const ladder: EntityRef = { entityKind: 'tipsLadder', ladderId };
      const funding = accountRef(fundingAccountId);
      return transfer(
        'tipsLadderPurchase',
        [ladderId],
        funded,
        [funding, ladder],
        [funding, ladder],
        [['capitalGain', capitalGainOrLoss]],
      );
    }),
    ...sites.pensionRollovers.map(
      ({ pensionAccountId, destinationAccountId, ownerPersonId, amount }) =>
        transfer(
          'pensionRollover',
          [pensionAccountId, destinationAccountId],
          amount,
          [{ entityKind: 'pensionPlan', pensionAccountId }, accountRef(destinationAccountId)],
          ownerRefs(destinationAccountId, ownerPersonId),
        ),
    ),
  ];
}

function conversionTransfers({ forced, capture }: CashFlowYear): TransferLine[] {
  const named = forced.byName.results?.conversions?.evidence ?? [];
  const planned = named.flatMap((conversion) => {
    const { actionId, personId, allocations, destinationRothAccountId } = conversion;
    const { taxableConvertedAmount: taxable } = conversion;
    return allocations.map(({ allocationId, sourceAccountId, executedAmount }) => {
      const ends = [accountRef(sourceAccountId), accountRef(destinationRothAccountId)] as const;
      return transfer(
        'namedRothConversion',
        [actionId, allocationId],
        executedAmount / 100,
        ends,
        [
          { entityKind: 'retirementAction', actionId, allocationId },
          ...ends,
          personRef(personId ?? ''),
        ],
        taxable === null ? [] : [['ordinaryIncome', executedAmount / 100]],
      );
    });
  });
  const byRoute = Map.groupBy(capture.aggregateConversionDraws, (draw) =>
    JSON.stringify([draw.sourceAccountId, draw.destinationAccountId]),
  );
  const aggregate = Array.from(byRoute.values(), (draws) => {
    const [{ sourceAccountId, destinationAccountId, ownerPersonId }] = draws as [(typeof draws)[0]];
    const amount = draws.reduce((sum, draw) => sum + draw.amount, 0);
    const nontaxable = draws.reduce((sum, draw) => sum + draw.nontaxable, 0);
    const ends = [accountRef(sourceAccountId), accountRef(destinationAccountId)] as const;
    return transfer(
      'aggregateRothConversion',
      [sourceAccountId, destinationAccountId],
      amount,
      ends,
      [...ends, personRef(ownerPersonId)],
      [
        ['returnOfBasis', nontaxable],
        ['ordinaryIncome', amount - nontaxable],
      ],
    );
  });
  return [...planned, ...aggregate];
}

function giftTransfers({ forced, capture }: CashFlowYear): TransferLine[] {
  const kind = 'qualifiedCharitableDistribution';
  const charity = { entityKind: 'charity' } as const;
  const routed = Array.from(forced.gifts.qcdFromRmdByOwner, ([personId, amount]) => {
    const lineId = cashFlowLineId(
      'source',
      'requiredMinimumDistribution',
      'ownedIraPool',
      personId,
    );
    const pool = iraPoolRef(personId);
    const of = (amounts: ReadonlyMap<string, number>) => amounts.get(personId) ?? 0;
    return {
      ...transfer(
        kind,
        ['rmd', personId],
        amount,
        [pool, charity],
        [pool],
        [
          ['charitableExclusion', of(capture.qcdExclusionFromRmdByOwner)],
          ['ordinaryIncome', of(capture.qcdOrdinaryFromRmdByOwner)],
          ['returnOfBasis', of(forced.untaxed.ofGiftsByOwner)],
        ],
      ),
      lineage: [{ lineId, relationship: 'divertedBeforeHouseholdCash' }] as const,
    };
  });
  const drawn = forced.gifts.deferredLegacyQcdDistributions.map(
    ({ ownerId, sourceAccountId, amount }) => {
      const character = capture.qcdBeyondRmdCharacterByOccurrence.find(
        (row) => row.ownerId === ownerId && row.sourceAccountId === sourceAccountId,
      );
      return transfer(
        kind,
        ['beyondRmd', ownerId, sourceAccountId],
        amount,
        [accountRef(sourceAccountId), charity],
        ownerRefs(sourceAccountId, ownerId),
        [
          ['charitableExclusion', character?.exclusion ?? 0],
          ['ordinaryIncome', character?.ordinary ?? 0],
        ],
      );
    },
  );
  const gifts = forced.byName.results?.gifts;
  const named = (gifts?.committed ? gifts.evidence : []).map(
    ({ actionId, donorPersonId, sourceAccountId, executedAmount, request, allocations }) => {
      const allocationId = allocations[0]?.allocationId ?? '';
      const designationId = request.kind === 'qcd' ? request.charity.designationId : '';
      return transfer(
        kind,
        ['named', actionId, allocationId],
        executedAmount / 100,
        [accountRef(sourceAccountId), { ...charity, designationId }],
        [
          { entityKind: 'retirementAction', actionId, allocationId },
          ...ownerRefs(sourceAccountId, donorPersonId),
        ],
        [['charitableExclusion', executedAmount / 100]],
      );
    },
  );
  return [...routed, ...drawn, ...named];
}

function yieldTransfers({ sites }: CashFlowYear): TransferLine[] {
  const reinvested = Map.groupBy(
    sites.distributedYield.filter(({ reinvest }) => reinvest),
    ({ accountId }) => accountId,
  );
  return Array.from(reinvested, ([accountId, rows]) => {
    const sumOf = (amountOf: (row: (typeof rows)[number]) => number) =>
      rows.reduce((sum, row) => sum + amountOf(row), 0);
    return transfer(
      'reinvestedYield',
      [accountId],
      sumOf(({ taxableGross, exempt }) => taxableGross + exempt),
      [{ entityKind: 'accountYield', accountId }, accountRef(accountId)],
      [accountRef(accountId)],
      [
        [
          'ordinaryIncome',
          sumOf(({ interest, ordinaryDividends }) => interest + ordinaryDividends),
        ],
        ['qualifiedDividend', sumOf(({ qualified }) => qualified)],
        ['taxExemptIncome', sumOf(({ exempt }) => exempt)],
      ],
    );
  });
}
