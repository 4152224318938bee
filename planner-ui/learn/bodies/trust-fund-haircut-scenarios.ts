import { TRUSTEES_DEFAULT_SS_HAIRCUT } from '#engine/params/planningFigures.ts';
import { fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import figures from '../exampleFigures.json' with { type: 'json' };
import { picture } from '../pictures/trust-fund-haircut-scenarios.ts';

const { fromYear, cutPct } = TRUSTEES_DEFAULT_SS_HAIRCUT;
const planned = figures['example-couple'];
const cut = planned.variants['ss-cut'];

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Social Security will not stop. But its reserve may be used up around ${fromYear}. Then there would be money for ${100 - cutPct}% of the benefits.

That is what its trustees expect if Congress changes nothing. Most of the money never came from the reserve: it comes from the payroll taxes of those who work.`,
  },
  {
    type: 'figure',
    image: { src: 'trust-fund-haircut-scenarios.webp' },
    alt: picture.alt,
    caption: 'Most of the money comes from the taxes of those who work.',
  },
  { type: 'heading', text: 'What could happen' },
  {
    type: 'table',
    columns: ['Congress', 'What it means for you'],
    rows: [
      ['does nothing', `every benefit is ${cutPct}% smaller`],
      ['raises taxes', 'benefits stay, and those who work pay more'],
      ['changes the rules', 'some get less, perhaps later or with a higher income'],
    ],
  },
  {
    type: 'prose',
    md: 'Nobody can tell you which it will be. But you can find out whether your plan would bear the cut.',
  },
  { type: 'heading', text: 'An example' },
  {
    type: 'prose',
    md: `[Alex and Sam](/learn/example-couple) have tried it. As planned, they end with ${fmtMoneyCompact(planned.endingNetWorthToday)}. With the cut, it is ${fmtMoneyCompact(cut.endingNetWorthToday)}, both in 2026 dollars. For them the cut is a smaller inheritance. For somebody who lives on Social Security alone, it would be the groceries.`,
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'In **Assumptions**, select **Model a benefit cut**. Year and size are filled in, and you can change both.',
      'To see both futures side by side, make the cut [a scenario](/learn/using-scenarios-to-compare-choices) instead.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Planning with nothing.** Leaving out the benefit altogether can keep you at work for years too long.',
      '**Claiming early to be safe.** A cut takes the same share from a small check and from a large one.',
    ],
  },
];
