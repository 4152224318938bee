import { createEmptyPlan } from '#engine/model/emptyPlan.ts';
import type { ArticleBlock } from '../articleTypes.ts';

const { assumptions, household } = createEmptyPlan();
const planningAge = household.people[0]?.longevity.planningAge;

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `A plan needs a figure for things that nobody can know. Each of these has a value that you can leave as it is, or replace with your own.

Tax law and benefits are not among them. Those come from the agencies that publish them.`,
  },
  {
    type: 'table',
    caption: 'What a new plan begins with',
    columns: ['Assumption', 'Value', 'Change it if'],
    rows: [
      [
        '[Inflation](/learn/assumption-general-inflation)',
        `${assumptions.inflationPct}%`,
        'you expect prices to rise faster or slower',
      ],
      [
        '[Healthcare extra inflation](/learn/assumption-healthcare-inflation)',
        `${assumptions.healthcareExtraInflationPct}%`,
        'you expect medical costs to slow down',
      ],
      [
        '[Default return](/learn/assumption-investment-returns)',
        `${assumptions.defaultReturnPct}%`,
        'you hold mostly stocks, or hardly any',
      ],
      [
        '[Heir tax rate](/learn/assumption-heir-tax-rate)',
        `${assumptions.heirTaxRatePct}%`,
        'you know who inherits, and what they earn',
      ],
      [
        '[Planning age](/learn/assumption-longevity-planning-age)',
        `${planningAge}`,
        'your health or your family suggests another',
      ],
    ],
  },
  { type: 'heading', text: 'Which ones deserve your time' },
  {
    type: 'prose',
    md: 'Begin with the planning age and the return. They move most plans more than the others. The rest you can look at once you know that the plan holds.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'Open **Assumptions** to change a figure for the whole plan. A single account can have its own return, and each person has a planning age in **Household**.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Trying to get them right.** They will all be wrong a little. Ask instead whether your plan still works if they are.',
      '**Changing them with the news.** They stand for decades, not for this year.',
    ],
  },
];
