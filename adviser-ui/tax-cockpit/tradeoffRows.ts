/*
 * Turns the computed tradeoffs between two plans into labelled rows. The constant tables decide
 * which figures appear, with what label and unit, and in what order. `tradeoffBlocks` and
 * `leadingRows` both get their rows from `rowsOf`, so a figure has the same label in either place.
 * `metricsOf` gives null for a group that was not calculated: such a group yields no rows, and
 * `leftOutText` names it instead if it is listed in `LEFT_OUT`.
 */
import type {
  METRIC_GROUPS,
  MetricGroupName,
  SURVIVOR_METRICS,
} from '#engine/compare/taxStrategy/tradeoffMetrics.ts';
import type {
  TaxStrategyTradeoffs,
  TradeoffMetric,
} from '#engine/compare/taxStrategy/tradeoffsSchema.ts';
import { joinNatural } from '#engine/foundation/yearLists.ts';
import type { TaxObjectivePolicyId } from './checklistInput.ts';
import type { MetricUnit } from './tradeoffFormats.ts';

/** A figure of both plans, as cockpit and memo show it. */
export interface MetricRow {
  /** The name of the figure in `TaxStrategyTradeoffs`. */
  readonly name: string;
  /** Unique in its block. */
  readonly label: string;
  readonly metric: TradeoffMetric;
  /**
   * Tells the formatter how to write the values. A percent is held as a fraction, so 0.853 is
   * shown as 85.3%.
   */
  readonly unit: MetricUnit;
}

/**
 * As `tradeoffBlocks` returns it, a block has at least one row.
 */
export interface MetricBlock {
  readonly title: string;
  readonly rows: readonly MetricRow[];
}

type Dimensions = TaxStrategyTradeoffs['dimensions'];
/**
 * The survivor's figures are added by hand because their names come from a constant of their own,
 * `SURVIVOR_METRICS`, and not from `METRIC_GROUPS`.
 */
type Group = MetricGroupName | 'survivor';

/**
 * All figures that were calculated to compare the two plans, grouped by topic. The order is not a
 * ranking.
 */
export function tradeoffBlocks({ dimensions }: TaxStrategyTradeoffs): readonly MetricBlock[] {
  // A block disappears with its title only if none of its groups gives a row. Without
  // `afterTaxSpending.capacity`, the spending block still shows the rows of `afterTaxSpending`.
  return BLOCKS.map(({ title, groups }) => ({
    title,
    rows: groups.flatMap((group) => rowsOf(dimensions, group)),
  })).filter(({ rows }) => rows.length > 0);
}

/**
 * A group is shown only if it is listed here, and the type does not enforce that. Where a block
 * has two groups, their rows follow one another in this order.
 */
const BLOCKS: readonly { readonly title: string; readonly groups: readonly Group[] }[] = [
  { title: 'Lifetime taxes', groups: ['lifetimeTax'] },
  { title: 'Spending', groups: ['afterTaxSpending', 'afterTaxSpending.capacity'] },
  { title: 'Medicare', groups: ['medicareIrmaa'] },
  { title: 'Marketplace health insurance', groups: ['acaPremiumTaxCredit'] },
  { title: 'Success and spending cuts', groups: ['successAdjustments'] },
  { title: 'Estate', groups: ['estate', 'estate.percentiles'] },
  { title: 'The survivor’s years', groups: ['survivor'] },
];

function rowsOf(dimensions: Dimensions, group: Group): readonly MetricRow[] {
  // The cast drops the exact keys so that a name from the texts can serve as an index. A group can
  // also hold things that are no figures, such as `capacity` in `afterTaxSpending`, but those have
  // no text and are not looked up.
  const metrics = metricsOf(dimensions)[group] as Readonly<Record<string, TradeoffMetric>> | null;
  if (metrics === null) return [];
  // The texts set the choice and order of the rows, not the data. A figure without a value is
  // skipped: if only `depletionYear` is null, `lifetimeTax` gives four rows and not five.
  return Object.entries<MetricText>(METRIC_TEXTS[group]).flatMap(([name, [label, unit]]) => {
    const metric = metrics[name];
    return metric ? [{ name, label, metric, unit }] : [];
  });
}

/** The figures of each group. Null for groups that were not calculated. */
const metricsOf = ({ afterTaxSpending, estate, survivor, ...others }: Dimensions) =>
  ({
    ...others,
    afterTaxSpending,
    'afterTaxSpending.capacity': afterTaxSpending.capacity,
    estate,
    'estate.percentiles': estate.percentiles,
    survivor: survivor.status === 'evidence' ? survivor : null,
  }) satisfies Readonly<Record<Group, object | null>>;

/**
 * The leading figures for an aim: the estate or the year in which the money runs out, then taxes
 * and Medicare surcharges.
 */
export function leadingRows(
  { dimensions }: TaxStrategyTradeoffs,
  aim: TaxObjectivePolicyId,
): readonly MetricRow[] {
  // The cockpit does not calculate the figures by which most other aims are ranked, so the estate
  // stands in for them.
  const ofAim =
    aim === 'max-spending-durability'
      ? (['lifetimeTax', 'depletionYear'] as const)
      : (['estate', 'afterTaxEstate'] as const);
  // Pairs of a group and a figure in it. `lifetimeTax` is the name of both a group and one of its
  // figures. For `max-spending-durability` the first two pairs read the same group, yet stay
  // separate so that the depletion year comes before the taxes.
  const leading = [
    ofAim,
    ['lifetimeTax', 'lifetimeTaxesAndPenalties'],
    ['medicareIrmaa', 'surcharge'],
  ] as const;
  // Rows come in the order of `leading`. A figure that has no value gives no row, so there can be
  // fewer than three.
  return leading.flatMap(([group, wanted]) =>
    rowsOf(dimensions, group).filter(({ name }) => name === wanted),
  );
}

/** Says which figures were not calculated. Null if none is missing. */
export function leftOutText({ dimensions }: TaxStrategyTradeoffs): string | null {
  const metrics = metricsOf(dimensions);
  // Only whole groups count, so a single missing figure in a calculated group is not mentioned. If
  // capacity, success and percentiles are null, the text lists "the highest spending that lasts,
  // success rates, and the range of the estate".
  const leftOut = LEFT_OUT.filter(([group]) => metrics[group] === null).map(([, what]) => what);
  return leftOut.length === 0 ? null : `Not worked out here: ${joinNatural(leftOut)}.`;
}

/**
 * The order here is the order in the sentence, and the phrases are worded to stand in the middle
 * of it. A group that is null but not listed would vanish from the blocks without a word.
 */
const LEFT_OUT: readonly (readonly [group: Group, what: string])[] = [
  ['afterTaxSpending.capacity', 'the highest spending that lasts'],
  ['successAdjustments', 'success rates'],
  ['estate.percentiles', 'the range of the estate'],
  ['survivor', 'the years of a survivor'],
];

type MetricText = readonly [label: string, unit: MetricUnit];

/**
 * The type requires a text for each metric that the engine defines, so a metric added there does
 * not compile until it is named here. The order of the entries is the order of the rows. Groups
 * that share a block, such as `estate` and `estate.percentiles`, must not repeat a label, while
 * groups in different blocks may.
 */
const METRIC_TEXTS: {
  readonly [Name in MetricGroupName]: Readonly<
    Record<keyof (typeof METRIC_GROUPS)[Name]['metrics'], MetricText>
  >;
} & { readonly survivor: Readonly<Record<keyof typeof SURVIVOR_METRICS, MetricText>> } = {
  lifetimeTax: {
    lifetimeTaxesAndPenalties: ['Lifetime taxes and penalties', 'currency'],
    lifetimeTax: ['Taxes', 'currency'],
    lifetimePenalties: ['Penalties', 'currency'],
    depletionYear: ['Money runs out in', 'year'],
    projectionEndYear: ['Last year of the plan', 'year'],
  },
  afterTaxSpending: {
    // Cheaper health premiums lower `funded`, too. The label names health costs, so that this does
    // not look like less spending.
    funded: ['Spending and health costs paid', 'currency'],
    intended: ['Spending and health costs planned', 'currency'],
    totalShortfall: ['Shortfall', 'currency'],
    requiredShortfall: ['Shortfall of required spending', 'currency'],
    targetShortfall: ['Shortfall of the target lifestyle', 'currency'],
  },
  'afterTaxSpending.capacity': {
    maxBaseAnnual: ['Highest yearly spending that lasts', 'currency'],
    spendingSlack: ['Above present spending', 'currency'],
  },
  medicareIrmaa: {
    surcharge: ['Medicare surcharges', 'currency'],
    totalMedicarePremiums: ['Premiums with surcharges', 'currency'],
    surchargeTierYears: ['Years with a surcharge', 'count'],
    maxTier: ['Highest surcharge tier', 'count'],
  },
  acaPremiumTaxCredit: {
    grossEnrollmentPremium: ['Premiums before the tax credit', 'currency'],
    modeledAllowablePtc: ['Premium tax credit', 'currency'],
    economicNetPremium: ['Premiums after the tax credit', 'currency'],
    actionableYears: ['Years with a priced credit', 'count'],
    nonActionableYears: ['Years whose credit could not be priced', 'count'],
  },
  successAdjustments: {
    successRate: ['Success rate', 'percent'],
    requiredFloorSuccessRate: ['Success rate of required spending', 'percent'],
    targetLifestyleSuccessRate: ['Success rate of the target lifestyle', 'percent'],
    probabilityOfAdjustment: ['Probability of a spending cut', 'percent'],
    medianMaxCutDepth: ['Deepest cut, median', 'percent'],
    p90MaxCutDepth: ['Deepest cut, 90th percentile', 'percent'],
    expectedShortfallDollars: ['Expected shortfall', 'currency'],
  },
  estate: {
    afterTaxEstate: ['After-tax estate', 'currency'],
    grossNetWorth: ['Net worth before taxes', 'currency'],
    heirTax: ['Income tax of the heirs', 'currency'],
    charity: ['To charity', 'currency'],
  },
  'estate.percentiles': {
    estateP10: ['After-tax estate, 10th percentile', 'currency'],
    estateP50: ['After-tax estate, median', 'currency'],
    estateP90: ['After-tax estate, 90th percentile', 'currency'],
  },
  survivor: {
    tax: ['Taxes', 'currency'],
    spendingFunded: ['Spending and health costs paid', 'currency'],
    spendingShortfall: ['Shortfall', 'currency'],
    requiredShortfall: ['Shortfall of required spending', 'currency'],
    irmaaSurcharge: ['Medicare surcharges', 'currency'],
    magi: ['Income that counts for Medicare', 'currency'],
  },
};
