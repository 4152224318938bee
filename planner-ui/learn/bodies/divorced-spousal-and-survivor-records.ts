import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/divorced-spousal-survivor-records.ts';

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `If you were married for at least ten years, your former spouse's work can still raise your Social Security. How much depends on whether that person is alive.

While a former spouse lives, you can get up to half of their full benefit. After their death, it can be all of it.`,
  },
  {
    type: 'figure',
    image: { src: 'divorced-spousal-survivor-records.webp' },
    alt: picture.alt,
    caption: 'Your own benefit is part of it, and does not come on top.',
  },
  { type: 'heading', text: 'The conditions' },
  {
    type: 'table',
    columns: ['Condition', 'Former spouse is alive', 'Former spouse has died'],
    rows: [
      ['Marriage lasted', 'ten years', 'ten years'],
      ['You are', 'unmarried now', 'unmarried, or married again at 60 or later'],
      ['You can get', 'up to half of the full benefit', 'up to the whole benefit'],
    ],
  },
  {
    type: 'prose',
    md: 'A living former spouse must be at least 62. If you are a widow or widower and were not divorced, nine months of marriage are enough.',
  },
  { type: 'heading', text: 'It is not paid on top' },
  {
    type: 'prose',
    md: `Your own benefit comes first. Say it is ${fmtMoney(900)} at full retirement age, and half of your former husband's is ${fmtMoney(1_300)}. Then you get ${fmtMoney(400)} more, not ${fmtMoney(1_300)} more. If your own is the larger one, nothing is added. After a death it is simpler: you get the larger of the two benefits.

Claiming before full retirement age makes both parts smaller.`,
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'In **Social Security**, open **Former spouses** below your own benefit and add each marriage that may count.',
      "You need the other's date of birth and an estimate of their benefit. A guess from their kind of work will do at first.",
      'With a partner in your plan, a living former spouse is kept on file and pays nothing.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Divorcing after nine and a half years.** Some months more would open a benefit for life.',
      "**Marrying again at 59.** As long as that marriage lasts, it closes the way to a late spouse's benefit. At 60 it does not.",
    ],
  },
];
