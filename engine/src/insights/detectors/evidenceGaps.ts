/*
 * Finds facts missing from a plan and reports those on which the projection visibly depends. For
 * retirement accounts it selects the ones with no stated basis, then searches the projected years
 * for the first amount that rests on the assumption. Property sales and open-ended wages are
 * judged from the plan together with a few projected figures. Wherever a gap is found it comes as
 * a pair of evidence lines, such as the amount affected and the opening balance behind it.
 * Accounts without an owner are counted as the first person's throughout.
 */
import { effectivePropertySaleYear } from '../../income/effectivePropertySaleYear.ts';
import { ROTH_QUALIFIED_AGE } from '../../ira/basis/rothOrdering.ts';
import type { Account } from '../../model/accounts.ts';
import { isAggregatedIra } from '../../model/aggregatedIra.ts';
import type { RothAccount, TraditionalAccount } from '../../model/balanceAccounts.ts';
import type { Property } from '../../model/propertyAndDebt.ts';
import type { YearResult } from '../../projection/yearResult.ts';
import { taxParameterFilingStatus } from '../../tax/filingStatus.ts';
import type { DetectorContext, InsightEvidence } from '../card.ts';
import { formatEvidenceUsd } from '../cardText.ts';
import { MIN_VISIBLE_CENT } from './thresholds.ts';

/** A fact that the plan lacks and the projection assumes, with a figure to show on a card. */
export interface EvidenceGap {
  /** `property-timing`: the fact changes no tax, but decides when a sale's proceeds arrive. */
  readonly kind: 'basis' | 'property-timing' | 'dates';
  readonly evidence: InsightEvidence;
}

/** Lists the gaps of a plan. A missing fact that changes nothing in the projection is not one. */
export function evidenceGaps(ctx: DetectorContext): EvidenceGap[] {
  // IRAs are handled before the walk over single accounts because they are pooled by owner; an
  // employer Roth account stands on its own. The order here is the order of the result.
  return [
    ...traditionalIraGaps(ctx),
    ...rothIraGaps(ctx),
    ...ctx.plan.accounts.flatMap((account) => {
      if (account.type === 'roth') return employerRothGaps(ctx, account);
      return account.type === 'property' ? propertySaleGaps(ctx, account) : [];
    }),
    ...openEndedWageGaps(ctx),
  ];
}

/**
 * Each entry pairs a field of the projected activity with its wording on the card. The order is a
 * priority: if one year has both distributions and conversions, the distributions are shown.
 */
const CHANNELS = [
  ['distributions', 'distributions'],
  ['conversions', 'conversions'],
  ['annuityPayments', 'IRA-funded annuity payments'],
] as const;

function traditionalIraGaps(ctx: DetectorContext): EvidenceGap[] {
  // Only an undefined basis is a gap. A stated basis of 0 is an answer, and the account drops out.
  const iras = ctx.plan.accounts
    .filter((account) => account.type === 'traditional')
    .filter((account) => isAggregatedIra(account) && account.nondeductibleBasis === undefined);
  return ownersPools(ctx, iras).flatMap(({ ownerId, names, balance }) => {
    // Years come before channels: a conversion in 2027 is reported ahead of a distribution in
    // 2028. The search ends at the first hit, so the amount is that year's and not a total.
    for (const { year, ownedTraditionalIraAggregateActivity } of ctx.projection.result.years) {
      const taxed = ownedTraditionalIraAggregateActivity.find(
        ({ ownerPersonId }) => ownerPersonId === ownerId,
      )?.assumedBasisConsequential;
      // `taxed` is undefined in a year with no activity for this owner, and the year is then
      // skipped. Amounts below a visible cent are skipped as well.
      const channel = taxed && CHANNELS.find(([name]) => taxed[name] >= MIN_VISIBLE_CENT);
      if (!channel) continue;
      const [name, words] = channel;
      return [
        basis(`${names} taxable character from assumed-zero basis (${words})`, taxed[name], year),
        basis(
          `${names} opening balance (assumed zero after-tax basis)`,
          balance,
          ctx.projection.startYear,
        ),
      ];
    }
    return [];
  });
}

const SPILL = 'basis-sensitive spill past known contributions and free conversion cover';

function rothIraGaps(ctx: DetectorContext): EvidenceGap[] {
  const iras = ctx.plan.accounts
    .filter((account) => account.type === 'roth')
    .filter((account) => account.kind === 'ira' && isOpenToTax(ctx, account));
  // One gap pair is made per owner, however many Roth IRAs the person has.
  return ownersPools(ctx, iras).flatMap(({ ownerId, names, balance }) => {
    // The projection reports Roth IRA activity by owner, so the pool is matched by person and not
    // by account.
    const spill = firstSpill(ctx, ({ ownedRothIraPoolActivity }) =>
      ownedRothIraPoolActivity.find(({ ownerPersonId }) => ownerPersonId === ownerId),
    );
    return spill
      ? [
          basis(`${names} owner-pool ${SPILL}`, spill.amount, spill.year),
          basis(
            `${names} opening balance (assumed contribution basis)`,
            balance,
            ctx.projection.startYear,
          ),
        ]
      : [];
  });
}

function employerRothGaps(ctx: DetectorContext, account: RothAccount): EvidenceGap[] {
  const { id, name, kind, balance } = account;
  // Roth IRAs also arrive here, because the caller passes every Roth account. They are dropped, or
  // they would be reported twice.
  if (kind !== 'employer' || !isOpenToTax(ctx, account)) return [];
  // Here the match is by account id, since employer accounts are not pooled.
  const spill = firstSpill(ctx, ({ employerRothAccountActivity }) =>
    employerRothAccountActivity.find(({ accountId }) => accountId === id),
  );
  return spill
    ? [
        basis(`${name} ${SPILL}`, spill.amount, spill.year),
        basis(
          `${name} opening balance (modeled as contribution basis under the engine's simplified ordering)`,
          balance,
          ctx.projection.startYear,
        ),
      ]
    : [];
}

/**
 * Whether the tax on withdrawals may depend on contributions that the plan does not state. From
 * `ROTH_QUALIFIED_AGE` on, they are taken to make no difference.
 */
function isOpenToTax(ctx: DetectorContext, account: RothAccount): boolean {
  // Age is read in the first projected year only. An owner who is younger then stays open to tax
  // even if the spill comes years later, and an owner who is not found counts as not open.
  const owner = atStart(ctx, ownerOf(ctx, account));
  return (
    account.inherited === undefined &&
    account.contributionBasis === undefined &&
    owner !== undefined &&
    owner.ageAttained < ROTH_QUALIFIED_AGE
  );
}

/**
 * Taken from the Roth IRA rows but also used for employer rows, so both must offer the same
 * `assumedBasisConsequential.withdrawal`.
 */
type RothActivity = YearResult['ownedRothIraPoolActivity'][number];

function firstSpill(
  { projection }: DetectorContext,
  activityIn: (year: YearResult) => RothActivity | undefined,
) {
  for (const year of projection.result.years) {
    // A year without a matching row counts as zero and the search goes on.
    const amount = activityIn(year)?.assumedBasisConsequential.withdrawal ?? 0;
    if (amount >= MIN_VISIBLE_CENT) return { year: year.year, amount };
  }
  return null;
}

/**
 * Pools the accounts by owner, because an owner's IRAs of one type are taxed as one, except
 * inherited ones.
 */
function ownersPools(
  ctx: DetectorContext,
  accounts: readonly (TraditionalAccount | RothAccount)[],
) {
  // `Map.groupBy` keeps the order in which owners first appear, so pools and the names in them
  // follow the plan. The balances are the plan's opening balances, not projected ones.
  return [...Map.groupBy(accounts, (account) => ownerOf(ctx, account))].map(([ownerId, pool]) => ({
    ownerId,
    names: pool.map(({ name }) => name).join(', '),
    balance: pool.reduce((sum, { balance }) => sum + balance, 0),
  }));
}

const PROPERTY_TAX_PATH_LABEL = 'no sale tax is modeled without a cost basis';
const PROPERTY_TIMING_PATH_LABEL = 'without a cost basis, proceeds arrive at year end';

function propertySaleGaps(ctx: DetectorContext, property: Property): EvidenceGap[] {
  const { startYear, result } = ctx.projection;
  const { name, value, costBasis, plannedSaleYear, expectedNetProceeds } = property;
  // Null means that there is no sale to report. The effective year can differ from the planned
  // one, which is why both are used below.
  const saleYear = effectivePropertySaleYear(property, startYear);
  // A cost basis of 0 counts as stated. A sale after the projection's last year changes nothing in
  // it, so it leaves no gap.
  if (value <= 0 || costBasis !== undefined || saleYear === null || saleYear > result.endYear) {
    return [];
  }
  // The same missing fact is reported in two ways: it affects the tax on the sale, or, if no gain
  // could be taxed anyway, only the time at which the proceeds arrive.
  const isUntaxed = isUntaxedHomeSale(ctx, property, saleYear);
  const kind = isUntaxed ? 'property-timing' : 'basis';
  const path = isUntaxed ? PROPERTY_TIMING_PATH_LABEL : PROPERTY_TAX_PATH_LABEL;
  const gap = (label: string, shown: string, year: number): EvidenceGap => ({
    kind,
    evidence: { label: `${name} ${label} (${path})`, value: shown, year },
  });
  const opening = gap('opening property value', formatEvidenceUsd(value), startYear);
  // The line that leads depends on what the plan states: the expected proceeds if there are any,
  // otherwise the opening value. The sale year line shows the planned year as its value but is
  // dated with the effective one.
  return expectedNetProceeds === null
    ? [opening, gap('planned sale year', String(plannedSaleYear), saleYear)]
    : [gap('expected net proceeds', formatEvidenceUsd(expectedNetProceeds), saleYear), opening];
}

/**
 * Whether a home sells for no more than the exclusion, so that nothing is left to tax, whatever it
 * cost. False if the sale has costs or recaptures depreciation.
 */
function isUntaxedHomeSale(
  { params, projection }: DetectorContext,
  { value, primaryResidence, sellingCostPct = 0, depreciationRecapture = 0 }: Property,
  saleYear: number,
): boolean {
  const { years } = projection.result;
  // The price is null if the sale falls in the last projected year. The sale then does not count
  // as untaxed, and its gap stays of kind `basis`.
  const price = projectedSaleYearPropertyValue(value, saleYear, years);
  const status = years.find(({ year }) => year === saleYear)?.filingStatus;
  // A price equal to the exclusion still passes. Since the whole price fits, even a cost basis of
  // zero would leave no taxable gain. Costs and depreciation that the plan leaves out count as
  // zero.
  return (
    primaryResidence === true &&
    sellingCostPct <= 0 &&
    depreciationRecapture <= 0 &&
    price !== null &&
    status !== undefined &&
    price <= params.federalTax.section121Exclusion[taxParameterFilingStatus(status)]
  );
}

/**
 * The value of a property at the end of the year of its sale. Until then, it grows with prices.
 * Null if the projection has no year after the sale.
 */
export function projectedSaleYearPropertyValue(
  openingValue: number,
  saleYear: number,
  years: readonly Pick<YearResult, 'year' | 'inflationScale'>[],
): number | null {
  // The scale of the following year contains the price growth of the sale year itself. An opening
  // value of 300,000 sold in 2030, with a scale of 1.1 in 2031, gives 330,000.
  const after = years.find(({ year }) => year === saleYear + 1);
  return after ? openingValue * after.inflationScale : null;
}

function openEndedWageGaps(ctx: DetectorContext): EvidenceGap[] {
  const { household, incomes } = ctx.plan;
  const [first] = ctx.projection.result.years;
  return household.people.flatMap(({ id, name, retirementAge }) => {
    // Wages count only if they have no end age and pay something, so a job with a stated end
    // leaves no gap.
    const wages = incomes
      .filter((income) => income.type === 'wages')
      .filter(({ personId, endAge, annualGross }) => {
        return personId === id && endAge === null && annualGross > 0;
      });
    // Taken from the projection's first year, so a person who is not alive or not listed there is
    // left out.
    const state = atStart(ctx, id);
    // A retirement age on the person closes the gap even if the wages themselves have no end.
    if (!first || retirementAge !== null || wages.length === 0 || !state?.alive) return [];
    const gap = (label: string, value: string): EvidenceGap => ({
      kind: 'dates',
      evidence: { label: `${name} ${label}`, value, year: first.year },
    });
    // Several jobs are added up: 50,000 and 20,000 appear as $70,000. These are the plan's gross
    // amounts, not projected wages.
    return [
      gap('age at projection start (wages assumed to continue for life)', `${state.ageAttained}`),
      gap(
        'continuing open-ended wages (no retirement age; assumed for life)',
        formatEvidenceUsd(wages.reduce((sum, { annualGross }) => sum + annualGross, 0)),
      ),
    ];
  });
}

function basis(label: string, amount: number, year: number): EvidenceGap {
  return { kind: 'basis', evidence: { label, value: formatEvidenceUsd(amount), year } };
}

function ownerOf({ plan }: DetectorContext, { ownerPersonId }: Account): string | undefined {
  // The result is undefined only if the household has no people.
  return ownerPersonId ?? plan.household.people[0]?.id;
}

function atStart({ projection }: DetectorContext, personId: string | undefined) {
  // An undefined id matches nobody, so callers can pass on the result of `ownerOf` unchecked.
  return projection.result.years[0]?.people.find((person) => person.personId === personId);
}
