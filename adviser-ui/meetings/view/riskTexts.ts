/*
 * Settles the settings of the Monte Carlo run for each side of a meeting, and words how the two
 * success rates may be read. The settings come from the planner's headline options. `riskRunView`
 * derives them again from the plans and compares them with the given runs; the label, the path
 * cell and the note all start from that view, so they agree on which side has the headline rate.
 * `marketModelLabel` stands apart and needs only the model of one run.
 */
import { isSameJson } from '#engine/foundation/canonicalJson.ts';
import { DEFAULT_ASSET_CLASS_PARAMS } from '#engine/markets/assetClassDefaults.ts';
import type { Plan } from '#engine/model/plan.ts';
import { DEFAULT_PATH_COUNT, headlineMcRunOptions } from '#planner-ui/headline/headlineSettings.ts';
import type { MeetingMonteCarloRun, MeetingMonteCarloRuns, MeetingSide } from './meetingPaths.ts';

/** A plan, and the year in which its projection starts. */
interface RunPlan {
  readonly plan: Plan;
  readonly startYear: number;
}

export type RunPlans = Readonly<Record<MeetingSide, RunPlan>>;

/** The Monte Carlo runs of both plans, with the settings of the planner's headline success rate. */
export const meetingMonteCarloRuns = ({ baseline, proposal }: RunPlans): MeetingMonteCarloRuns => ({
  baseline: headlineRun(baseline),
  proposal: headlineRun(proposal),
});

function headlineRun({ plan, startYear }: RunPlan): MeetingMonteCarloRun {
  // These four fields are compared as a whole in `riskRunView` and also become part of the key in
  // `meetingRiskCacheKey`, so a field added here affects both.
  const { model, seed, pathCount } = headlineMcRunOptions(plan, DEFAULT_PATH_COUNT, startYear);
  return { startYear, model, seed, pathCount };
}

/**
 * Two Monte Carlo runs, and how their success rates relate to those that the planner shows
 * elsewhere.
 */
export interface RiskRunView {
  readonly runs: MeetingMonteCarloRuns;
  /**
   * Whether the run has the settings with which the planner calculates its headline success rate
   * for the plan.
   */
  readonly isHeadline: Readonly<Record<MeetingSide, boolean>>;
}

export function riskRunView(runs: MeetingMonteCarloRuns, plans: RunPlans): RiskRunView {
  // A difference in path count, seed, model or start year is enough to make this false. `plans`
  // must therefore hold the plans and start years that belong to these runs.
  const isHeadline = (side: MeetingSide) => isSameJson(runs[side], headlineRun(plans[side]));
  return {
    runs,
    isHeadline: { baseline: isHeadline('baseline'), proposal: isHeadline('proposal') },
  };
}

/** "Success rate", followed in parentheses by what is unusual about the two runs. */
export function successRateLabel({ runs, isHeadline }: RiskRunView): string {
  const { baseline, proposal } = runs;
  const isNeither = !isHeadline.baseline && !isHeadline.proposal;
  // Two runs of 200 paths that are both not headline runs share one qualifier. Otherwise each such
  // side gets its own, and a headline side gets none. Equal counts alone do not suffice, because
  // one of the runs may still be the headline run.
  const qualifiers =
    isNeither && baseline.pathCount === proposal.pathCount
      ? [`not the app’s rate: ${countText(baseline)} paths a plan`]
      : SIDES.filter((side) => !isHeadline[side]).map(
          (side) => `${side}: ${countText(runs[side])} paths, not the app’s rate`,
        );
  if (!shareMarkets(runs)) qualifiers.push('each plan on its own market assumptions');
  if (baseline.startYear !== proposal.startYear) {
    qualifiers.push('each plan from its own start year');
  }
  // Without qualifiers the second entry is `false` and is filtered out, so no empty parentheses
  // remain.
  return ['Success rate', qualifiers.length > 0 && `(${qualifiers.join('; ')})`]
    .filter(Boolean)
    .join(' ');
}

export function riskPathCell({ runs, isHeadline }: RiskRunView): string {
  // The texts contain both the count and the headline status. Two runs of 1,000 paths, only one of
  // them a headline run, thus give different texts and are listed by side.
  const [baseline, proposal] = SIDES.map(
    (side) =>
      `${countText(runs[side])} (${isHeadline[side] ? 'the' : 'not the'} app’s headline run)`,
  );
  return baseline === proposal ? `${baseline}` : `Baseline ${baseline} · proposal ${proposal}`;
}

/** Explains in sentences how the two success rates were found. */
export function riskBasisNote({ runs, isHeadline }: RiskRunView): string {
  const { baseline, proposal } = runs;
  const ofSide = (side: MeetingSide) =>
    isHeadline[side]
      ? `The ${side}’s rate is the app’s headline rate for that plan.`
      : `The ${side}’s run (${countText(runs[side])} market paths) is not the app’s headline run for that plan, so its rate can differ from the one the app shows.`;
  // One sentence speaks for both plans only if both runs are headline runs. It can quote the
  // baseline's count for both, as both are requested with `DEFAULT_PATH_COUNT`. In other cases
  // each side gets its own sentence.
  return [
    ...(isHeadline.baseline && isHeadline.proposal
      ? [
          `Each plan runs the app’s headline Monte Carlo for that plan (${countText(baseline)} market paths on the app’s seed, under the plan’s own market model, from the year the app starts that plan), so each success rate is the one the app shows for it.`,
        ]
      : SIDES.map(ofSide)),
    shareMarkets(runs)
      ? 'The two plans’ market models match, so both run on the same market paths.'
      : 'The two plans’ market models differ (inflation or asset-class volatilities), so they do not run on the same market paths: each rate is on its own plan’s markets.',
    ...(baseline.startYear === proposal.startYear
      ? []
      : [
          `The two plans start in different years: the baseline’s run in ${baseline.startYear}, the proposal’s in ${proposal.startYear}.`,
        ]),
    'This is planning analysis, not a forecast.',
  ].join(' ');
}

export function marketModelLabel({ model }: Pick<MeetingMonteCarloRun, 'model'>): string {
  const { inflationMeanPct, returnVolPct, classShocks } = model;
  // A class without a known label is named by its id. Without class shocks the list is empty, and
  // the label speaks of a single market factor instead.
  const classes = Object.entries(classShocks?.volatilityPctByClass ?? {}).map(
    ([id, volatility]) => `${CLASS_LABELS.get(id) ?? id} ${percent(volatility)}`,
  );
  // The return volatility is tested against undefined, so a volatility of 0 is still named.
  const facts = [
    `inflation mean ${percent(inflationMeanPct)}`,
    returnVolPct !== undefined && `return volatility ${percent(returnVolPct)}`,
    classes.length > 0 ? `asset-class volatilities ${classes.join(', ')}` : 'single market factor',
  ];
  return `Lognormal: ${facts.filter(Boolean).join(', ')}`;
}

/**
 * The order matters: `riskPathCell` takes the first mapped text as the baseline's and the second
 * as the proposal's.
 */
const SIDES = ['baseline', 'proposal'] as const;

/** Whether both plans run on the same market paths, which depend only on the seed and the model. */
const shareMarkets = ({ baseline, proposal }: MeetingMonteCarloRuns): boolean =>
  baseline.seed === proposal.seed && isSameJson(baseline.model, proposal.model);

/**
 * Groups digits as the user's locale does: 1000 becomes "1,000" in US English.
 */
const countText = ({ pathCount }: Pick<MeetingMonteCarloRun, 'pathCount'>): string =>
  pathCount.toLocaleString();

const CLASS_LABELS: ReadonlyMap<string, string> = new Map(
  Object.entries(DEFAULT_ASSET_CLASS_PARAMS).map(([id, { label }]) => [id, label]),
);

/**
 * By default `toLocaleString` keeps at most three decimals, so 2.5 stays "2.5%" but 2.12345
 * becomes "2.123%" in US English.
 */
const percent = (value: number): string => `${value.toLocaleString()}%`;
