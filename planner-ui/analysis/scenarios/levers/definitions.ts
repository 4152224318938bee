import type { RothConversionStrategy } from '#engine/model/strategies.ts';

type FillTarget = Extract<RothConversionStrategy, { mode: 'fillToTarget' }>;

interface GuaranteedIncomeChange {
  readonly monthlyChangePct: number;
  readonly startAgeDelta: number;
}

/** The parameters of each lever. */
export interface LeverRequests {
  readonly retirementAge: { readonly yearsDelta: number };
  readonly spending: { readonly percentChange: number };
  readonly socialSecurityClaim: { readonly claimAge: number };
  readonly socialSecurityCut: { readonly cutPct: number; readonly fromYear: number };
  readonly rothTarget: Readonly<Omit<FillTarget, 'mode'>>;
  readonly rothSchedule: {
    readonly annualAmount: number;
    readonly startYear: number;
    readonly endYear: number;
  };
  readonly rothNone: object;
  readonly allocation: { readonly stockPct: number };
  readonly defaultReturn: { readonly returnPct: number };
  readonly pension: GuaranteedIncomeChange;
  readonly annuity: GuaranteedIncomeChange;
  readonly relocation: {
    readonly state: string;
    readonly moveYear: number;
    /** By default, July. */
    readonly moveMonth?: number;
  };
  readonly survivorSpending: { readonly percent: number };
  readonly care: {
    /** Needed if the household has two people. */
    readonly personId?: string;
    readonly startAge: number;
    readonly durationYears: number;
    readonly annualCost: number;
  };
  readonly homeSale: {
    readonly saleYear: number;
    /** Needed if the plan has several properties. */
    readonly propertyId?: string;
  };
  readonly stopContributions: object;
}

export type ScenarioLeverId = keyof LeverRequests;

export type ScenarioLeverRequest = {
  readonly [Id in ScenarioLeverId]: { readonly id: Id } & LeverRequests[Id];
}[ScenarioLeverId];

export interface ScenarioLeverDefinition {
  readonly id: ScenarioLeverId;
  readonly label: string;
  /** JSON pointers to all fields that the lever may change. */
  readonly declaredPaths: readonly string[];
}

const ROTH_STRATEGY_PATHS = [
  'conversions',
  'endYear',
  'mode',
  'optimizedAtIso',
  'startYear',
  'target',
  'targetValue',
].map((member) => `/strategies/rothConversion/${member}`);

/** All levers, in the order in which they are offered. */
export const SCENARIO_LEVER_DEFINITIONS: readonly ScenarioLeverDefinition[] = [
  {
    id: 'retirementAge',
    label: 'All household retirement ages',
    declaredPaths: ['/household/people'],
  },
  {
    id: 'spending',
    label: 'Household base spending',
    declaredPaths: ['/expenses/baseAnnual'],
  },
  {
    id: 'socialSecurityClaim',
    label: 'All eligible Social Security claim ages',
    declaredPaths: ['/incomes'],
  },
  {
    id: 'socialSecurityCut',
    label: 'Social Security benefit cut',
    declaredPaths: [
      '/assumptions/ssHaircut',
      '/assumptions/ssHaircut/cutPct',
      '/assumptions/ssHaircut/fromYear',
    ],
  },
  {
    id: 'rothTarget',
    label: 'Roth conversion target',
    declaredPaths: ROTH_STRATEGY_PATHS,
  },
  {
    id: 'rothSchedule',
    label: 'Roth conversion schedule',
    declaredPaths: ROTH_STRATEGY_PATHS,
  },
  {
    id: 'rothNone',
    label: 'Skip Roth conversions',
    declaredPaths: ROTH_STRATEGY_PATHS,
  },
  {
    id: 'allocation',
    label: 'All eligible account allocations',
    declaredPaths: ['/accounts'],
  },
  {
    id: 'defaultReturn',
    label: 'Default return assumption',
    declaredPaths: ['/assumptions/defaultReturnPct'],
  },
  {
    id: 'pension',
    label: 'All existing pensions',
    declaredPaths: ['/accounts'],
  },
  {
    id: 'annuity',
    label: 'All annuities owned at projection start',
    declaredPaths: ['/accounts'],
  },
  {
    id: 'relocation',
    label: 'Relocation',
    declaredPaths: [
      '/assumptions/localIncomeTaxPct',
      '/assumptions/stateEffectiveTaxPct',
      '/household/state',
      '/household/stateMoves',
    ],
  },
  {
    id: 'survivorSpending',
    label: 'Survivor spending',
    declaredPaths: ['/expenses/survivorSpendingPct'],
  },
  {
    id: 'care',
    label: 'Care event',
    declaredPaths: ['/careEvents'],
  },
  {
    id: 'homeSale',
    label: 'One existing property sale',
    declaredPaths: ['/accounts'],
  },
  {
    id: 'stopContributions',
    label: 'Coast check: stop all contributions',
    declaredPaths: ['/accounts'],
  },
];
