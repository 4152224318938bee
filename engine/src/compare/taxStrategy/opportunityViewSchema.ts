/*
 * Defines the stored form of the tax opportunity view and the rules a valid one obeys. Two lists
 * of names determine both the ledger shapes and the code that fills them, so the two cannot drift
 * apart. Parsing checks the shape and the order of years and actions. The canonical text and its
 * hash are derived from a parsed view, so a change to member names or values here also affects
 * documents already stored.
 */
import * as z from 'zod';
import { canonicalScenarioJson } from '../../foundation/canonicalJson.ts';
import { compareCodeUnits } from '../../foundation/codeUnitOrder.ts';
import { laterRepeats } from '../../model/checks/repeats.ts';
import { wholeNumber, withRules } from '../../model/fieldKinds.ts';
import type { AddIssue } from '../../model/planIssue.ts';
import { fingerprintSchema } from '../../scenarios/contract.ts';
import { textFingerprint } from '../../scenarios/planSnapshotHash.ts';
import type { AnnualValueKey } from '../annualRows.ts';
import { limitationSchema, viewActionSchema } from './actionShape.ts';
import { anyWhole } from './comparisonShape.ts';
import { parseTaxDocument } from './documentErrors.ts';
import { provenanceShape } from './evaluationSchema.ts';
import { CURRENT_TAX_OPPORTUNITY_VIEW_VERSION, TAX_OPPORTUNITY_VIEW_KIND } from './storedFormat.ts';

/** The members of a year's ledger that are copied from the compared figures of the proposal. */
export const LEDGER_FIELDS = [
  'tax',
  'magi',
  'irmaaTier',
  'irmaaSurcharge',
  'rmd',
  'qcd',
  'rothConversion',
  'traditionalWithdrawals',
  'withdrawals',
  'inheritedRequired',
  'taxExemptInterest',
  'acaGrossEnrollmentPremium',
  'acaModeledAllowablePtc',
  'acaEconomicNetPremium',
] as const satisfies readonly AnnualValueKey[];

export type LedgerField = (typeof LEDGER_FIELDS)[number];

/** The figures of `rmdPressure`, each with its name in the ledger. */
export const RMD_PRESSURE_LEDGER_FIELDS = {
  required: 'rmd',
  inheritedRequired: 'inheritedRequired',
  traditionalWithdrawals: 'traditionalWithdrawals',
  qcd: 'qcd',
} as const satisfies Readonly<Record<string, LedgerField>>;

const figure = z.number();
/**
 * Null stands for an unknown figure, but the member itself must be present; leaving it out is an
 * error.
 */
const figureOrNull = figure.nullable();

/**
 * Makes one nullable figure per name. `Object.fromEntries` loses the literal names, and the cast
 * restores them so that the inferred type of the view has exact members.
 */
const figuresNamed = <Name extends string>(names: readonly Name[]) =>
  Object.fromEntries(names.map((name) => [name, figureOrNull])) as Record<
    Name,
    typeof figureOrNull
  >;

const rmdPressureFields = Object.keys(
  RMD_PRESSURE_LEDGER_FIELDS,
) as (keyof typeof RMD_PRESSURE_LEDGER_FIELDS)[];

/**
 * Strict at every level: a member that is not listed is refused rather than dropped. Adding one
 * here would therefore make the stored years that lack it unreadable, unless it is optional.
 */
const yearRowSchema = z.strictObject({
  year: anyWhole,
  ledger: z.strictObject(figuresNamed(LEDGER_FIELDS)),
  /** Null if the year has no such figures. The same applies to `irmaa` and `aca`. */
  bracket: z
    .strictObject({
      taxableIncome: figure,
      ordinaryTaxable: figure,
      statutoryRatePct: figure,
      bracketCeiling: figureOrNull,
      ordinarySpaceRemaining: figureOrNull,
      federalIncomeTaxMarginalRatePct: figure,
      excludes: z.tuple([
        z.literal('irmaaSurcharge'),
        z.literal('acaPremiumTaxCredit'),
        z.literal('stateAndLocalTax'),
      ]),
      zeroRateLtcgHeadroom: figure,
    })
    .nullable(),
  irmaa: z
    .strictObject({
      lookbackMagi: figure,
      source: z.enum(['projected', 'historicalInput', 'planFallback']),
      lookbackYear: anyWhole,
      tier: wholeNumber(0),
      nextTierThreshold: figureOrNull,
      distanceToNextTier: figureOrNull,
    })
    .nullable(),
  aca: z
    .strictObject({
      readiness: z.enum(['actionable', 'nonActionable']),
      cliffState: z.enum([
        'below-eligibility-floor',
        'unsupported',
        'above-cliff',
        'at-cliff',
        'below-cliff',
      ]),
      householdMagi: figureOrNull,
      fplPct: figureOrNull,
      modeledAllowablePtc: figureOrNull,
      economicNetPremium: figure,
    })
    .nullable(),
  rmdPressure: z.strictObject(figuresNamed(rmdPressureFields)),
});

/**
 * The literals admit one kind and one version only. Rules that span several entries, such as
 * unique years, cannot be expressed in the shape and are left to `checkOrder`.
 */
const viewSchema = withRules(
  z.strictObject({
    kind: z.literal(TAX_OPPORTUNITY_VIEW_KIND),
    version: z.literal(CURRENT_TAX_OPPORTUNITY_VIEW_VERSION),
    provenance: z.strictObject({ ...provenanceShape, evaluationHash: fingerprintSchema }),
    years: z.array(yearRowSchema),
    actions: z.array(viewActionSchema),
    limitations: z.array(limitationSchema),
  }),
  checkOrder,
);

/** How far each year of a proposal is from thresholds such as the next tax bracket. */
export type TaxOpportunityView = z.output<typeof viewSchema>;
export type ViewYear = TaxOpportunityView['years'][number];

/** Reads a new or a stored view. Throws `MalformedTaxDocumentError` if it is invalid. */
export function parseTaxOpportunityView(value: unknown): TaxOpportunityView {
  // Builders and readers of stored text share this entry, so a new view has to meet the same rules
  // as an old one.
  return parseTaxDocument('The tax opportunity view', viewSchema, value);
}

export const canonicalTaxOpportunityViewJson = (view: TaxOpportunityView): string =>
  canonicalScenarioJson(view);

/**
 * The hash is taken of the canonical text, so anything that alters this text also alters the hash
 * of views that are already stored.
 */
export const taxOpportunityViewHash = (view: TaxOpportunityView): string =>
  textFingerprint(canonicalTaxOpportunityViewJson(view));

interface Dated {
  readonly year: number;
}

interface DatedAction extends Dated {
  readonly actionId: string;
}

/** Sorts actions by year, then by id. */
export function viewActionOrder(a: DatedAction, b: DatedAction): number {
  // Ids are compared only within the same year, when the difference is 0. Code units do not depend
  // on a locale, so the order is the same on every machine: "Too much" comes before "a", because
  // "T" is 84 and "a" is 97.
  return a.year - b.year || compareCodeUnits(a.actionId, b.actionId);
}

/**
 * Reports problems as issues with a path instead of throwing, so one pass can name several of
 * them.
 */
function checkOrder(
  {
    years,
    actions,
  }: { readonly years: readonly Dated[]; readonly actions: readonly DatedAction[] },
  addIssue: AddIssue,
): void {
  const calendarYears = new Set(years.map(({ year }) => year));
  if (calendarYears.size < years.length) {
    addIssue(['years'], 'years must contain unique calendar years');
  }
  // Finds the first year that is smaller than its predecessor: 2026, 2028, 2027 gives index 2. The
  // first entry is compared with itself and passes. Equal neighbours are no descent; the check for
  // unique years covers them.
  const descent = years.findIndex(({ year }, index) => year < (years[index - 1]?.year ?? year));
  if (descent !== -1) {
    addIssue(['years', descent, 'year'], 'years must be in ascending calendar order');
  }
  // Ids must be unique in the whole list, even between different years, where the check of
  // neighbours below would not notice a repeat.
  const repeats = laterRepeats(actions, ({ actionId }) => [actionId]);
  for (const [index, action] of actions.entries()) {
    const { year, actionId } = action;
    const before = actions[index - 1];
    if (!calendarYears.has(year)) {
      addIssue(['actions', index, 'year'], `action year ${year} is not present in years`);
    }
    if (repeats.has(index)) {
      addIssue(['actions', index, 'actionId'], `duplicate actionId "${actionId}"`);
    }
    // Equality is refused too, so the order is strict. Two neighbours with the same year and id
    // are therefore reported both as a duplicate and as out of order.
    if (before !== undefined && viewActionOrder(before, action) >= 0) {
      addIssue(
        ['actions', index],
        'actions must be in ascending (year, actionId) order by UTF-16 code-unit compare',
      );
    }
  }
}
