import { addAmount } from '../foundation/addAmount.ts';
import type { MonthIndex } from './claimingArithmetic.ts';

export interface EarningsTestPerson {
  readonly id: string;
  /** The earnings that are charged against benefits, in the same dollars as `EarningsTestDue`. */
  readonly excess: number;
  readonly fraMonthIndex: MonthIndex;
}

/** The benefits that a person is due in a month. */
export interface EarningsTestDue {
  readonly own: number;
  /** A spouse's or survivor's benefit, as far as it goes beyond the own one. */
  readonly auxiliary: number;
  /** The worker whose earnings are charged against the auxiliary benefit too. */
  readonly auxiliaryWorkerId: string | null;
  /**
   * Whether the claim age is reached. Until then, the own benefit is not charged, even if it is
   * paid already.
   */
  readonly ownEntitled: boolean;
  readonly auxiliaryEntitled: boolean;
  /** Whether a month withheld now is credited at full retirement age. */
  readonly ownInReductionPeriod: boolean;
  readonly auxiliaryInReductionPeriod: boolean;
}

type TestedBenefit = 'own' | 'auxiliary';

export interface EarningsTestInput {
  readonly year: number;
  readonly people: readonly EarningsTestPerson[];
  readonly workerId: string | null;
  /**
   * Returns what each person is due in a month. Called once for each month from January (0), after
   * the credits of the month before.
   */
  readonly due: (month: number) => ReadonlyMap<string, EarningsTestDue>;
  /** Called for each benefit to which the month is credited at full retirement age. */
  readonly credit: (month: number, personId: string, benefit: TestedBenefit) => void;
}

export interface EarningsTestResult {
  /** Twelve amounts for each person who is due a benefit in the year. */
  readonly paidByMonth: ReadonlyMap<string, readonly number[]>;
  readonly withheldByPerson: ReadonlyMap<string, number>;
  readonly excessChargedByPerson: ReadonlyMap<string, number>;
}

/** An amount up to this counts as nothing. */
export const DOLLAR_NOISE = 1e-9;

/** Keeps a rounding error from costing a whole dollar when the excess is rounded down. */
export const FLOOR_TOLERANCE = 1e-6;

/** The part of a year's wages that is charged against benefits: 42 USC 403(f)(3). */
export function excessEarnings({
  wages,
  fraMonthIndex,
  year,
  belowFraExemptAnnual,
  fraYearExemptAnnual,
}: {
  readonly wages: number;
  readonly fraMonthIndex: MonthIndex;
  readonly year: number;
  readonly belowFraExemptAnnual: number;
  readonly fraYearExemptAnnual: number;
}): number {
  const monthsBeforeFra = fraMonthIndex - year * 12;
  if (wages <= 0 || monthsBeforeFra <= 0) return 0;
  const excess =
    monthsBeforeFra >= 12
      ? (wages - belowFraExemptAnnual) / 2
      : ((wages * monthsBeforeFra) / 12 - fraYearExemptAnnual) / 3;
  return excess > 0 ? Math.floor(excess + FLOOR_TOLERANCE) : 0;
}

/**
 * Withholds benefits month by month from January until the year's excess earnings are used up. A
 * worker's excess is charged against a spouse's benefit on that record too (42 USC 403(b)).
 */
export function earningsTestYear(input: EarningsTestInput): EarningsTestResult {
  const { year, people, workerId } = input;
  const remaining = new Map<string, number>();
  for (const { id, excess } of people) if (excess > 0) remaining.set(id, excess);
  const paidByMonth = new Map<string, number[]>();
  const withheldByPerson = new Map<string, number>();
  const excessChargedByPerson = new Map<string, number>();

  for (let month = 0; month < 12; month += 1) {
    const positions = positionsOf(input.due(month));
    const credits = new Credits();
    const charge = (person: EarningsTestPerson | undefined) => {
      const position = person && positions.get(person.id);
      if (person === undefined || position === undefined) return;
      const excess = remaining.get(person.id) ?? 0;
      if (excess <= 0 || year * 12 + month >= person.fraMonthIndex) return;
      if (position.own + position.auxiliary <= DOLLAR_NOISE) return;
      const charged =
        person.id === workerId
          ? chargeWorker(position, spouseOnRecord(positions, workerId), excess, credits)
          : chargePerson(position, excess, credits);
      remaining.set(person.id, excess - charged);
      addAmount(excessChargedByPerson, person.id, charged);
    };
    charge(people.find(({ id }) => id === workerId));
    for (const person of people) if (person.id !== workerId) charge(person);

    for (const [id, { due, own, auxiliary, unclaimed }] of positions) {
      const paid = own + auxiliary + unclaimed;
      const withheld = due.own + due.auxiliary - paid;
      if (withheld > DOLLAR_NOISE) addAmount(withheldByPerson, id, withheld);
      const months = paidByMonth.get(id) ?? new Array<number>(12).fill(0);
      months[month] = paid;
      paidByMonth.set(id, months);
    }
    credits.report(month, input.credit);
  }
  return { paidByMonth, withheldByPerson, excessChargedByPerson };
}

/** What is left of a person's dues while the month's charges are taken from them. */
interface Position {
  readonly id: string;
  readonly due: EarningsTestDue;
  own: number;
  auxiliary: number;
  readonly unclaimed: number;
}

function positionsOf(dues: ReadonlyMap<string, EarningsTestDue>): Map<string, Position> {
  const positions = new Map<string, Position>();
  for (const [id, due] of dues) {
    positions.set(id, {
      id,
      due,
      own: due.ownEntitled ? due.own : 0,
      auxiliary: due.auxiliaryEntitled ? due.auxiliary : 0,
      unclaimed: (due.ownEntitled ? 0 : due.own) + (due.auxiliaryEntitled ? 0 : due.auxiliary),
    });
  }
  return positions;
}

function spouseOnRecord(
  positions: ReadonlyMap<string, Position>,
  workerId: string,
): Position | undefined {
  let spouse: Position | undefined;
  for (const position of positions.values()) {
    const drawsOnWorker = position.due.auxiliaryWorkerId === workerId && position.auxiliary > 0;
    if (drawsOnWorker && position.id !== workerId) spouse = position;
  }
  return spouse;
}

/**
 * Charges the worker's benefits, and the spouse's benefit on the worker's record. `shareOfSpouse`
 * divides what this record still pays.
 */
function chargeWorker(
  worker: Position,
  spouse: Position | undefined,
  excess: number,
  credits: Credits,
): number {
  const spouseAmount = spouse?.auxiliary ?? 0;
  const ownRecord = worker.own + spouseAmount;
  const total = ownRecord + worker.auxiliary;
  const charged = Math.min(excess, total);
  const all = charged >= total - DOLLAR_NOISE;
  const fromOtherRecord = all ? worker.auxiliary : charged * (worker.auxiliary / total);
  const fromOwnRecord = all ? ownRecord : charged - fromOtherRecord;
  const spouseShare = shareOfSpouse(ownRecord - fromOwnRecord, worker.own, spouseAmount);

  const workerShare = ownRecord - fromOwnRecord - spouseShare;
  deduct(worker, worker.own - workerShare, fromOtherRecord, credits);
  if (spouse !== undefined) {
    spouse.auxiliary = Math.min(spouseAmount, spouseShare);
    // The month is credited to the spouse because the worker's record was charged, even if the
    // spouse's benefit is still paid in full.
    if (fromOwnRecord > DOLLAR_NOISE && spouse.due.auxiliaryInReductionPeriod) {
      credits.earn(spouse.id, 'auxiliary');
    }
  }
  return charged;
}

/**
 * The spouse's part of what a record still pays: a third, unless that gives one of the two more
 * than they are due.
 */
function shareOfSpouse(payable: number, workerAmount: number, spouseAmount: number): number {
  if (payable / 3 > spouseAmount) return spouseAmount;
  return Math.max(payable / 3, payable - workerAmount);
}

function chargePerson(position: Position, excess: number, credits: Credits): number {
  const charged = Math.min(excess, position.own + position.auxiliary);
  const fromAuxiliary = chargedToOtherRecord(position, position.due, charged);
  deduct(position, charged - fromAuxiliary, fromAuxiliary, credits);
  return charged;
}

/** The part of a charge that falls on the auxiliary benefit. */
export function chargedToOtherRecord(
  position: { readonly own: number; readonly auxiliary: number },
  due: EarningsTestDue,
  charged: number,
): number {
  if (charged >= position.own + position.auxiliary - DOLLAR_NOISE) return position.auxiliary;
  const auxiliaryDue = due.auxiliaryEntitled ? due.auxiliary : 0;
  const entitled = (due.ownEntitled ? due.own : 0) + auxiliaryDue;
  if (entitled === 0) return 0;
  return Math.min(position.auxiliary, charged * (auxiliaryDue / entitled));
}

function deduct(position: Position, own: number, auxiliary: number, credits: Credits): void {
  const { id, due } = position;
  if (own > DOLLAR_NOISE && due.ownInReductionPeriod) credits.earn(id, 'own');
  if (auxiliary > DOLLAR_NOISE && due.auxiliaryInReductionPeriod) credits.earn(id, 'auxiliary');
  position.own = Math.max(0, position.own - own);
  position.auxiliary = Math.max(0, position.auxiliary - auxiliary);
}

/**
 * Collects the benefits to which one month is credited at full retirement age, each at most once.
 */
class Credits {
  private readonly own = new Set<string>();
  private readonly auxiliary = new Set<string>();

  earn(personId: string, benefit: TestedBenefit): void {
    this[benefit].add(personId);
  }

  report(month: number, credit: EarningsTestInput['credit']): void {
    for (const personId of this.own) credit(month, personId, 'own');
    for (const personId of this.auxiliary) credit(month, personId, 'auxiliary');
  }
}
