/*
 * Turns taxable or tax-relevant amounts without cash into metadata lines, so that the tax side of
 * a year can be explained without disturbing its cash totals. Each group of notes is mapped
 * through one small builder, and amounts of 0 are dropped at the very end.
 */
import {
  accountRef,
  cashFlowLineId,
  type EntityRef,
  iraPoolRef,
  type MetadataLine,
  type TaxCharacterEntry,
} from './cashFlowLines.ts';
import type { CashFlowYear } from './cashFlowYear.ts';

/** Lists amounts that count for a year's taxes but brought no cash of their own. */
export function collectTaxCharacterMetadata({
  sites,
  half,
  capture,
  closed,
}: CashFlowYear): MetadataLine[] {
  // Uses the tax kind for both the id and the character. Callers that need another id spread the
  // result and replace `id` afterwards.
  const metadata = (
    kind: TaxCharacterEntry['kind'],
    parts: readonly string[],
    amountPlanDollars: number,
    identities: readonly EntityRef[] = [],
  ): MetadataLine => ({
    id: cashFlowLineId('metadata', kind, ...parts),
    taxCharacter: { kind, amountPlanDollars },
    identities,
  });
  const { taxExemptInterest = 0, foreignExclusionAddback = 0 } = closed.federal.input;
  // The tax input can hold more tax-exempt interest than the accounts paid. With 300 in the input
  // and 200 paid, 100 is listed; if the accounts paid as much or more, the result is 0 and the
  // line is dropped.
  const attested = Math.max(0, taxExemptInterest - half.income.incomes.taxExemptInterest);
  // A ladder's accretion points to its cash line only if cash was paid, as the link would
  // otherwise name a line that need not exist. Property gains appear here only for sales that left
  // no net proceeds; with proceeds, the source line carries them, and listing them twice would
  // double the gain.
  return [
    ...sites.tipsLadderCash.map(({ ladderId, accretion, cash }) => ({
      ...metadata('tipsPhantomOidIncome', [ladderId], accretion, [
        { entityKind: 'tipsLadder', ladderId },
      ]),
      ...(cash > 0 && { relatedLineId: cashFlowLineId('source', 'tipsLadderCash', ladderId) }),
    })),
    {
      ...metadata('taxExemptIncome', [], attested),
      id: cashFlowLineId('metadata', 'taxExemptInterestAttestedExcess', 'household'),
    },
    metadata('foreignExclusionAddback', ['household'], foreignExclusionAddback),
    ...Array.from(capture.rothPoolTaxableOrdinaryByPersonId, ([personId, amount]) =>
      metadata('ordinaryIncome', ['rothPool', personId], amount, [iraPoolRef(personId)]),
    ),
    ...sites.rebalancingGains.map(({ accountId, realizedCapitalGainOrLoss }) =>
      metadata('capitalGain', ['rebalancing', accountId], realizedCapitalGainOrLoss, [
        accountRef(accountId),
      ]),
    ),
    ...sites.propertySales
      .filter(({ netProceedsAfterHecm }) => netProceedsAfterHecm <= 0)
      .flatMap(({ propertyAccountId, capitalGain, ordinaryGain }) => {
        const property: EntityRef = { entityKind: 'propertyAccount', propertyAccountId };
        const parts = ['propertySale', propertyAccountId];
        return [
          metadata('capitalGain', parts, capitalGain, [property]),
          metadata('ordinaryIncome', parts, ordinaryGain, [property]),
        ];
      }),
  ].filter(({ taxCharacter }) => taxCharacter.amountPlanDollars !== 0);
}
