import type { Option } from '../../kit/option.ts';
import type { LongevityAnswers } from './longevityModel.ts';

interface LongevityStep {
  readonly id: string;
  readonly title: string;
  readonly hint?: string;
  readonly answer: keyof LongevityAnswers;
  readonly options: readonly Option<string>[];
}

/** The questions, in the order in which they are asked. */
export const LONGEVITY_STEPS: readonly [LongevityStep, ...LongevityStep[]] = [
  {
    id: 'age',
    title: 'Your current age',
    hint: 'Use 18–110. We use this to read the SSA period life table row.',
    answer: 'age',
    options: [],
  },
  {
    id: 'sex',
    title: 'Life table column',
    hint: 'SSA publishes separate male and female period expectancies. Pick the column to use. "Not stated" averages the two, as for someone equally likely to be either.',
    answer: 'sex',
    options: [
      { value: 'male', label: 'Male table' },
      { value: 'female', label: 'Female table' },
      { value: 'average', label: 'Not stated (average of male and female)' },
    ],
  },
  {
    id: 'bmi',
    title: 'BMI category',
    hint: 'Pick the closest category; this is a coarse adjustment only.',
    answer: 'bmiCategory',
    options: [
      { value: 'underweight', label: 'Underweight' },
      { value: 'normal', label: 'Normal' },
      { value: 'overweight', label: 'Overweight' },
      { value: 'obese_i', label: 'Obese (class I)' },
      { value: 'obese_ii_plus', label: 'Obese (class II or higher)' },
    ],
  },
  {
    id: 'smoking',
    title: 'Smoking',
    answer: 'smoking',
    options: [
      { value: 'never', label: 'Never smoked' },
      { value: 'former_15y', label: 'Former, quit 15+ years ago' },
      { value: 'former_lt15y', label: 'Former, quit less than 15 years ago' },
      { value: 'current_light', label: 'Current, light / occasional' },
      { value: 'current_moderate', label: 'Current, about a pack per day' },
      { value: 'current_heavy', label: 'Current, more than a pack per day' },
    ],
  },
  {
    id: 'alcohol',
    title: 'Alcohol',
    answer: 'alcohol',
    options: [
      { value: 'never', label: 'None / rarely' },
      { value: 'light', label: 'Light (e.g. 1–4 drinks per week)' },
      { value: 'moderate', label: 'Moderate' },
      { value: 'heavy', label: 'Heavy' },
    ],
  },
  {
    id: 'activity',
    title: 'Physical activity',
    answer: 'activity',
    options: [
      { value: 'high', label: 'High (most days, 30+ minutes)' },
      { value: 'moderate', label: 'Moderate (weekly exercise)' },
      { value: 'low', label: 'Low (occasional)' },
      { value: 'sedentary', label: 'Mostly sedentary' },
    ],
  },
  {
    id: 'diabetes',
    title: 'Diabetes',
    answer: 'diabetes',
    options: [
      { value: 'no', label: 'No' },
      { value: 'yes_controlled', label: 'Yes: generally controlled' },
      { value: 'yes_uncontrolled', label: 'Yes: often not well controlled' },
    ],
  },
  {
    id: 'health',
    title: 'Overall health (self-rated)',
    answer: 'selfRatedHealth',
    options: [
      { value: 'excellent', label: 'Excellent' },
      { value: 'good', label: 'Good' },
      { value: 'fair', label: 'Fair' },
      { value: 'poor', label: 'Poor' },
      { value: 'very_poor', label: 'Very poor' },
    ],
  },
  {
    id: 'parents',
    title: 'Parents lived to age 80 or older?',
    hint: 'Rough family-longevity signal; skip if unsure.',
    answer: 'parentalLongevity',
    options: [
      { value: 'both_80', label: 'Both did' },
      { value: 'one_80', label: 'One did' },
      { value: 'neither_80', label: 'Neither / not to 80' },
      { value: 'unknown', label: 'Unknown / not applicable' },
    ],
  },
];
