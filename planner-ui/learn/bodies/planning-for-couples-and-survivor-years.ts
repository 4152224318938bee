import { survivalCurve } from '#engine/longevity/survival.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/couples-survivor-years.ts';

const YEARS = 25;
const she = survivalCurve(65, 'female').survivalTo(YEARS);
const he = survivalCurve(65, 'male').survivalTo(YEARS);
const percent = (share: number) => `${Math.round(share * 100)}%`;

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `One of you will probably live alone for some years. Your plan is good when it carries both of you, and then the one who stays.

Less money comes in after a death. The bills shrink too, but not by half.`,
  },
  {
    type: 'figure',
    image: { src: 'couples-survivor-years.webp' },
    alt: picture.alt,
    caption: 'What counts is the longer of the two lives.',
  },
  { type: 'heading', text: 'How long is long enough?' },
  {
    type: 'prose',
    md: `Of men who are 65 now, ${percent(he)} reach 90, and of women ${percent(she)}. For a couple, the chance that at least one of them does is ${percent(1 - (1 - he) * (1 - she))}. So plan for the longer of two lives, not for the average of one.`,
  },
  { type: 'heading', text: 'What changes after a death' },
  {
    type: 'table',
    columns: ['Income or cost', 'What happens'],
    rows: [
      ['Social Security', 'the larger benefit stays, the other ends'],
      ['A pension', 'goes on in part, or ends, as was chosen at the start'],
      ['Savings', 'stay with the survivor, if the papers are right'],
      ['Income tax', "a single person's brackets from the next year on"],
      ['Daily costs', 'food and travel fall, the house stays as it is'],
    ],
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'Enter a **Planning age** for each of you in **Household**. If both lives end in the same year, your plan has no survivor at all.',
      'For a pension, enter what goes on after a death as **Survivor benefit**.',
      'Open **Survivor transition**. It lets each of you die earlier and shows what is left for the other.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Planning only for the likely order.** The younger and healthier one can die first.',
      '**Leaving the plan to one of you.** The other may need it most, and alone.',
    ],
  },
];
