/*
 * Works out how a year's withdrawals are taxed: what becomes income, what is penalized and what
 * stays untaxed. The amounts come as a list parallel to the year's sources, and the kind of each
 * source decides the rule. Owned IRAs are split per owner and Roth accounts per pool, because
 * their tax depends on joint totals, while inherited Roth accounts and HSAs are handled one by
 * one. The results gather in one new effects object, and nothing here assigns to the run's state,
 * so many amounts can be tried in turn.
 */
import { splitIraDistribution } from '../../ira/basis/iraProRata.ts';
import { type RothWithdrawalSplit, splitRothWithdrawal } from '../../ira/basis/rothOrdering.ts';
import type { RothPoolKey } from '../../ira/basis/rothPoolKey.ts';
import type { InheritedRothPools } from '../../ira/inherited/inheritedRothPoolState.ts';
import { inheritedRothIncome } from '../../ira/inherited/inheritedRothWithdrawal.ts';
import { runtimeOccurrenceKey } from '../../journal/runtimeJournal.ts';
import type { AssumedCharacter } from '../annualPass/assumedCharacter.ts';
import type { PassState } from '../annualPass/passState.ts';
import type { WithdrawalSource } from './withdrawalSources.ts';

/** How one set of withdrawals is taxed. The lists contain the details for the year's records. */
export interface WithdrawalEffects {
  /**
   * Gross, with the untaxed part still in it. The income is this amount less `nontaxable`.
   */
  traditional: number;
  /** The untaxed part of withdrawals from owned traditional IRAs. */
  nontaxable: number;
  /**
   * The taxed part of withdrawals, by account id. Without an entry, a traditional account's
   * withdrawal is taxed as a whole.
   */
  readonly taxableByAccountId: Map<string, number>;
  readonly traditionalPenalties: { readonly accountId: string; readonly amount: number }[];
  readonly roth: RothPoolWithdrawal[];
  readonly inheritedRoth: {
    readonly accountId: string;
    readonly taken: number;
    readonly ordinaryIncome: number;
  }[];
  readonly hsa: HsaWithdrawal[];
  rothTaxableOrdinary: number;
  rothPenalty: number;
  hsaTaxableOrdinary: number;
  hsaCapConsumed: number;
  inheritedRothIncomplete: boolean;
  /** For all early and unqualified withdrawals together. */
  penalty: number;
  /**
   * The pools after these withdrawals. If they take nothing from inherited Roth accounts, this is
   * the run's own map.
   */
  inheritedRothPools: InheritedRothPools;
}

export interface RothPoolWithdrawal {
  readonly poolKey: RothPoolKey;
  readonly ownerAgeAttained: number;
  readonly taken: number;
  readonly split: RothWithdrawalSplit;
}

export interface HsaWithdrawal {
  readonly accountId: string;
  readonly taken: number;
  readonly qualified: number;
  /** Taxed as income. */
  readonly nonQualified: number;
  readonly penalty: number;
}

export interface WithdrawalYear {
  readonly year: number;
  readonly sources: readonly WithdrawalSource[];
  readonly state: Pick<PassState, 'iraProRata' | 'rothBasis' | 'inheritedRothPools' | 'scalars'>;
  readonly character: AssumedCharacter;
  /**
   * Shared by the capped HSAs in the order of `sources`, so an earlier account can leave nothing
   * for a later one.
   */
  readonly hsaQualifiedCap: number;
}

export function annualFundingWithdrawalEffects(
  year: WithdrawalYear,
  amounts: ArrayLike<number>,
): WithdrawalEffects {
  const effects = noEffects(year.state.inheritedRothPools);
  for (const [place, source] of year.sources.entries()) {
    const taken = amounts[place] ?? 0;
    if (taken > 0 && source.kind === 'traditional') effects.traditional += taken;
  }
  // Has to run before the loop below, which takes the early withdrawal penalty from the taxed part
  // found here. If 1,000 of 5,000 is untaxed and the rate is 0.1, the penalty is 400 and not 500.
  if (year.state.iraProRata.size > 0) splitOwnedIras(year, amounts, effects);
  // Withdrawals with the same pool key are added up before they are split. Split one by one, each
  // would start from the same basis, and two withdrawals of 8,000 could both be covered by the
  // same 10,000 of contributions.
  const rothPools = new Map<
    RothPoolKey,
    { ownerAgeAttained: number; taken: number; free: number }
  >();
  let hsaCapLeft = year.hsaQualifiedCap;
  for (const [place, source] of year.sources.entries()) {
    const taken = amounts[place] ?? 0;
    if (taken <= 0) continue;
    switch (source.kind) {
      case 'traditional': {
        const { accountId, penaltyRate } = source;
        const amount = (effects.taxableByAccountId.get(accountId) ?? taken) * penaltyRate;
        if (amount > 0) effects.traditionalPenalties.push({ accountId, amount });
        effects.penalty += amount;
        break;
      }
      case 'roth': {
        const { poolKey, ownerAgeAttained } = source;
        const free = source.isPenaltyFree ? taken : 0;
        const pool = rothPools.get(poolKey);
        if (pool) {
          pool.taken += taken;
          pool.free += free;
        } else rothPools.set(poolKey, { ownerAgeAttained, taken, free });
        break;
      }
      case 'inheritedRoth':
        withdrawInheritedRoth(year, source, taken, effects);
        break;
      case 'hsa':
        hsaCapLeft -= withdrawHsa(source, taken, hsaCapLeft, effects);
        break;
    }
  }
  for (const [poolKey, { ownerAgeAttained, taken, free }] of rothPools) {
    const basis = year.state.rothBasis.get(poolKey);
    // Without a basis entry, a pool gets no record and adds neither income nor penalty.
    if (basis === undefined) continue;
    const whole = splitRothWithdrawal(basis, taken, year.year, ownerAgeAttained);
    // Penalty-free money lowers the penalty in proportion to its share of the withdrawal, but
    // leaves the taxable amount as it is. If 4,000 of 10,000 is free, a penalty of 500 becomes
    // 300.
    const split =
      free > 0 ? { ...whole, penalty: whole.penalty * Math.max(0, 1 - free / taken) } : whole;
    effects.roth.push({ poolKey, ownerAgeAttained, taken, split });
    effects.rothTaxableOrdinary += split.taxableOrdinary;
    effects.rothPenalty += split.penalty;
  }
  // The loop over the sources has already added the traditional and HSA penalties, so only the
  // Roth total is still to come.
  effects.penalty += effects.rothPenalty;
  effects.hsaCapConsumed = year.hsaQualifiedCap - hsaCapLeft;
  return effects;
}

function noEffects(inheritedRothPools: InheritedRothPools): WithdrawalEffects {
  return {
    traditional: 0,
    nontaxable: 0,
    taxableByAccountId: new Map(),
    traditionalPenalties: [],
    roth: [],
    inheritedRoth: [],
    hsa: [],
    rothTaxableOrdinary: 0,
    rothPenalty: 0,
    hsaTaxableOrdinary: 0,
    hsaCapConsumed: 0,
    inheritedRothIncomplete: false,
    penalty: 0,
    inheritedRothPools,
  };
}

/**
 * Splits withdrawals from owned traditional IRAs into taxed and untaxed money. All these IRAs of an
 * owner return the same share of after-tax money, unless an earlier run of the year has found exact
 * shares.
 */
function splitOwnedIras(
  { sources, state, character }: WithdrawalYear,
  amounts: ArrayLike<number>,
  effects: WithdrawalEffects,
): void {
  // Counted in a local variable, so that trying out amounts leaves the run's counter as it is.
  // Each withdrawal from an aggregated IRA takes the next number in the order of the sources.
  let mutationOrdinal = state.scalars.nextRetirementRuntimeMutationOrdinal;
  const byOwner = new Map<string, { accountId: string; gross: number; share: number | null }[]>();
  for (const [place, source] of sources.entries()) {
    const gross = amounts[place] ?? 0;
    if (gross <= 0 || source.kind !== 'traditional' || !source.isAggregatedIra) continue;
    const { accountId, ownerId } = source;
    const share = character.untaxedShare({
      ownerPersonId: ownerId,
      calculationScope: 'form8606Line7Distributions',
      occurrenceKind: 'legacyNeedBasedWithdrawal',
      producerOccurrenceKey: runtimeOccurrenceKey('legacyNeedBasedWithdrawal', accountId),
      sourceAccountId: accountId,
      mutationOrdinal,
    });
    mutationOrdinal += 1;
    const ofOwner = byOwner.get(ownerId) ?? [];
    ofOwner.push({ accountId, gross, share });
    byOwner.set(ownerId, ofOwner);
  }
  for (const [ownerId, withdrawals] of byOwner) {
    const pool = state.iraProRata.get(ownerId);
    // Without a pool, the owner's accounts get no entry in `taxableByAccountId`, and their
    // withdrawals are taxed as a whole.
    if (pool === undefined) continue;
    const total = withdrawals.reduce((sum, { gross }) => sum + gross, 0);
    // `total` is above zero, because only positive withdrawals were collected. If 2,000 is untaxed
    // in withdrawals of 6,000 and 4,000, the share is 0.2: 1,200 and 800 are untaxed, 4,800 and
    // 3,200 are taxed.
    const proRataShare = splitIraDistribution(pool, total).nontaxable / total;
    // Exact shares count only if each of the owner's withdrawals has one. A single null puts them
    // all on the pro rata share, so the two methods do not mix within one owner.
    const isAssumed = withdrawals.every(({ share }) => share !== null);
    for (const { accountId, gross, share } of withdrawals) {
      const nontaxable = gross * (isAssumed ? (share ?? 0) : proRataShare);
      effects.nontaxable += nontaxable;
      effects.taxableByAccountId.set(accountId, gross - nontaxable);
    }
  }
}

function withdrawInheritedRoth(
  { year, state }: WithdrawalYear,
  source: Extract<WithdrawalSource, { kind: 'inheritedRoth' }>,
  taken: number,
  effects: WithdrawalEffects,
): void {
  // Copies the run's map once, at the first inherited Roth withdrawal. Later ones continue on the
  // same copy, so the run's own map keeps its entries. The test depends on the list being filled
  // only at the end of this method.
  if (effects.inheritedRoth.length === 0) {
    effects.inheritedRothPools = new Map(state.inheritedRothPools);
  }
  const answer = inheritedRothIncome(effects.inheritedRothPools, source, year, taken);
  const { ordinaryIncome } = answer;
  effects.rothTaxableOrdinary += ordinaryIncome;
  if (answer.incompleteBecause !== null) effects.inheritedRothIncomplete = true;
  effects.inheritedRoth.push({ accountId: source.accountId, taken, ordinaryIncome });
}

/** Adds an HSA withdrawal to `effects`. Returns how much of `hsaQualifiedCap` it uses up. */
function withdrawHsa(
  { accountId, withdrawalTreatment, penaltyRate }: Extract<WithdrawalSource, { kind: 'hsa' }>,
  taken: number,
  capLeft: number,
  effects: WithdrawalEffects,
): number {
  const isCapped = withdrawalTreatment === 'capByMedicalExpenses';
  // With 3,000 of the cap left, a capped withdrawal of 5,000 has 3,000 qualified and 2,000 taxed
  // as income. Other treatments do not look at the cap.
  const qualified = isCapped ? Math.min(taken, capLeft) : taken;
  const nonQualified = taken - qualified;
  const penalized = withdrawalTreatment === undefined ? taken : nonQualified;
  const penalty = penalized * penaltyRate;
  effects.hsa.push({ accountId, taken, qualified, nonQualified, penalty });
  effects.hsaTaxableOrdinary += nonQualified;
  effects.penalty += penalty;
  // An uncapped withdrawal leaves the cap untouched for the accounts after it.
  return isCapped ? qualified : 0;
}
