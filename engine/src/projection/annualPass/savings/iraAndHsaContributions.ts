import { addAmount } from '../../../foundation/addAmount.ts';
import type { ContributionRequest } from './contributionRequests.ts';
import { isEmployerPlanAccount } from './contributionRequests.ts';
import type { ContributionYear } from './contributionYear.ts';

/** A limit that several accounts use up together. The plan's first account comes first. */
class SharedRoom {
  #left: number;

  constructor(room: number) {
    this.#left = Math.max(0, room);
  }

  get left(): number {
    return this.#left;
  }

  take(amount: number): void {
    this.#left -= amount;
  }
}

/**
 * The key of the `SharedRoom` that spouses have together if they file jointly. Anybody else has one
 * alone, whose key is the person's id.
 */
const HOUSEHOLD_POOL = 'household';

function poolKeyOf(personId: string, { filingStatusForYear }: ContributionYear): string {
  return filingStatusForYear === 'marriedFilingJointly' ? HOUSEHOLD_POOL : personId;
}

/**
 * Credits traditional and Roth IRAs, which have one limit together. Nobody may pay in more than is
 * earned, and pay that was deferred before tax does not count (IRC § 219(b)(1), (c)).
 */
export function creditIras(requests: readonly ContributionRequest[], year: ContributionYear): void {
  const compensation = new Map<string, number>();
  const earn = (personId: string, amount: number) =>
    addAmount(compensation, poolKeyOf(personId, year), amount);
  for (const [personId, wages] of year.wagesByPerson) earn(personId, wages);
  for (const { account, ownerPersonId, credited } of requests) {
    if (account.type === 'traditional' && isEmployerPlanAccount(account)) {
      earn(ownerPersonId, -credited);
    }
  }
  const pools = new Map([...compensation].map(([key, amount]) => [key, new SharedRoom(amount)]));
  const rooms = new Map<string, SharedRoom>();
  for (const request of requests) {
    const { account, ownerPersonId } = request;
    if ((account.type !== 'traditional' && account.type !== 'roth') || account.kind !== 'ira') {
      continue;
    }
    const { ira, iraCatchUp50 } = year.limits;
    const room = rooms.getOrInsertComputed(ownerPersonId, () => {
      const isCatchingUp = year.stateOf(ownerPersonId).ageAttained >= 50;
      return new SharedRoom(ira + (isCatchingUp ? iraCatchUp50 : 0));
    });
    const pool = pools.get(poolKeyOf(ownerPersonId, year)) ?? new SharedRoom(0);
    request.credited = Math.min(request.requested, room.left, pool.left);
    room.take(request.credited);
    pool.take(request.credited);
  }
}

/**
 * Credits HSAs. A contribution first uses up the owner's catch-up, which begins at 55, and then the
 * limit that spouses may share.
 */
export function creditHsas(requests: readonly ContributionRequest[], year: ContributionYear): void {
  const ofHsas = requests.filter(({ account }) => account.type === 'hsa');
  if (ofHsas.length === 0) return;
  const limits = new Map(year.personIds.map((personId) => [personId, hsaLimitOf(personId, year)]));
  const rooms = new Map([...limits].map(([personId, limit]) => [personId, new SharedRoom(limit)]));
  const catchUps = new Map(
    year.personIds.map((personId) => [personId, new SharedRoom(hsaCatchUpOf(personId, year))]),
  );
  // Spouses have the limit for family coverage only once, and may divide it as they like.
  const pools = new Map<string, SharedRoom>();
  for (const request of ofHsas) {
    const { ownerPersonId, requested } = request;
    const room = rooms.get(ownerPersonId);
    const catchUp = catchUps.get(ownerPersonId);
    if (!room || !catchUp) continue;
    const pool = pools.getOrInsertComputed(poolKeyOf(ownerPersonId, year), (key) => {
      const sharing = key === HOUSEHOLD_POOL ? [...limits.values()] : [room.left];
      return new SharedRoom(Math.max(...sharing));
    });
    const asCatchUp = Math.min(requested, catchUp.left);
    const shared = Math.min(requested - asCatchUp, room.left, pool.left);
    catchUp.take(asCatchUp);
    room.take(shared);
    pool.take(shared);
    request.credited = asCatchUp + shared;
  }
}

/**
 * A person's HSA limit for the months before Medicare. A couple has the family limit while neither
 * has Medicare, and so has a qualifying surviving spouse, who has a dependent. In all other cases,
 * the self-only limit applies.
 */
function hsaLimitOf(personId: string, year: ContributionYear): number {
  const { hsaLimits, marketplaceMonths, filingStatusForYear, personIds } = year;
  const months = marketplaceMonths.get(personId) ?? 0;
  const isCouple = filingStatusForYear === 'marriedFilingJointly' && personIds.length > 1;
  const monthsTogether = Math.min(...personIds.map((id) => marketplaceMonths.get(id) ?? 0));
  const isSurvivor = filingStatusForYear === 'qualifyingSurvivingSpouse';
  const familyMonths = isCouple ? monthsTogether : isSurvivor ? months : 0;
  return (hsaLimits.family * familyMonths + hsaLimits.selfOnly * (months - familyMonths)) / 12;
}

function hsaCatchUpOf(personId: string, year: ContributionYear): number {
  if (year.stateOf(personId).ageAttained < 55) return 0;
  return (year.limits.hsaCatchUp55 * (year.marketplaceMonths.get(personId) ?? 0)) / 12;
}
