import { TRUSTEES_DEFAULT_SS_HAIRCUT } from '#engine/params/planningFigures.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';

const { fromYear, cutPct } = TRUSTEES_DEFAULT_SS_HAIRCUT;
const benefit = 2_000;

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Social Security pays out more than it takes in, and makes up the difference from a reserve. The official forecast sees that trust fund empty around ${fromYear}.

Benefits would not end then. Payroll taxes go on, and would still pay for most of them. The planner's figure for this case is a cut of ${cutPct}%.`,
  },
  {
    type: 'table',
    caption: `What is left of ${fmtMoney(benefit)} a month`,
    columns: ['Cut', 'Benefit'],
    rows: [10, cutPct, 25].map((pct) => [`${pct}%`, fmtMoney(benefit * (1 - pct / 100))]),
  },
  { type: 'heading', text: 'Should you plan for it?' },
  {
    type: 'prose',
    md: 'Congress can still change taxes or benefits before that year. Nobody knows whether it will, or who would be spared. So look at both cases. If your plan holds with the cut, you need not follow the news. [One couple has tried it](/learn/trust-fund-haircut-scenarios).',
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
      '**Lowering the benefit as well.** Enter it in full in **Social Security**. The planner takes off the cut, and only from that year on.',
    ],
  },
];
