import type { RuntimeApplication, RuntimeDebit } from '../../journal/runtimeJournal.ts';
import { planDollarsToLedgerCents } from '../../model/exactCents.ts';
import type {
  OwnedNonRothIraPool,
  OwnedNonRothIraPostGrowthSource,
  RetirementRuntimeApplicationSource,
  RetirementRuntimeSource,
} from '../sourceSeries/capturedYear.ts';
import type { AnnualIraAllocationEntry } from './basisLineAllocation.ts';
import { deriveOwnedNonRothIraReplayAllocationIdentity } from './replayAllocationIdentity.ts';

/** The records of a projected year from which owners' Forms 8606 are recalculated. */
export interface CapturedIraYear {
  readonly retirementRuntimeSource: RetirementRuntimeSource;
  readonly retirementRuntimeApplicationSource: RetirementRuntimeApplicationSource;
  readonly ownedNonRothIraPostGrowthSource: OwnedNonRothIraPostGrowthSource;
}

/**
 * What left an owner's traditional IRAs in a year, by the lines of Form 8606 that ask for it, in
 * cents.
 */
export interface OwnedIraMovements {
  readonly line7: readonly AnnualIraAllocationEntry[];
  readonly line8: readonly AnnualIraAllocationEntry[];
}

const LINES: Readonly<Record<RuntimeDebit['simulatorPhase'], 'line7' | 'line8' | null>> = {
  annuityPurchaseFunding: null,
  annuityContractDistribution: 'line7',
  ownerRmdDistribution: 'line7',
  automaticSeppDistribution: 'line7',
  legacyQcdDistribution: 'line7',
  // A planned gift is made only if all of it is excluded from income, so the form never counts it.
  namedQcdDistribution: null,
  namedRothConversionDebit: 'line8',
  legacyRothConversion: 'line8',
  legacyNeedBasedWithdrawal: 'line7',
};

const isDebit = (application: RuntimeApplication): application is RuntimeDebit =>
  application.applicationKind === 'debit';

export function ownedIraMovementsOf(
  year: CapturedIraYear,
  ownerPersonId: string,
  primaryPersonId: string,
): OwnedIraMovements {
  const { retirementRuntimeSource: source, retirementRuntimeApplicationSource } = year;
  const { planId, taxYear } = source;
  // The owner's movements are found by account, not by person: an annuity still names the late
  // spouse after the IRA that paid for it has passed to the survivor.
  const ownIds = new Set(
    poolsOf(year, ownerPersonId, primaryPersonId).flatMap((pool) => [
      ...pool.accountBalances.map(({ sourceAccountId }) => sourceAccountId),
      ...pool.annuityContractValues.map(({ annuityAccountId }) => annuityAccountId),
    ]),
  );
  const occurrences = new Map(
    source.runtimeOccurrences.map((row) => [row.producerOccurrenceKey, row]),
  );
  const attribution = source.nonmovingLegacyQcdOverlay?.ownerAttributions.find(
    (row) => row.ownerPersonId === ownerPersonId,
  );
  let givenFromRmds = attribution?.qualifiedLine7ExclusionPlanDollars ?? 0;
  /**
   * The part of a movement that counts on its line of Form 8606: all but qualified gifts to
   * charity.
   */
  const grossOf = ({ simulatorPhase, producerOccurrenceKey }: RuntimeDebit, gross: number) => {
    if (simulatorPhase === 'ownerRmdDistribution') {
      const given = Math.min(givenFromRmds, gross);
      givenFromRmds -= given;
      return gross - given;
    }
    if (simulatorPhase !== 'legacyQcdDistribution') return gross;
    const gift = source.legacyQcdCharacterizations.find(
      (row) => row.producerOccurrenceKey === producerOccurrenceKey,
    );
    return gift?.nonQualifiedLine7GrossPlanDollars ?? 0;
  };

  const lines = {
    line7: [] as AnnualIraAllocationEntry[],
    line8: [] as AnnualIraAllocationEntry[],
  };
  for (const application of retirementRuntimeApplicationSource.applications) {
    if (!isDebit(application)) continue;
    const { producerOccurrenceKey, sourceAccountId, mutationOrdinal } = application;
    const occurrence = occurrences.get(producerOccurrenceKey);
    const line = LINES[application.simulatorPhase];
    if (occurrence === undefined || line === null || !ownIds.has(sourceAccountId)) continue;
    const gross = grossOf(application, occurrence.grossAmountPlanDollars);
    const identity = deriveOwnedNonRothIraReplayAllocationIdentity({
      planId,
      taxYear,
      producerOccurrenceKey,
      occurrenceKind: occurrence.kind,
      sourceAccountId,
      mutationOrdinal,
    });
    lines[line].push({
      ...identity,
      sourceAccountId,
      scheduledDate: null,
      scheduledSequence: mutationOrdinal,
      grossAmount: planDollarsToLedgerCents(Math.max(0, gross)),
    });
  }
  return lines;
}

/**
 * What an owner's traditional IRAs hold at the end of the year, with the annuities that they paid
 * for.
 */
export function yearEndIraValue(
  year: CapturedIraYear,
  ownerPersonId: string,
  primaryPersonId: string,
): bigint {
  return poolsOf(year, ownerPersonId, primaryPersonId)
    .flatMap(({ accountBalances, annuityContractValues }) => [
      ...accountBalances.map(({ balancePlanDollars }) => balancePlanDollars),
      ...annuityContractValues.map(({ contractValuePlanDollars }) => contractValuePlanDollars),
    ])
    .reduce((sum, dollars) => sum + BigInt(planDollarsToLedgerCents(dollars)), 0n);
}

function poolsOf(
  { ownedNonRothIraPostGrowthSource }: CapturedIraYear,
  ownerPersonId: string,
  primaryPersonId: string,
): readonly OwnedNonRothIraPool[] {
  return ownedNonRothIraPostGrowthSource.ownerPools.filter(
    (pool) => (pool.ownerPersonId ?? primaryPersonId) === ownerPersonId,
  );
}
