import { survivalCurve } from '#engine/longevity/survival.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/longevity-risk.ts';

const AGE = 65;
const woman = survivalCurve(AGE, 'female');
const man = survivalCurve(AGE, 'male');
const percent = (chance: number) => `${Math.round(100 * chance)}%`;
const chances = [80, 85, 90, 95, 100].map((age) => {
  const [she, he] = [woman.survivalTo(age - AGE), man.survivalTo(age - AGE)];
  return [`${age}`, percent(she), percent(he), percent(1 - (1 - she) * (1 - he))];
});

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `A long life is good news that has to be paid for. The money must last to your last year, and you do not know which one that is.

Averages help little here. Plan for the average, and you have an even chance of living on after the plan has ended.`,
  },
  {
    type: 'figure',
    image: { src: 'longevity-risk.webp' },
    alt: picture.alt,
    caption: 'For a woman and a man. Plan for the longer of the two lives.',
  },
  {
    type: 'table',
    caption: 'How likely people who are 65 today are to reach a certain age',
    columns: ['Age', 'A woman', 'A man', 'At least one of the two'],
    rows: chances,
  },
  {
    type: 'prose',
    md: 'Look at the last column if you are a couple. What counts is how long one of you will need the money. Good health shifts all of these figures up.',
  },
  { type: 'heading', text: 'Why the late years are different' },
  {
    type: 'list',
    items: [
      'Prices have had decades to rise.',
      'Care may be needed, and it costs more than most things in life.',
      'One of you may be alone, with one Social Security benefit in place of two.',
    ],
  },
  { type: 'heading', text: 'Income that never ends' },
  {
    type: 'prose',
    md: 'Savings can run out. Social Security, most pensions and some annuities pay for as long as you live. Claiming Social Security later makes that part larger, and costs you savings in the years before. [More on claiming](/learn/social-security-claiming-age-basics).',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'Set the **Planning age** of each person in **Household**. The button **Percentile** beside it finds the age that you reach with a chance you choose.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Going by your parents.** They are a hint, and no more.',
      '**Ending both lives in the same year.** A plan for two should show what the survivor has.',
    ],
  },
];
