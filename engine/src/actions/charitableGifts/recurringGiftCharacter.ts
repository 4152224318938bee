import { type IraProRata, openIraProRataYear } from '../../ira/basis/iraProRata.ts';
import { planDollarsToLedgerCents } from '../../model/exactCents.ts';
import type { UsdCents } from '../../model/fieldKinds.ts';
import {
  applyIrc408d8AContributionOffset,
  irc408d8APriorReductionsAreProvable,
} from './contributionOffset.ts';
import type { RecurringGift } from './recurringGift.ts';

export interface GiftCharacterYear
  extends Pick<RecurringGift, 'qcdGrossByOwner' | 'qcdFromRmdByOwner'> {
  /**
   * The owners' after-tax money in traditional IRAs. `preDistributionAggregateIraBalance` is what
   * these IRAs held before the year's distributions.
   */
  readonly iraBasisByOwner: ReadonlyMap<string, number>;
  readonly preDistributionAggregateIraBalance: ReadonlyMap<string, number>;
  /**
   * What donors have paid into traditional IRAs from 70½ on during the projection. All of it counts
   * as deducted. `qcdOffsetConsumedByDonor` is the part of it that earlier gifts have used up.
   */
  readonly qcdSection219ByDonor: ReadonlyMap<string, number>;
  readonly qcdOffsetConsumedByDonor: ReadonlyMap<string, UsdCents>;
  /**
   * Donors who may have deducted IRA contributions before the projection. How much of these
   * deductions earlier gifts have used up is unknown.
   */
  readonly preProjectionQcdOffsetUnprovable: ReadonlySet<string>;
}

/**
 * How one owner's part of the recurring gift is taxed. Amounts are in plan dollars, except for
 * `qcdOffsetConsumedWrite`.
 */
export interface GiftCharacter {
  readonly ownerId: string;
  /**
   * Whether earlier gifts have used up more deductions than there were. Only checked if the owner
   * gives something this year.
   */
  readonly contradictoryOffsetLedger: boolean;
  readonly qualifiedFromRmd: number;
  /**
   * After-tax money that was drawn for the gift beyond required distributions. It does not count as
   * a qualified charitable distribution (QCD).
   */
  readonly nonQualifiedBeyondRmd: number;
  /** To be subtracted from the year's income, which includes all of the required distributions. */
  readonly incomeOffsetDelta: number;
  readonly nonQualifiedOrdinaryIncomeDelta: number;
  /** The donor's new value in `qcdOffsetConsumedByDonor`. Null if there is nothing to write. */
  readonly qcdOffsetConsumedWrite: UsdCents | null;
  /**
   * The state of the owner's traditional IRAs for the rest of the year. Null if they have no
   * after-tax money.
   */
  readonly iraProRataWrite: IraProRata | null;
  readonly cashFlowWrites: readonly GiftCashFlowWrite[];
}

interface GiftCashFlowWrite {
  readonly ownerId: string;
  readonly target:
    | 'exclusionFromRmd'
    | 'ordinaryFromRmd'
    | 'exclusionBeyondRmd'
    | 'ordinaryBeyondRmd';
  readonly value: number;
}

/**
 * Determines how each owner's gift is taxed. Owners with after-tax money in traditional IRAs have a
 * row even if they give nothing, because the row also contains `iraProRataWrite`.
 */
export function annualLegacyQcdOwnerCharacterPlan(year: GiftCharacterYear): {
  readonly rows: readonly GiftCharacter[];
} {
  const owners = new Set(year.qcdGrossByOwner.keys());
  for (const [ownerId, basis] of year.iraBasisByOwner) if (basis > 0) owners.add(ownerId);
  return { rows: [...owners].map((ownerId) => characterOf(ownerId, year)) };
}

/**
 * Determines how one owner's gift is taxed. It uses up the owner's pre-tax money first, because
 * only that can be excluded from income.
 */
function characterOf(ownerId: string, year: GiftCharacterYear): GiftCharacter {
  const basis = Math.max(0, year.iraBasisByOwner.get(ownerId) ?? 0);
  const aggregate = year.preDistributionAggregateIraBalance.get(ownerId) ?? 0;
  const gift = year.qcdGrossByOwner.get(ownerId) ?? 0;
  const fromRmd = Math.min(gift, year.qcdFromRmdByOwner.get(ownerId) ?? 0);
  const beyondRmd = gift - fromRmd;
  const qualified = Math.min(gift, Math.max(0, aggregate - basis));
  const nonQualified = gift - qualified;
  const offset = offsetOf(ownerId, gift, qualified, year);

  const nonQualifiedFromRmd = Math.min(fromRmd, nonQualified);
  const nonQualifiedBeyondRmd = nonQualified - nonQualifiedFromRmd;
  const qualifiedFromRmd = fromRmd - nonQualifiedFromRmd;
  const excludableFromRmd = Math.min(qualifiedFromRmd, offset.excludableAmount);
  const deniedFromRmd = qualifiedFromRmd - excludableFromRmd;
  const deniedBeyondRmd = Math.max(0, offset.offsetApplied - deniedFromRmd);

  const cashFlowWrites: GiftCashFlowWrite[] = [];
  const write = (target: GiftCashFlowWrite['target'], value: number) =>
    cashFlowWrites.push({ ownerId, target, value });
  if (fromRmd > 0) {
    write('exclusionFromRmd', excludableFromRmd);
    if (deniedFromRmd > 0) write('ordinaryFromRmd', deniedFromRmd);
  }
  if (beyondRmd > 0) {
    const excluded = beyondRmd - deniedBeyondRmd - nonQualifiedBeyondRmd;
    write('exclusionBeyondRmd', Math.max(0, excluded));
    write('ordinaryBeyondRmd', deniedBeyondRmd);
  }
  return {
    ownerId,
    contradictoryOffsetLedger: offset.isContradictory,
    qualifiedFromRmd,
    nonQualifiedBeyondRmd,
    incomeOffsetDelta: excludableFromRmd,
    nonQualifiedOrdinaryIncomeDelta: deniedBeyondRmd,
    qcdOffsetConsumedWrite: offset.consumedAfter,
    iraProRataWrite: basis > 0 ? openIraProRataYear(basis, aggregate - qualified) : null,
    cashFlowWrites,
  };
}

/**
 * Determines how much of a gift is excluded from income. That is nothing if it is unknown how much
 * of the donor's deductions earlier gifts have used up.
 */
function offsetOf(ownerId: string, gift: number, qualified: number, year: GiftCharacterYear) {
  if (gift <= 0) {
    return { isContradictory: false, excludableAmount: 0, offsetApplied: 0, consumedAfter: null };
  }
  const deducted = year.qcdSection219ByDonor.get(ownerId) ?? 0;
  const consumed = year.qcdOffsetConsumedByDonor.get(ownerId) ?? 0;
  const isContradictory = !irc408d8APriorReductionsAreProvable(
    planDollarsToLedgerCents(deducted),
    consumed,
  );
  const isUnprovable =
    isContradictory || (deducted > 0 && year.preProjectionQcdOffsetUnprovable.has(ownerId));
  if (isUnprovable) {
    return { isContradictory, excludableAmount: 0, offsetApplied: qualified, consumedAfter: null };
  }
  const offset = applyIrc408d8AContributionOffset({
    candidateExclusion: qualified,
    deductibleSection219Total: deducted,
    reductionsAlreadyTaken: consumed / 100,
  });
  const consumedAfter = planDollarsToLedgerCents(offset.reductionsAfter);
  return { isContradictory, ...offset, consumedAfter };
}
