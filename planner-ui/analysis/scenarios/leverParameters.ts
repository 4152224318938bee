import { TRUSTEES_DEFAULT_SS_HAIRCUT } from '#engine/params/planningFigures.ts';

/** The parameters of all levers. They stay as entered when the user changes to another lever. */
export interface LeverParameters {
  readonly retireAgeDelta: number;
  readonly spendPct: number;
  readonly ssClaimAge: number;
  readonly ssCutPct: number;
  /** A tax rate in percent, as the text value of its select field. */
  readonly rothTargetValue: string;
  readonly rothAnnual: number;
  readonly startYear: number;
  readonly endYear: number;
  readonly stockPct: number;
  readonly returnPct: number;
  readonly incomeChangePct: number;
  readonly incomeStartAgeDelta: number;
  readonly destinationState: string;
  readonly moveYear: number;
  readonly moveMonth: number;
  readonly survivorSpendingPct: number;
  /** Empty until somebody is chosen, like `homePropertyId`. */
  readonly carePersonId: string;
  readonly careYears: number;
  readonly careAnnual: number;
  readonly careStartAge: number;
  readonly homePropertyId: string;
  readonly homeSaleYear: number;
}

export function defaultLeverParams(firstYear: number): LeverParameters {
  return {
    retireAgeDelta: -2,
    spendPct: 15,
    ssClaimAge: 70,
    ssCutPct: TRUSTEES_DEFAULT_SS_HAIRCUT.cutPct,
    rothTargetValue: '24',
    rothAnnual: 40_000,
    startYear: firstYear,
    endYear: firstYear + 4,
    stockPct: 60,
    returnPct: 4,
    incomeChangePct: 0,
    incomeStartAgeDelta: 2,
    destinationState: 'FL',
    moveYear: firstYear + 1,
    moveMonth: 7,
    survivorSpendingPct: 70,
    carePersonId: '',
    careYears: 3,
    careAnnual: 110_000,
    careStartAge: 84,
    homePropertyId: '',
    homeSaleYear: firstYear + 5,
  };
}

/**
 * Adapts the parameters if the plan's first year changes. Default years get their new defaults.
 * Years that the user chose stay, or move up if they would be in the past. If `startYear` moves up,
 * a chosen `endYear` keeps its distance.
 */
export function rebaseYearRelativeParams(
  params: LeverParameters,
  from: number,
  to: number,
): LeverParameters {
  const [before, after] = [defaultLeverParams(from), defaultLeverParams(to)];
  const moved = (year: 'startYear' | 'moveYear' | 'homeSaleYear') =>
    params[year] === before[year] ? after[year] : Math.max(to, params[year]);
  const startYear = moved('startYear');
  return {
    ...params,
    startYear,
    endYear: movedEnd(),
    moveYear: moved('moveYear'),
    homeSaleYear: moved('homeSaleYear'),
  };

  function movedEnd(): number {
    if (params.endYear === before.endYear) return after.endYear;
    return params.startYear < to
      ? startYear + Math.max(0, params.endYear - params.startYear)
      : Math.max(startYear, params.endYear);
  }
}
