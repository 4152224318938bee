import { planDollarsMoveNoLedgerCent } from '../../model/exactCents.ts';
import type { ParameterPack } from '../../params/lawPack.ts';
import { requiredMinimumDistribution } from '../required/requiredMinimumDistribution.ts';

/** An inherited account in the year in which it becomes a spouse's own. */
export interface ElectionYearRow {
  readonly accountId: string;
  readonly accountType: 'traditional' | 'roth';
  readonly priorYearEndBalance: number;
  /** The spouse's year of birth. `ageAttained` is also the spouse's. */
  readonly birthYear: number;
  readonly ageAttained: number;
  readonly isDeathYear: boolean;
  readonly alreadyDistributedQualifying: number;
  /** Rows with the same key may pay for each other. */
  readonly poolKey?: string;
  readonly poolSharedQualifying: number;
  readonly liveBalance: number;
}

export interface ElectionYearDraw {
  readonly accountId: string;
  readonly ownerRequiredAmount: number;
  /** The earlier distributions that are credited to this account, even beyond its requirement. */
  readonly alreadyDistributedQualifying: number;
  readonly unpaidAmount: number;
  readonly takeAmount: number;
  /**
   * Whether the account skips its distribution as an inherited one, because the owner's
   * distribution replaces it.
   */
  readonly suppressInheritedForcedTake: boolean;
}

/** What spouses must take as owners in the year in which inherited accounts become theirs. */
export function planElectionYearOwnerRmdDraws(
  pack: ParameterPack,
  rows: readonly ElectionYearRow[],
): ElectionYearDraw[] {
  const draws = new Map<ElectionYearRow, ElectionYearDraw>();
  const groups = Map.groupBy(rows, (row) => row.poolKey ?? row);
  for (const group of groups.values()) {
    const credits = creditEachRow(pack, group);
    for (const { row, required, counted, surplus } of credits) {
      const unpaidAmount = Math.max(0, required - counted);
      const take = Math.min(unpaidAmount, Math.max(0, row.liveBalance));
      draws.set(row, {
        accountId: row.accountId,
        ownerRequiredAmount: required,
        alreadyDistributedQualifying: counted + surplus,
        unpaidAmount,
        takeAmount: take > 0 && !planDollarsMoveNoLedgerCent(take) ? take : 0,
        suppressInheritedForcedTake: !row.isDeathYear,
      });
    }
  }
  return rows.flatMap((row) => draws.get(row) ?? []);
}

interface RowCredit {
  readonly row: ElectionYearRow;
  readonly required: number;
  /**
   * The part of earlier distributions that pays the requirement. `surplus` is what is left over.
   */
  counted: number;
  surplus: number;
}

/**
 * Credits what one account has distributed in excess to accounts that have not distributed enough.
 */
function creditEachRow(pack: ParameterPack, group: readonly ElectionYearRow[]): RowCredit[] {
  const shared = Math.max(0, group[0]?.poolSharedQualifying ?? 0);
  const credits = group.map((row, index): RowCredit => {
    const balance = Math.max(0, row.priorYearEndBalance) + (index === 0 ? shared : 0);
    const isExempt = row.accountType === 'roth' || row.isDeathYear;
    const required = isExempt
      ? 0
      : requiredMinimumDistribution(pack, row.birthYear, row.ageAttained, balance);
    const counted = Math.min(required, row.alreadyDistributedQualifying);
    return { row, required, counted, surplus: 0 };
  });
  const spare = credits
    .map((of) => ({ of, amount: of.row.alreadyDistributedQualifying - of.counted }))
    .filter(({ amount }) => amount > 0);
  const [lead] = credits;
  if (lead && shared > 0) spare.push({ of: lead, amount: shared });
  for (const credit of credits) {
    for (const entry of spare) {
      const given = Math.min(entry.amount, credit.required - credit.counted);
      entry.amount -= given;
      credit.counted += given;
    }
  }
  for (const { of, amount } of spare) of.surplus += amount;
  return credits;
}
