import { TRUSTEES_DEFAULT_SS_HAIRCUT } from '#engine/params/planningFigures.ts';
import { fmtMoney, fmtMoneyCompact } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import figures from '../exampleFigures.json' with { type: 'json' };

const { fromYear, cutPct } = TRUSTEES_DEFAULT_SS_HAIRCUT;
const benefit = 2_000;
const { endingNetWorthToday, variants } = figures['example-couple'];

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Social Security pays out more than it takes in, and makes up the difference from a reserve. The official forecast sees that trust fund empty around ${fromYear}.

Benefits would not end then. Payroll taxes go on, and would still pay for most of them. The planner's figure for this case is a cut of ${cutPct}%.`,
  },
  {
    type: 'prose',
    md: `A benefit of ${fmtMoney(benefit)} a month would fall to ${fmtMoney(benefit * (1 - cutPct / 100))}.`,
  },
  { type: 'heading', text: 'Should you plan for it?' },
  {
    type: 'prose',
    md: 'Congress can still change taxes or benefits before that year. Nobody knows whether it will, or who would be spared. So look at both cases. If your plan holds with the cut, you need not follow the news.',
  },
  { type: 'heading', text: 'An example' },
  {
    type: 'prose',
    md: `Alex and Sam end their plan with ${fmtMoneyCompact(endingNetWorthToday)}, in 2026 dollars. With the cut, it is ${fmtMoneyCompact(variants['ss-cut'].endingNetWorthToday)}. The money still lasts. [See their plan](/learn/example-couple).`,
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'Switch on **Model a benefit cut** at the end of **Assumptions**.',
      'Two fields appear, for the year and the size of the cut.',
      'To keep your plan as it is, add the cut in **Scenarios** instead.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Planning without any Social Security.** You would save for a case that nobody expects, and miss out on life now.',
      '**Claiming early to be safe.** The cut would also hit benefits that have begun. An early claim adds [a cut of its own](/learn/social-security-claiming-age-basics).',
    ],
  },
];
