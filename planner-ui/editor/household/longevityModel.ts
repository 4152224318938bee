import { CURRENT_LIFE_TABLE_EDITION } from '#engine/longevity/lifeTableEdition.ts';
import {
  baselineRemainingYears,
  hazardForExpectancyMultiplier,
} from '#engine/longevity/remainingYears.ts';
import { survivalPercentileAge } from '#engine/longevity/survival.ts';
import type { LifeTableEdition, Person } from '#engine/model/plan.ts';

// Factors by which each answer changes the remaining years. The values are a coarse choice.

const BMI = { underweight: 0.94, normal: 1, overweight: 1, obese_i: 0.96, obese_ii_plus: 0.9 };
const SMOKING = {
  never: 1,
  former_15y: 0.98,
  former_lt15y: 0.93,
  current_light: 0.87,
  current_moderate: 0.79,
  current_heavy: 0.72,
};
const ALCOHOL = { never: 1, light: 1, moderate: 0.99, heavy: 0.9 };
const ACTIVITY = { high: 1.04, moderate: 1, low: 0.97, sedentary: 0.93 };
const DIABETES = { no: 1, yes_controlled: 0.93, yes_uncontrolled: 0.84 };
const HEALTH = { excellent: 1.05, good: 1, fair: 0.93, poor: 0.82, very_poor: 0.7 };
const PARENTS = { both_80: 1.04, one_80: 1.02, neither_80: 0.98, unknown: 1 };

/** The limits for the product of all factors. */
const MULT_MIN = 0.5;
const MULT_MAX = 1.2;
/**
 * The range that a result contains, as multiples of `centralRemainingYears`. These values are a
 * choice.
 */
const BAND_LOW = 0.7;
const BAND_HIGH = 1.3;

export interface LevelAnswers {
  readonly bmiCategory: keyof typeof BMI;
  readonly smoking: keyof typeof SMOKING;
  readonly alcohol: keyof typeof ALCOHOL;
  readonly activity: keyof typeof ACTIVITY;
  readonly diabetes: keyof typeof DIABETES;
  readonly selfRatedHealth: keyof typeof HEALTH;
  readonly parentalLongevity: keyof typeof PARENTS;
}

export interface LongevityAnswers extends LevelAnswers {
  readonly age: number;
  readonly sex: Person['sex'];
}

/** The factor of each answer, by question. */
export const ANSWER_EFFECTS: {
  readonly [Question in keyof LevelAnswers]: Readonly<Record<LevelAnswers[Question], number>>;
} = {
  bmiCategory: BMI,
  smoking: SMOKING,
  alcohol: ALCOHOL,
  activity: ACTIVITY,
  diabetes: DIABETES,
  selfRatedHealth: HEALTH,
  parentalLongevity: PARENTS,
};

/** The answers that the questionnaire starts with. They leave the life table's value as it is. */
export const DEFAULT_ANSWERS: LevelAnswers = {
  bmiCategory: 'normal',
  smoking: 'never',
  alcohol: 'light',
  activity: 'moderate',
  diabetes: 'no',
  selfRatedHealth: 'good',
  parentalLongevity: 'unknown',
};

export interface LongevityResult {
  /** Absent in results from before editions were recorded. */
  readonly tableEdition?: LifeTableEdition;
  readonly baselineRemainingYears: number;
  readonly rawMultiplier: number;
  readonly appliedMultiplier: number;
  readonly centralRemainingYears: number;
  readonly bandLowRemainingYears: number;
  readonly bandHighRemainingYears: number;
  readonly illustrativePlanningAge: number;
}

export function computeLongevity(answers: LongevityAnswers): LongevityResult {
  const { age, sex } = answers;
  const baseline = baselineRemainingYears(age, sex);
  const rawMultiplier =
    BMI[answers.bmiCategory] *
    SMOKING[answers.smoking] *
    ALCOHOL[answers.alcohol] *
    ACTIVITY[answers.activity] *
    DIABETES[answers.diabetes] *
    HEALTH[answers.selfRatedHealth] *
    PARENTS[answers.parentalLongevity];
  const appliedMultiplier = Math.min(MULT_MAX, Math.max(MULT_MIN, rawMultiplier));
  const central = baseline * appliedMultiplier;
  return {
    tableEdition: { ...CURRENT_LIFE_TABLE_EDITION },
    baselineRemainingYears: baseline,
    rawMultiplier,
    appliedMultiplier,
    centralRemainingYears: central,
    bandLowRemainingYears: central * BAND_LOW,
    bandHighRemainingYears: central * BAND_HIGH,
    illustrativePlanningAge: age + Math.max(0, Math.round(central)),
  };
}

const LEAST_PLANNING_AGE = 60;
const GREATEST_PLANNING_AGE = 120;

/** Rounds an age and limits it to the planning ages that a plan accepts. */
export function toPlanningAge(age: number): number {
  return Math.min(GREATEST_PLANNING_AGE, Math.max(LEAST_PLANNING_AGE, Math.round(age)));
}

/**
 * The chance of living beyond the planning age. About half of all people outlive the average, so
 * the plan goes on to the age that one in four reaches.
 */
const CHANCE_TO_OUTLIVE_PCT = 25;

const SEXES = ['female', 'male', 'average'] as const;

export function questionnairePlanningAge(result: LongevityResult): number {
  const { illustrativePlanningAge, centralRemainingYears, appliedMultiplier } = result;
  // The result stores neither age nor sex, but both follow from its figures.
  const age = illustrativePlanningAge - Math.max(0, Math.round(centralRemainingYears));
  const sex =
    SEXES.find((each) => baselineRemainingYears(age, each) === result.baselineRemainingYears) ??
    'average';
  const hazard = hazardForExpectancyMultiplier(age, sex, appliedMultiplier);
  return toPlanningAge(survivalPercentileAge(age, sex, CHANCE_TO_OUTLIVE_PCT, hazard));
}
