import { DEFAULT_ASSET_CLASS_PARAMS } from '#engine/markets/assetClassDefaults.ts';
import { createEmptyPlan } from '#engine/model/emptyPlan.ts';
import type { ArticleBlock } from '../articleTypes.ts';

const { defaultReturnPct, inflationPct } = createEmptyPlan().assumptions;

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `This is what your investments earn in an average year, with interest and dividends, before inflation is taken off. A new plan takes ${defaultReturnPct}%.

If prices rise by ${inflationPct}%, about ${defaultReturnPct - inflationPct}% is left that you can really spend.`,
  },
  { type: 'heading', text: 'It depends on what you hold' },
  {
    type: 'table',
    caption: 'What the planner expects in the long run, before fees',
    columns: ['Kind of investment', 'Average return', 'Usual swing in a year'],
    rows: Object.values(DEFAULT_ASSET_CLASS_PARAMS).map(({ label, returnPct, volatilityPct }) => [
      label,
      `${returnPct}%`,
      `± ${volatilityPct}%`,
    ]),
  },
  {
    type: 'prose',
    md: 'These are estimates, not promises. You can change them under **Asset classes** in **Assumptions**. More stocks mean a higher average, and worse bad years. The average shows in **Results**, the bad years in **Monte Carlo**.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      '**Default return** in **Assumptions** holds for each account without a figure of its own.',
      'In **Accounts**, press **Calculate** beside **Expected return**. You say how much is in stocks and bonds, and get a figure.',
      'Does your mix change over the years? Choose **Model asset classes** with the account.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Taking off inflation first.** The planner does that. Enter the return as your bank would name it.',
      '**Forgetting fees.** If your funds cost 0.5% a year, enter half a point less. [What fees do over time](/learn/fees-expense-ratios-and-compounding-drag).',
      '**Using one figure for cash and stocks.** Money in a savings account earns less.',
    ],
  },
];
