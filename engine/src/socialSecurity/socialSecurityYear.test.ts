/*
 * Prices calendar years of small households and checks what each stream is paid, from which
 * source, and which withheld months and warnings result. A test describes its people as `Worker`
 * records; `yearOf` turns them into the input of one year, and `yearsOf` runs several years in
 * order, handing the withheld months of each on to the next. A range therefore has to include the
 * year whose withholding a later year should credit. `rowsOf` reduces a result to source and
 * amount per person.
 */
import { expect, test } from 'vitest';
import type { FormerSpouse, SocialSecurityIncome } from '../model/incomes.ts';
import { packForYear } from '../params/packForYear.ts';
import {
  annualSocialSecurityPayableMonths,
  type SocialSecurityYearInput,
  type SocialSecurityYearResult,
  socialSecurityYear,
} from './socialSecurityYear.ts';
import {
  EARNINGS_TEST_WITHHELD_WARNING,
  SGA_SUSPENDED_WARNING,
  ssdiNotPayableBeforeFraNeverClaimedWarning,
  ssdiNotPayableBeforeFraWarning,
} from './yearWarnings.ts';

interface Worker {
  readonly dob: string;
  /** Null: no stream. */
  readonly pia: number | null;
  /**
   * Left out, it means a claim at 67 and 0 months.
   */
  readonly claim?: readonly [years: number, months: number];
  readonly disability?: NonNullable<SocialSecurityIncome['disability']>;
  readonly formerSpouses?: FormerSpouse[];
  /**
   * The person still counts as alive in this calendar year and as dead from the next one on.
   */
  readonly diedIn?: number;
  /**
   * By calendar year; a year that is not listed has no wages.
   */
  readonly wages?: Readonly<Record<number, number>>;
}

/**
 * The keys serve as person ids, and a person's stream has the id `<key>-ss`.
 */
type Household = Readonly<Record<string, Worker>>;

/** Calculates consecutive years, with the limits of 2026 and withheld months carried on. */
function yearsOf(household: Household, from: number, to: number, cola = 0) {
  const results = new Map<number, SocialSecurityYearResult>();
  // These three maps are shared by all years of the run. A year sees what the years before it
  // wrote, because its own writes are stored only after it has been calculated.
  const own = new Map<string, number>();
  const survivor = new Map<string, number>();
  const spouse = new Map<string, number>();
  for (let year = from; year <= to; year += 1) {
    const result = socialSecurityYear({
      ...yearOf(household, year),
      withheldMonthsByPerson: own,
      withheldSurvivorMonthsBySource: survivor,
      withheldSpouseMonthsBySource: spouse,
      ssColaFactor: (1 + cola) ** (year - from),
    });
    // A write replaces the value stored under its key; nothing is added up here.
    for (const { personId, value } of result.withheldMonthWrites) own.set(personId, value);
    for (const write of result.withheldSurvivorMonthWrites) {
      survivor.set(write.sourceKey, write.value);
    }
    for (const write of result.withheldSpouseMonthWrites) spouse.set(write.sourceKey, write.value);
    results.set(year, result);
  }
  return (year: number) => {
    const result = results.get(year);
    // A test that asks for a year outside its range fails at once, instead of comparing against
    // undefined.
    if (result === undefined) throw new Error(`${year} was not priced`);
    return result;
  };
}

function yearOf(household: Household, year: number): SocialSecurityYearInput {
  const people = Object.entries(household);
  // Someone with a null PIA gets no stream but stays in `people`, and so still counts as a spouse,
  // as the remarriage test needs.
  return {
    year,
    people: people.map(([id, { dob }]) => ({ id, name: id, dob })),
    incomes: people.flatMap(([id, worker]) => (worker.pia === null ? [] : [streamOf(id, worker)])),
    stateOf: (personId) => {
      const { dob, diedIn } = household[personId] ?? { dob: '' };
      const birthYear = Number(dob.slice(0, 4));
      const alive = diedIn === undefined || year <= diedIn;
      // `lifeAge` is given only for people who die, as the age reached in the year of death: born
      // in 1962 and died in 2029 gives 67.
      return {
        alive,
        ...(diedIn !== undefined && { lifeAge: diedIn - birthYear }),
      };
    },
    resolvedPiaByStreamId: new Map(people.map(([id, { pia }]) => [`${id}-ss`, pia ?? 0])),
    wagesByPerson: new Map(people.map(([id, { wages }]) => [id, wages?.[year] ?? 0])),
    withheldMonthsByPerson: new Map(),
    withheldSurvivorMonthsBySource: new Map(),
    withheldSpouseMonthsBySource: new Map(),
    ssColaFactor: 1,
    ssHaircutFactor: 1,
    pack: packForYear(2026).pack,
    limitGrowth: 1,
  };
}

function streamOf(personId: string, worker: Worker): SocialSecurityIncome {
  const [years, months] = worker.claim ?? [67, 0];
  return {
    type: 'socialSecurity',
    id: `${personId}-ss`,
    personId,
    piaMonthly: worker.pia,
    earnings: null,
    claimAge: { years, months },
    ...(worker.disability !== undefined && { disability: worker.disability }),
    ...(worker.formerSpouses !== undefined && { formerSpouses: worker.formerSpouses }),
  };
}

function rowsOf({ socialSecurityStreams }: SocialSecurityYearResult) {
  // Keyed by person, so a second stream of the same person would overwrite the first. Amounts are
  // rounded to the cent, to compare sums of fractions exactly.
  return Object.fromEntries(
    socialSecurityStreams.map(({ personId, source, annualAmount }) => [
      personId,
      [source, Math.round(annualAmount * 100) / 100],
    ]),
  );
}

test('a retirement benefit starts in the month of the claim age and grows with prices', () => {
  const worker = { dob: '1964-06-15', pia: 3_437, claim: [62, 0] } as const;
  const year = yearsOf({ worker }, 2026, 2027, 0.025);
  // The worker turns 62 in June: seven months of 70% of 3,437, or 2,405.90.
  expect(rowsOf(year(2026))).toEqual({ worker: ['own-retirement', 16_841.3] });
  // Twelve months of 2,405.90 × 1.025. The increased amount is not rounded to the dime.
  expect(rowsOf(year(2027))).toEqual({ worker: ['own-retirement', 29_592.57] });
});

test('a spouse is topped up from the month in which the other claims', () => {
  const year = yearsOf(
    {
      worker: { dob: '1960-04-10', pia: 3_000 },
      spouse: { dob: '1961-05-20', pia: 800, claim: [62, 0] },
    },
    2027,
    2027,
  );
  // The worker claims in April, which gives nine months of 3,000. The spouse has 560 all year,
  // plus nine months of a top-up of 700, reduced by 13 months × 25/36% to 636.81.
  expect(rowsOf(year(2027))).toEqual({
    worker: ['own-retirement', 27_000],
    spouse: ['spousal', 12_451.25],
  });
});

test.each([
  ['early, which limits the benefit', [62, 0], 8_340, 19_800],
  ['at full retirement age', [67, 0], 8_239.17, 20_498.57],
] as const)('a widow of a worker who claimed %s', (_, claim, asSpouse, asWidow) => {
  const year = yearsOf(
    {
      widow: { dob: '1966-08-20', pia: 900, claim: [62, 0] },
      late: { dob: '1962-03-10', pia: 2_000, claim, diedIn: 2029 },
    },
    2029,
    2030,
  );
  // The widow's own benefit is 630 a month. The top-up of 100 is reduced by 35% to 65 when the
  // late spouse claimed early. In the other case it begins only in March, for ten months at 67.92.
  expect(rowsOf(year(2029))).toMatchObject({ widow: ['spousal', asSpouse] });
  // From January 2030 the widow is 43 of 84 months early, which gives 85.41% of 2,000, or 1,708.21
  // a month. After the early claim, 82.5% of the late spouse's PIA is the limit: 1,650.
  expect(rowsOf(year(2030))).toEqual({ widow: ['survivor', asWidow], late: ['none', 0] });
});

test('who dies in the calendar year of the claim, but before its month, leaves the whole benefit', () => {
  const year = yearsOf(
    {
      widow: { dob: '1962-08-20', pia: 900, claim: [67, 0] },
      // The late spouse would have claimed in March 2029.
      late: { dob: '1964-06-15', pia: 2_000, claim: [64, 9], diedIn: 2028 },
    },
    2030,
    2030,
  );
  // The planned claim never took place, so it does not limit the benefit. Had it counted, 27
  // months of reduction would have held the widow to 1,700 a month instead of 2,000.
  expect(rowsOf(year(2030))).toMatchObject({ widow: ['survivor', 24_000] });
});

test('who was born on January 1 draws on a late spouse from the December before', () => {
  const widow: Worker = { dob: '1965-01-01', pia: 0, claim: [67, 0], formerSpouses: [RECORD] };
  const year = yearsOf({ widow }, 2031, 2032);
  // The law counts this person as 67 on December 31, 2031, so one month of 2,400 falls in that
  // year.
  expect(rowsOf(year(2031))).toEqual({ widow: ['survivor', 2_400] });
  expect(rowsOf(year(2032))).toEqual({ widow: ['survivor', 28_800] });
});

/**
 * The `test.each` table below reads `LATE_WIDOW` and `RECORD` while the module loads, so both must
 * stand above it. The test before may use `RECORD` because its callback runs later.
 */
const LATE_WIDOW: Worker = { dob: '1962-08-20', pia: 2_200, claim: [70, 0] };
const RECORD: FormerSpouse = {
  id: 'former',
  relationship: 'deceased',
  dob: '1958-03-10',
  piaMonthly: 2_400,
  marriageYears: 12,
  remarriedAtAge: null,
};

test.each<[string, Household]>([
  [
    'of the household',
    {
      widow: LATE_WIDOW,
      late: { dob: '1958-03-10', pia: 2_400, claim: [66, 8], diedIn: 2027 },
    },
  ],
  ['recorded as a former one', { widow: { ...LATE_WIDOW, formerSpouses: [RECORD] } }],
  [
    'divorced before the death',
    {
      widow: { ...LATE_WIDOW, formerSpouses: [{ ...RECORD, relationship: 'surviving-divorced' }] },
    },
  ],
])('who waits until 70 draws on a late spouse %s from 67', (_, household) => {
  // All three households must pay the same. The late spouse at home claims at 66 and 8 months, the
  // full retirement age for 1958, which leaves the 2,400 unreduced, as in the record.
  const year = yearsOf(household, 2028, 2033);
  const paid = [2028, 2029, 2031, 2032, 2033].map((of) => rowsOf(year(of))['widow']);
  expect(paid).toEqual([
    ['none', 0],
    // The survivor turns 67 in August.
    ['survivor', 5 * 2_400],
    ['survivor', 12 * 2_400],
    // The survivor turns 70 in August, and gets 24 % more for waiting.
    ['survivor', 7 * 2_400 + 5 * 2_728],
    ['own-retirement', 12 * 2_728],
  ]);
});

test('a divorced person draws on the record of a former spouse who is 62', () => {
  const formerSpouse: FormerSpouse = {
    id: 'former',
    relationship: 'divorced',
    dob: '1960-05-20',
    piaMonthly: 2_800,
    marriageYears: 12,
    remarriedAtAge: null,
  };
  const alone: Worker = {
    dob: '1962-09-05',
    pia: 600,
    claim: [64, 0],
    formerSpouses: [formerSpouse],
  };
  const year = yearsOf({ alone }, 2026, 2027);
  // Four months from September, each 36 months early: 80% of the own 600 is 480, and 75% of the
  // 800 missing to half of 2,800 is 600, together 1,080.
  expect(rowsOf(year(2026))).toEqual({ alone: ['spousal', 4_320] });
  expect(rowsOf(year(2027))).toEqual({ alone: ['spousal', 12_960] });

  // Somebody who never worked draws on the former spouse's record too: 75 % of 1,400.
  const neverWorked = { ...yearOf({ alone }, 2026), resolvedPiaByStreamId: new Map() };
  expect(socialSecurityYear(neverWorked).socialSecurityStreams).toMatchObject([
    { source: 'spousal', annualAmount: 4_200, claimInForce: true },
  ]);

  // A remarriage ends the claim until the January after the new spouse's death.
  const remarried = yearsOf(
    { alone, spouse: { dob: '1958-03-03', pia: null, diedIn: 2026 } },
    2026,
    2027,
  );
  // Only the own benefit of 480 is left for the four months.
  expect(rowsOf(remarried(2026))).toEqual({ alone: ['own-retirement', 1_920] });
  // The top-up starts in January 2027, 32 instead of 36 months early. It comes to 622.22 instead
  // of 600, so each month pays 1,102.22.
  expect(rowsOf(remarried(2027))).toEqual({ alone: ['spousal', 13_226.67] });
});

test('a disability benefit turns into the retirement benefit', () => {
  const worker = { dob: '1970-06-10', pia: 1_800, disability: { onsetAge: 50 } };
  // In the year of full retirement, no wages stop the benefit, however high.
  const wages = { 2026: 25_000, 2037: 400_000 };
  const year = yearsOf({ worker: { ...worker, wages } }, 2026, 2038);
  // The row keeps one source for the whole year, although the worker reaches full retirement age
  // in June. Only `ssdiPaid` shows the split: January to May, 5 × 1,800.
  expect(rowsOf(year(2037))).toEqual({ worker: ['ssdi', 21_600] });
  expect(year(2037).ssdiPaid).toBe(9_000);
  expect(rowsOf(year(2038))).toEqual({ worker: ['own-retirement', 21_600] });
  expect(year(2038).ssdiPaid).toBe(0);

  // Work stops the disability benefit for the whole year. That is no earnings test, so nothing is
  // reported as withheld there, and the amount before the stop stays readable in
  // `preWithholdingAnnual`.
  expect(year(2026)).toMatchObject({ socialSecurity: 0, ssdiPaid: 0, ssEarningsTestWithheld: 0 });
  expect(year(2026).socialSecurityStreams[0]?.preWithholdingAnnual).toBe(21_600);
  expect(year(2026).warnings).toEqual([SGA_SUSPENDED_WARNING]);
});

test('months withheld for work are credited from full retirement age', () => {
  const worker = {
    dob: '1964-01-20',
    pia: 2_000,
    claim: [62, 0],
    wages: { 2026: 50_000 },
  } as const;
  const year = yearsOf({ worker }, 2026, 2031);
  // Half of what 50,000 exceeds the limit of 24,480 by is 12,760. It is taken from 12 × 1,400.
  expect(rowsOf(year(2026))).toEqual({ worker: ['own-retirement', 4_040] });
  expect(year(2026).ssEarningsTestWithheld).toBeCloseTo(12_760, 6);
  // 12,760 / 1,400 is 9.1, and a month that is withheld in part counts as a whole one.
  expect(year(2026).withheldMonthWrites).toEqual([{ personId: 'worker', value: 10 }]);
  expect(year(2026).warnings).toEqual([EARNINGS_TEST_WITHHELD_WARNING]);
  // The credit does not come before full retirement age: the last year below it still pays 1,400 a
  // month.
  expect(year(2030).socialSecurity).toBe(16_800);
  // The claim now counts as 50 months early instead of 60, which gives 74.17% of 2,000 from
  // January on.
  expect(year(2031).socialSecurity).toBeCloseTo(17_800, 6);
});

test('in the year of the claim, wages from before it count as well', () => {
  const worker = {
    dob: '1964-06-15',
    pia: 3_437,
    claim: [62, 0],
    wages: { 2026: 50_000 },
  } as const;
  const year = yearsOf({ worker }, 2026, 2031);
  // Seven months of 2,405.90, less the excess of 12,760, which touches six.
  expect(rowsOf(year(2026))).toEqual({ worker: ['own-retirement', 4_081.3] });
  // These six months turn the 60 months of early claiming into 54 from June 2031, and the
  // reduction from 30% into 27.5%.
  expect(year(2026).withheldMonthWrites).toEqual([{ personId: 'worker', value: 6 }]);
  // Five months at 70 %, then seven at 72.5 %.
  expect(rowsOf(year(2031))).toEqual({ worker: ['own-retirement', 29_472.27] });
});

test("a worker's wages cost the spouse benefits too, and both get the months credited", () => {
  // The 1,340 left of April is split two to one, by the unreduced 3,000 and 1,500 and not by the
  // reduced 2,400 and 1,125. The worker gets 893.33 of it and the spouse 446.67.
  const year = yearsOf(
    {
      worker: { dob: '1962-01-20', pia: 3_000, claim: [64, 0], wages: { 2026: 50_000 } },
      spouse: { dob: '1962-01-25', pia: 0, claim: [64, 0] },
    },
    2026,
    2029,
  );
  // January to March are withheld, and 2,185 of April's 3,525.
  expect(rowsOf(year(2026))).toEqual({
    worker: ['own-retirement', 20_093.33],
    spouse: ['spousal', 9_446.67],
  });
  // Both are still below full retirement age in 2028, so the reduced 2,400 and 1,125 are paid for
  // twelve months.
  expect(rowsOf(year(2028))).toEqual({
    worker: ['own-retirement', 28_800],
    spouse: ['spousal', 13_500],
  });
  // From full retirement age on, both people count as having claimed four months later.
  expect(rowsOf(year(2029))).toEqual({
    worker: ['own-retirement', 29_600],
    spouse: ['spousal', 14_000],
  });
});

test("a working widow's benefit is credited at the survivor's full retirement age", () => {
  const year = yearsOf(
    {
      widow: { dob: '1966-01-20', pia: 500, claim: [62, 0], wages: { 2028: 44_480 } },
      late: { dob: '1957-03-10', pia: 2_000, claim: [67, 0], diedIn: 2025 },
    },
    2026,
    2033,
  );
  // 0.7964 of the late spouse's 2,080, less the excess of 10,000, which is withheld from seven
  // months.
  expect(rowsOf(year(2028))).toMatchObject({ widow: ['survivor', 9_878.86] });
  // Survivor months are stored under the survivor and the late spouse together, apart from the
  // months withheld from a person's own benefit.
  expect(year(2028).withheldSurvivorMonthWrites).toEqual([
    { sourceKey: 'widow|lateSpouse|late', value: 7 },
  ]);
  expect(rowsOf(year(2032))).toMatchObject({ widow: ['survivor', 19_878.86] });
  // The widow turns 67 in January 2033. From then on the benefit counts as 53 of 84 months early
  // instead of 60, and the factor rises from 0.7964 to 0.8202.
  expect(rowsOf(year(2033))).toMatchObject({ widow: ['survivor', 20_471.66] });
});

test("a disabled worker's year of work stops the spouse's share as well", () => {
  const year = yearsOf(
    {
      worker: {
        dob: '1970-06-10',
        pia: 1_800,
        disability: { onsetAge: 50 },
        wages: { 2027: 25_000 },
      },
      spouse: { dob: '1962-09-05', pia: 400, claim: [64, 0] },
    },
    2027,
    2028,
  );
  // The spouse keeps the own benefit, 12 × 320, which does not depend on the worker. The top-up of
  // 375 a month returns in 2028 together with the disability benefit.
  expect(rowsOf(year(2027))).toEqual({ worker: ['ssdi', 0], spouse: ['spousal', 3_840] });
  expect(rowsOf(year(2028))).toEqual({ worker: ['ssdi', 21_600], spouse: ['spousal', 8_340] });
});

test('the spouse of a poorly paid disabled worker waits until that worker could retire', () => {
  const year = yearsOf(
    {
      disabled: { dob: '1965-03-10', pia: 900, disability: { onsetAge: 55 } },
      spouse: { dob: '1962-03-10', pia: 0 },
    },
    2031,
    2032,
  );
  // A PIA of 900 stands for average earnings of 1,000. The family maximum for a disability is 85%
  // of those but at least the PIA, so nothing is left for a spouse.
  expect(rowsOf(year(2031))).toMatchObject({ spouse: ['own-retirement', 0] });
  // The disabled worker turns 67 in March, and from then on the spouse gets half of 900.
  expect(rowsOf(year(2032))).toMatchObject({ spouse: ['spousal', 10 * 450] });
});

test('the disabled are paid as a spouse from full retirement age, whatever their claim age', () => {
  const year = yearsOf(
    {
      disabled: { dob: '1965-03-10', pia: 500, claim: [70, 0], disability: { onsetAge: 55 } },
      worker: { dob: '1962-03-10', pia: 2_400 },
    },
    2031,
    2032,
  );
  expect(rowsOf(year(2031))).toMatchObject({ disabled: ['ssdi', 6_000] });
  // January and February pay the own 500. From March, when full retirement age is reached, the
  // benefit is raised to half of the other's 2,400, although the claim age says 70.
  expect(rowsOf(year(2032))).toMatchObject({ disabled: ['spousal', 2 * 500 + 10 * 1_200] });
  // Counts just the two months before full retirement age, even though the row's source for the
  // year is `spousal`.
  expect(year(2032).ssdiPaid).toBe(1_000);
});

test('a disability that comes too late is a retirement claim, with a warning', () => {
  const late: Worker = {
    dob: '1960-06-15',
    pia: 2_000,
    claim: [70, 0],
    disability: { onsetAge: 67 },
  };
  const lived = yearsOf({ late }, 2029, 2030);
  // The warning waits for the year in which the retirement claim takes effect, here 2030 at age
  // 70.
  expect(lived(2029).warnings).toEqual([]);
  expect(lived(2030).warnings).toEqual([ssdiNotPayableBeforeFraWarning('late')]);
  // Seven months from June, at 124% of 2,000.
  expect(rowsOf(lived(2030))).toEqual({ late: ['own-retirement', 17_360] });

  // A worker who dies in 2028 has waited 18 months past full retirement age.
  const widow: Worker = { dob: '1960-02-05', pia: 500, claim: [62, 0] };
  const died = yearsOf({ widow, late: { ...late, diedIn: 2028 } }, 2029, 2029);
  expect(died(2029).warnings).toEqual([ssdiNotPayableBeforeFraNeverClaimedWarning('late')]);
  // The 18 months of waiting add 12% for the widow: 12 × 2,240.
  expect(rowsOf(died(2029))).toEqual({ widow: ['survivor', 26_880], late: ['none', 0] });

  // This worker lived to claim in 2030, so the warning for a benefit that was never claimed must
  // not appear after the death.
  const diedPaid = yearsOf({ widow, late: { ...late, diedIn: 2031 } }, 2032, 2032);
  expect(diedPaid(2032).warnings).toEqual([]);
});

test('a second stream counts from its own start, not from that of the year', () => {
  const household: Household = {
    worker: { dob: '1955-03-10', pia: 1_000, claim: [66, 2] },
    spouse: { dob: '1958-01-20', pia: 300, claim: [66, 8] },
  };
  const input = yearOf(household, 2027);
  // `streamOf` would name this stream `spouse-ss`, which is already taken, so it gets the id
  // `second` below, with a PIA entry of its own. It starts in December 2027, 39 months after full
  // retirement age, which makes 400 × 1.26 = 504.
  const fromDecember = streamOf('spouse', { dob: '', pia: 400, claim: [69, 11] });
  // The new stream is put first in the list to show that `isSpousalSurvivorGateStream` does not go
  // by position.
  const { socialSecurityStreams } = socialSecurityYear({
    ...input,
    incomes: [{ ...fromDecember, id: 'second' }, ...input.incomes],
    resolvedPiaByStreamId: new Map([...input.resolvedPiaByStreamId, ['second', 400]]),
  });
  // Until November, the spouse gets 500: the own 300, and 200 as a spouse. In December, the second
  // stream adds 504 to the own 300, which is more than 500.
  expect(
    socialSecurityStreams.map((row) => [
      row.streamId,
      row.annualAmount,
      row.isSpousalSurvivorGateStream,
    ]),
  ).toEqual([
    ['second', 504, false],
    ['worker-ss', 12_000, true],
    ['spouse-ss', 11 * 500 + 300, true],
  ]);
});

test('a benefit cut lowers what is paid and what can be withheld', () => {
  const household: Household = {
    worker: { dob: '1964-01-20', pia: 2_000, claim: [62, 0], wages: { 2026: 30_000 } },
  };
  const input = { ...yearOf(household, 2026), ssHaircutFactor: 0.5 };
  // The cut halves the benefit from 1,400 to 700 a month but leaves the excess alone: half of
  // 30,000 - 24,480 is 2,760.
  expect(socialSecurityYear(input).socialSecurity).toBeCloseTo(12 * 700 - 2_760, 6);
  // With nothing payable there is nothing to withhold, so no months are stored for a later credit
  // and no warning is given.
  const nothing = socialSecurityYear({ ...input, ssHaircutFactor: 0 });
  expect(nothing).toMatchObject({ socialSecurity: 0, withheldMonthWrites: [], warnings: [] });
});

test.each([
  [61, 0],
  [62, 9],
  [63, 12],
])('at age %d a claim at 62 and 3 months counts for %d months', (age, months) => {
  // Months are counted by age and not by calendar: at 62 the first three months are missing, which
  // leaves nine.
  expect(annualSocialSecurityPayableMonths(age, { years: 62, months: 3 })).toBe(months);
});
