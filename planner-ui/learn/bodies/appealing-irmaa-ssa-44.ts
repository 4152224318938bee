import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { LAW, LAW_YEAR } from '../lawFigures.ts';

const { partBStandardMonthly, irmaaTiers } = LAW.medicare;
const [, second] = irmaaTiers;
const income = (second?.magiOver.marriedFilingJointly ?? 0) + 10_000;
const surcharge =
  ((second?.partBTotalMonthly ?? 0) - partBStandardMonthly + (second?.partDSurchargeMonthly ?? 0)) *
  12 *
  2;

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Medicare's surcharge follows your income of two years ago. If you have since stopped working or lost your spouse, you can ask Social Security to use a newer year.

You do it with Form SSA-44. It is short, and it costs nothing to ask.`,
  },
  { type: 'heading', text: 'When it helps' },
  {
    type: 'table',
    columns: ['What has changed', 'Does the form help?'],
    rows: [
      ['You or your spouse stopped working', 'yes'],
      ['Your spouse died', 'yes'],
      ['You moved money to a Roth IRA', 'no'],
    ],
  },
  {
    type: 'prose',
    md: 'What counts is a change in your life, not only in a number on your tax return. The form names the other events that are accepted.',
  },
  { type: 'heading', text: 'An example' },
  {
    type: 'prose',
    md: `In their last working year, Grace and Henry had an income of ${fmtMoney(income)}. Two years later Medicare wants ${fmtMoney(surcharge)} more from the two of them, at the rates of ${LAW_YEAR}. By then they live on much less. They send in the form, and the surcharge falls away.`,
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'Open **Spending**, Healthcare, and there **Lower Medicare surcharges after a life event**. Select the relief that you will ask for. For two years after the event, the planner then uses the income of the year before, if that is lower.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Waiting for Social Security to notice.** Nobody lowers the charge unless you ask.',
      '**Checking the box and forgetting the form.** The planner cannot send it for you.',
    ],
  },
];
