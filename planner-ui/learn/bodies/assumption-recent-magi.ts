import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { LAW, LAW_YEAR } from '../lawFigures.ts';

const line = LAW.medicare.irmaaTiers[0]?.magiOver;

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Medicare sets its price by your income of two years ago. For the first two years of your plan, that income lies in the past, and only you know it.

It matters if one of you is on Medicare this year or next. For everybody else, it changes nothing.`,
  },
  { type: 'heading', text: 'What to enter' },
  {
    type: 'formula',
    expression: 'recent MAGI = adjusted gross income + tax-exempt interest',
    note: 'Both are on your last tax return. Couples take the joint figures.',
  },
  {
    type: 'prose',
    md: `You need not be exact. In ${LAW_YEAR}, Medicare costs more only above ${fmtMoney(line?.single ?? Number.NaN)}, or ${fmtMoney(line?.marriedFilingJointly ?? Number.NaN)} on a joint return. If you were well below, you can leave the field at 0.`,
  },
  { type: 'heading', text: 'How the years follow each other' },
  {
    type: 'table',
    columns: ['Year of the plan', 'Medicare looks at'],
    rows: [
      ['First', 'what you enter here'],
      ['Second', 'what you enter here'],
      ['Third and later', 'the income that the planner worked out'],
    ],
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'Enter it as **Recent annual MAGI** in **Assumptions**. The surcharge then shows up in the healthcare costs of those two years. From the third year on, the field no longer matters.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Entering what you will earn.** The field asks for the past. Your pay ahead belongs in **Income**.',
      '**Giving up after a last high salary.** If you have stopped working since, you can [ask for a lower charge](/learn/appealing-irmaa-ssa-44).',
    ],
  },
];
