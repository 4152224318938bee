import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/assumptions-change-answer.ts';

const savings = 100_000;
const after = (years: number, pct: number) => fmtMoney(savings * (1 + pct / 100) ** years);

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `One percentage point sounds like nothing. Over thirty years, it can be worth as much as all that you saved.

That is because growth earns growth of its own. A small difference is repeated each year, on a larger sum.`,
  },
  {
    type: 'figure',
    image: { src: 'assumptions-change-answer.webp' },
    alt: picture.alt,
    caption: 'Growth earns growth of its own.',
  },
  {
    type: 'table',
    caption: `What ${fmtMoney(savings)} grows to`,
    columns: ['Growth a year', 'After 10 years', 'After 30 years'],
    rows: [4, 5, 6].map((pct) => [`${pct}%`, after(10, pct), after(30, pct)]),
  },
  { type: 'heading', text: 'Which ones weigh most' },
  {
    type: 'table',
    columns: ['Assumption', 'When it matters most'],
    rows: [
      ['Investment returns', 'if you have large savings and many years ahead'],
      ['Inflation', 'if much of your income never rises'],
      ['Healthcare inflation', 'if you retire before 65, or may need care'],
      ['Planning age', 'if your savings shrink toward the end'],
      ['Heir tax rate', 'only for what you leave behind'],
    ],
  },
  { type: 'heading', text: 'The gap is what counts' },
  {
    type: 'prose',
    md: 'A return of 7% with prices rising by 4% is no better than 5.5% with 2.5%. Your savings can buy about 3% more each year in both. So change returns and inflation together, or you create a world that never was.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'In **Scenarios**, choose **Default return assumption** under **What if…**. Your own plan keeps its figure, and you see both results.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Raising the return until it works.** The plan looks better, and your life stays the same.',
      '**Treating the last ten years as normal.** They were one stretch among many.',
      '**Expecting the worst of each.** If everything is gloomy, you learn only that gloom is expensive.',
    ],
  },
];
