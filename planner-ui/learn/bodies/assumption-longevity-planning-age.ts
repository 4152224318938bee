import { survivalPercentileAge } from '#engine/longevity/survival.ts';
import type { ArticleBlock } from '../articleTypes.ts';

const AGE = 65;
const ageReachedBy = (pct: number) => [
  `${pct} of 100`,
  `${survivalPercentileAge(AGE, 'female', pct)}`,
  `${survivalPercentileAge(AGE, 'male', pct)}`,
];

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `The planning age is the age to which your money has to last. You choose it for safety, not because you expect to die then.

A higher age makes the plan stricter. It has to carry you through more years, and asks you to spend a little less in each.`,
  },
  {
    type: 'table',
    caption: 'Of people who are 65 today, so many live at least to this age',
    columns: ['How many', 'Women', 'Men'],
    rows: [50, 25, 10].map(ageReachedBy),
  },
  { type: 'heading', text: 'How to choose' },
  {
    type: 'list',
    items: [
      '**Good health, or long lives in the family:** take an age that only one in ten reaches.',
      '**Serious illness:** a lower age can be honest. Look at a higher one too, for your partner.',
      '**Income for life covers nearly everything:** the choice matters little.',
    ],
  },
  { type: 'heading', text: 'For a couple' },
  {
    type: 'prose',
    md: 'Each of you has an age. Once the first is reached, the plan goes on with one person. That means one Social Security benefit, and the taxes of a single person. That is worth seeing before it happens. [More on those years](/learn/planning-for-couples-and-survivor-years).',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'Enter **Planning age** in **Household**. Of the two buttons beside it, **Calculate** asks about your health. **Percentile** asks which chance you want to plan for.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Taking the life expectancy.** Half of all people live longer than that.',
      '**Lowering it until the plan works.** You would still be there when the money is gone.',
    ],
  },
];
