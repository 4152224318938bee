import { addAmount } from '../../foundation/addAmount.ts';
import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import {
  ledgerCentsToPlanDollars,
  planDollarsMoveNoLedgerCent,
  planDollarsToFlooredLedgerCents,
} from '../../model/exactCents.ts';

export interface RecurringGiftYear {
  /** In today's dollars, for the household. */
  readonly qcdAnnual: number;
  /** Whether the year has a planned gift, which replaces the recurring one. */
  readonly hasNamedQcdRequest: boolean;
  readonly people: readonly PossibleDonor[];
  readonly perDonorLimit: number;
  readonly inflFactor: number;
  /** The year's required distributions from owned IRAs. They have left the accounts already. */
  readonly ownedIraRmdTotal: number;
  readonly ownedIraRmdGrossByOwner: ReadonlyMap<string, number>;
  readonly ownerOrder?: readonly string[];
  readonly balances: readonly GiftSource[];
}

export interface PossibleDonor {
  readonly personId: string;
  readonly alive: boolean;
  readonly ageAttained: number;
  readonly birthMonth: number;
}

interface GiftSource {
  readonly balanceIndex: number;
  readonly accountId: string;
  readonly ownerId: string;
  readonly isAggregatedIra: boolean;
  readonly balance: number;
}

interface GiftDebit {
  readonly balanceIndex: number;
  readonly sourceAccountId: string;
  readonly ownerId: string;
  readonly sourceBalanceBefore: number;
  readonly amount: number;
}

export interface RecurringGift {
  readonly qcd: number;
  /** The part that is paid out of required distributions. */
  readonly qcdFromRmd: number;
  readonly qcdGrossByOwner: ReadonlyMap<string, number>;
  readonly qcdFromRmdByOwner: ReadonlyMap<string, number>;
  readonly debitIntents: readonly GiftDebit[];
  /**
   * Donors for whom it is unknown how much of their deducted IRA contributions the recurring gift
   * has used up. If they have deducted any, their later planned gifts are refused.
   */
  readonly offsetHistoryUnprovableDonorIds: readonly string[];
}

/**
 * Whether somebody is 70½ by the end of the year. Only from that age can gifts out of an IRA be
 * excluded from income.
 */
export function isQcdDonor({
  ageAttained,
  birthMonth,
}: Pick<PossibleDonor, 'ageAttained' | 'birthMonth'>): boolean {
  return ageAttained >= 71 || (ageAttained === 70 && birthMonth <= 6);
}

/**
 * Decides who gives how much of the household's recurring gift: first out of required
 * distributions, which needs no further withdrawal, then out of the donors' IRAs.
 */
export function annualLegacyQcdGiftPlan(year: RecurringGiftYear): RecurringGift {
  const { perDonorLimit, hasNamedQcdRequest } = year;
  const donors = year.people.filter((person) => person.alive && isQcdDonor(person));
  const requested = hasNamedQcdRequest
    ? 0
    : Math.min(year.qcdAnnual * year.inflFactor, perDonorLimit * donors.length);
  const capacities = new Map(donors.map(({ personId }) => [personId, perDonorLimit]));

  const qcdFromRmdByOwner = routedByOwner(requested, capacities, year);
  const qcdGrossByOwner = new Map(qcdFromRmdByOwner);
  let qcdFromRmd = 0;
  for (const [ownerId, routed] of qcdFromRmdByOwner) {
    qcdFromRmd += routed;
    capacities.set(ownerId, Math.max(0, (capacities.get(ownerId) ?? 0) - routed));
  }
  let drawn = 0;
  const debitIntents = drawsOf(requested - qcdFromRmd, capacities, year.balances);
  for (const { ownerId, amount } of debitIntents) {
    drawn += amount;
    addAmount(qcdGrossByOwner, ownerId, amount);
  }
  const qcd = drawn + qcdFromRmd;
  return {
    qcd,
    qcdFromRmd,
    qcdGrossByOwner,
    qcdFromRmdByOwner,
    debitIntents,
    offsetHistoryUnprovableDonorIds: qcd > 0 ? donors.map(({ personId }) => personId) : [],
  };
}

/**
 * How much each owner gives out of required distributions. Owners give in proportion to their own
 * distributions. What one of them may not give is taken from those who can give more.
 */
function routedByOwner(
  requested: number,
  capacities: ReadonlyMap<string, number>,
  { ownedIraRmdTotal, ownedIraRmdGrossByOwner, ownerOrder = [] }: RecurringGiftYear,
): Map<string, number> {
  const target = Math.min(requested, ownedIraRmdTotal);
  if (target <= 0) return new Map();
  const place = (ownerId: string) => {
    const index = ownerOrder.indexOf(ownerId);
    return index < 0 ? ownerOrder.length : index;
  };
  const owners = Array.from(ownedIraRmdGrossByOwner, ([ownerId, gross]) => ({
    ownerId,
    gross,
    routable: Math.min(gross, capacities.get(ownerId) ?? 0),
    share: 0,
  })).sort((a, b) => place(a.ownerId) - place(b.ownerId) || compareCodeUnits(a.ownerId, b.ownerId));

  let left = target;
  for (const [index, owner] of owners.entries()) {
    const isLast = index === owners.length - 1;
    const proportional = isLast ? left : Math.min(left, target * (owner.gross / ownedIraRmdTotal));
    owner.share = Math.min(proportional, owner.routable);
    left = Math.max(0, left - owner.share);
  }
  for (const owner of owners) {
    const more = Math.min(owner.routable - owner.share, left);
    owner.share += more;
    left -= more;
  }
  return new Map(
    owners.filter(({ share }) => share > 0).map(({ ownerId, share }) => [ownerId, share]),
  );
}

/**
 * Draws on the accounts in their order. An account that is emptied gives whole cents, rounded down.
 */
function drawsOf(
  requested: number,
  capacities: Map<string, number>,
  balances: readonly GiftSource[],
): GiftDebit[] {
  const sources = balances.filter(
    ({ isAggregatedIra, balance, ownerId }) =>
      isAggregatedIra && balance > 0 && capacities.has(ownerId),
  );
  const available = sources.reduce((sum, { balance }) => sum + balance, 0);
  let left = Math.min(requested, available);
  const draws: GiftDebit[] = [];
  for (const { balanceIndex, accountId, ownerId, balance } of sources) {
    const allowed = Math.min(left, capacities.get(ownerId) ?? 0);
    const amount =
      allowed < balance
        ? allowed
        : ledgerCentsToPlanDollars(planDollarsToFlooredLedgerCents(balance));
    if (planDollarsMoveNoLedgerCent(amount)) continue;
    left -= amount;
    capacities.set(ownerId, (capacities.get(ownerId) ?? 0) - amount);
    const sourceBalanceBefore = balance;
    draws.push({ balanceIndex, sourceAccountId: accountId, ownerId, sourceBalanceBefore, amount });
  }
  return draws;
}
