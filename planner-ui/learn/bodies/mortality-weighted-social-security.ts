import { survivalCurve } from '#engine/longevity/survival.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/mortality-weighted-social-security.ts';

const BENEFIT = 24_000;
const woman = survivalCurve(65, 'female');
const rows = [70, 80, 90, 95].map((age) => {
  const chance = woman.survivalTo(age - 65);
  return [`${age}`, `${Math.round(chance * 100)}%`, fmtMoney(BENEFIT * chance)];
});

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `A check at 90 is less certain than one at 70, because you may not be there to cash it. So count each one by the chance of living that long. Then you can compare claiming ages without guessing when you will die.

Insurers do the same. They do not know about you, but they know about a thousand people like you.`,
  },
  {
    type: 'figure',
    image: { src: 'mortality-weighted-social-security.webp' },
    alt: picture.alt,
    caption: 'The less certain a check is, the less it counts.',
  },
  { type: 'heading', text: 'What a check counts' },
  {
    type: 'table',
    caption: `For a woman of 65 with ${fmtMoney(BENEFIT)} a year. The chances are those of the Social Security Administration.`,
    columns: ['The year she is', 'She is alive with a chance of', "The year's checks count as"],
    rows,
  },
  {
    type: 'prose',
    md: 'For a couple, the chances are better than for either alone: [one of two often lives long](/learn/longevity-risk), and keeps the larger benefit.',
  },
  { type: 'heading', text: 'From chances to a claiming age' },
  {
    type: 'list',
    ordered: true,
    items: [
      'Take the benefit of each year, for one claiming age.',
      'Multiply it by the chance of being alive in that year.',
      'Count later years a little less, because money now can earn something.',
      'Add it all up. Do the same for the next claiming age.',
    ],
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'Open the tab **Benefits only** in **Social Security Optimizer**. It ranks the claiming ages by this sum, called the expected value. With **Real discount rate** you say how much less a later dollar counts. At a high rate, early claims move up.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Reading them as your own chances.** They are an average for your age. If you smoke, or have never been sick, yours are different.',
      '**Stopping at the largest sum.** Two ages can come out almost alike, and one of them still leaves a widow better off.',
    ],
  },
];
