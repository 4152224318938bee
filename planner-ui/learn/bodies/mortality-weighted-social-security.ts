import { survivalCurve } from '#engine/longevity/survival.ts';
import type { ArticleBlock } from '../articleTypes.ts';

const woman = survivalCurve(65, 'female');
const man = survivalCurve(65, 'male');
const percent = (share: number) => `${Math.round(share * 100)}%`;
const rows = [75, 80, 85, 90, 95].map((age) => {
  const [she, he] = [woman.survivalTo(age - 65), man.survivalTo(age - 65)];
  return [`${age}`, percent(she), percent(he), percent(1 - (1 - she) * (1 - he))];
});

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `A check at 90 is less certain than one at 70, because you may not be there to cash it. So count each one by the chance of living that long. Then you can compare claiming ages without guessing when you will die.

Insurers do the same. They do not know about you, but they know about a thousand people like you.`,
  },
  { type: 'heading', text: 'How likely is a long life?' },
  {
    type: 'table',
    caption:
      'For people who are 65 now. From the life table of the Social Security Administration.',
    columns: ['Alive at', 'Woman', 'Man', 'One of the two, or both'],
    rows,
  },
  {
    type: 'prose',
    md: 'The last column is why couples think differently. For two people, a long life of one of them is the normal case.',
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
      '**Taking the chances for your own.** They hold for everybody of your age. If you smoke or have never been ill, yours are different.',
      '**Stopping at the largest sum.** Two ages can come out almost alike, and one of them still leaves a widow better off.',
    ],
  },
];
