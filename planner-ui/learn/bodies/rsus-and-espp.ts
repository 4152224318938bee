import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/rsus-espp.ts';

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Company shares are two things in turn. First they are pay, taxed like your salary. From then on they are an investment like any other, except that your job hangs on the same company.

RSUs (restricted stock units) are shares promised to you for staying. An ESPP (employee stock purchase plan) lets you buy shares for less than others pay.`,
  },
  { type: 'heading', text: 'How RSUs are taxed' },
  {
    type: 'figure',
    image: { src: 'rsus-espp.webp' },
    alt: picture.alt,
    caption: 'The day on which promised shares become yours is the vest date.',
  },
  {
    type: 'prose',
    md: 'With an ESPP, the discount is taxed too. When, and as what, depends on how long you keep the shares. The papers of your plan say it.',
  },
  { type: 'heading', text: 'A question that helps' },
  {
    type: 'prose',
    md: `Suppose shares worth ${fmtMoney(20_000)} became yours today. The tax on them is due whether you sell or not. So ask yourself: if you had been paid in cash, would you buy these shares with it? If not, keeping them is a choice that you never made.`,
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'Add **Equity comp** in **Accounts**.',
      'For shares that are yours, choose **Available now**. Enter as **Cost basis** what they were worth when they became yours.',
      'For promised ones, choose **Locked until vest date**. The plan counts them as wealth, but spends none before that year.',
    ],
  },
  {
    type: 'callout',
    tone: 'warn',
    md: 'The planner takes no tax when shares vest. For promised shares, enter what will be left after that tax, as **Balance** and as **Cost basis**.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Counting on shares that you may never get.** If you leave before they vest, they are usually lost.',
      '**Paying tax twice.** Some brokers report a basis of zero. Check it before you file.',
      '**Too much of one company.** If it fails, salary and savings go together.',
    ],
  },
];
