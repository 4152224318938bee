import { fmtMoney } from '#report-model/moneyFormats.ts';
import { type SpendingShape, spendingShapePhases } from '../../editor/spending/spendingShapes.ts';
import type { ArticleBlock } from '../articleTypes.ts';

const spending = 60_000;
const RETIRES_AT = 66;

function yearlySpending(name: string, shape: SpendingShape): string[] {
  const phases = spendingShapePhases(shape, RETIRES_AT);
  const amountAt = (age: number) =>
    fmtMoney(spending * (phases.findLast(({ fromAge }) => fromAge <= age)?.multiplier ?? 1));
  return [name, ...[66, 76, 86].map(amountAt)];
}

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `In the first years of retirement people travel, repair the house and help their children. Later they do less of it, by choice or because they tire sooner. Near the end, care can make life expensive again.

Drawn as a line, this looks like a smile. A plan with level spending may ask you to save for trips that you will not make at 88.`,
  },
  { type: 'heading', text: 'Four shapes' },
  {
    type: 'table',
    caption: "Spending in today's dollars for someone who retires at 66, without health costs",
    columns: ['In the planner', 'At 66', 'At 76', 'At 86'],
    rows: [
      yearlySpending('Constant-real', 'flat'),
      yearlySpending('Smile', 'smile'),
      yearlySpending('Smirk', 'smirk'),
      yearlySpending('Front-loaded', 'frontLoaded'),
    ],
  },
  {
    type: 'prose',
    md: 'The smile seems to lack its second half. It does not: the planner adds health costs separately, and they rise faster than other prices. Years of care are entered in **Insurance**.',
  },
  { type: 'heading', text: 'How far to trust it' },
  {
    type: 'prose',
    md: 'Studies show what people spend, not what they would have liked to spend. Some cut back because they had to. And an average hides those who spend more every year. If you count on spending less, a plan has less to spare when you do not.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'Choose a shape under **Spending over time** in **Spending**.',
      'For your own, open **Your own shape** and add phases. A multiplier of 0.9 means 10% less from that age on.',
      '**How much can I spend?** compares the shapes under **If spending changes with age**.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Lowering the budget for a death as well.** That has its own field, **Survivor spending**.',
      '**Choosing a shape to make a plan work.** Look first whether it works with level spending.',
    ],
  },
];
