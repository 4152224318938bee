/*
 * Gathers the articles on saving during working life and, for the 4% rule, the full text as a list
 * of typed blocks. Data flows one way while the module loads: the sample spending feeds the table
 * of the 4% article, that block list is attached to its entry, and the finished category is
 * exported. The declarations must stay in this order, since a const cannot be read before its own
 * line has run. fmtMoney is therefore called during import, not when a page is drawn, and its
 * module must be ready by then.
 */
import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock, ArticleCategory } from '../articleTypes.ts';
import { SOURCES } from './sources.ts';

/**
 * Sample yearly spending for the 4% article, in dollars. The caption and the last column of the
 * table both use it, so changing it here keeps them in agreement. It must be a number, not
 * formatted text, because the rows divide it by the rate. The name is local to this module and has
 * nothing to do with the category called spending that a neighbouring module exports; importing
 * that one here would clash with it.
 */
const spending = 50_000;

/**
 * The rows are computed so that they cannot drift from the rate beside them. For 4, the middle
 * cell is 100 / 4 = 25.0, cut to "25", and the savings are 50,000 / 0.04 = 1,250,000, which is the
 * 25 times named in the opening prose. For 3.5 it is 28.6, where replace finds no ".0" to remove.
 * A rate of 0 would divide by zero and give Infinity. Each row needs three cells, to match
 * columns. The blank line inside the first template string separates two paragraphs, and the
 * /learn/ link in the list must match a slug in the spending category.
 */
const FOUR_PERCENT_RULE: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Take what you spend in a year and multiply it by 25. With savings of that size, you could live on 4% of them in the first year and raise the amount with prices from then on.

That sum is also called your FI number, for financial independence. It is a first answer, good enough to know whether you are near or far.`,
  },
  {
    type: 'formula',
    expression: 'enough = spending in a year ÷ withdrawal rate',
    basis: 'today',
    where: [
      { symbol: 'spending in a year', meaning: 'what you live on, with the taxes on it' },
      {
        symbol: 'withdrawal rate',
        meaning: 'the share of your savings that you take in the first year',
      },
    ],
  },
  { type: 'heading', text: 'What it rests on' },
  {
    type: 'prose',
    md: 'Studies replayed the past of American markets, from every year in which someone could have retired. With half or more in stocks, 4% lasted thirty years in nearly all of them. Nothing promises that the future will be as kind, and thirty years are not fifty.',
  },
  {
    type: 'table',
    caption: `For spending of ${fmtMoney(spending)} a year`,
    columns: ['Withdrawal rate', "Years' spending", 'Savings needed'],
    rows: [3, 3.5, 4, 5].map((pct) => [
      `${pct}%`,
      (100 / pct).toFixed(1).replace('.0', ''),
      fmtMoney(spending / (pct / 100)),
    ]),
  },
  { type: 'heading', text: 'Where it fails' },
  {
    type: 'list',
    items: [
      '**It knows no other income.** With Social Security or a pension, you need less than it says.',
      '**It spends the same every year.** [Most people do not](/learn/spending-profiles-and-the-retirement-smile).',
      '**It does not know your taxes.** Savings in a traditional IRA have to pay theirs as well.',
    ],
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: '**Results** shows the sum as **FI target portfolio**, under **Path to financial independence**. It takes the spending and taxes of your first year of retirement, and the **Safe withdrawal rate (SWR)** from **Assumptions**. The answer at the top of Results does not use the rule: it works out each year.',
  },
];

/**
 * Only 'fi-number-and-four-percent-rule' has blocks, a field that the type lets the others leave
 * out. Its description says "times 25", so it has to agree with the prose and the 4% row above.
 * Descriptions can hold figures too: one percent a year over thirty years leaves 0.99 to the power
 * of 30, about 0.74, hence "a quarter" lost to fees. A source does not fix the review value: two
 * articles cite iraDistributions, one as 'rule-change' and one as 'annual', and 'rsus-and-espp' is
 * 'rule-change' with no source at all. Set each on its own.
 */
export const saving: ArticleCategory = {
  id: 'saving',
  label: 'Saving while you work',
  blurb: 'Where to save, how much, and what an employer adds.',
  articles: [
    {
      slug: 'employer-match-and-contribution-order',
      title: "The employer's match, and where to save first",
      description:
        'Many employers add money when you save. It usually comes before every other place for your savings.',
      priority: 'start',
      relatedArticles: [
        'traditional-vs-roth-contributions',
        'how-to-model-accumulation',
        'savings-rate-biggest-lever',
      ],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'savings-rate-biggest-lever',
      title: 'How much you save matters most',
      description:
        'In the first decades, the share of your pay that you save counts for more than the return on it.',
      priority: 'start',
      relatedArticles: [
        'fi-number-and-four-percent-rule',
        'fees-expense-ratios-and-compounding-drag',
        'how-to-model-accumulation',
      ],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'traditional-vs-roth-contributions',
      title: 'Traditional or Roth: tax now or later',
      description:
        'One is taxed when the money comes out, the other when it goes in. Your tax rates then and now decide.',
      priority: 'core',
      relatedArticles: [
        'account-types-overview',
        'roth-conversion-basics',
        'marginal-vs-effective-tax-rate',
      ],
      sourceUrls: [SOURCES.retirementPlanLimits],
      review: 'annual',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'how-to-model-accumulation',
      title: 'Entering what you save each year',
      description:
        'How to tell the planner what goes into each account, when it rises and when it ends.',
      priority: 'core',
      relatedArticles: [
        'employer-match-and-contribution-order',
        'building-a-retirement-spending-budget',
      ],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'hsas-as-retirement-accounts',
      title: 'A health savings account for retirement',
      description:
        'Money for medical costs can go in, grow and come out untaxed. Some people keep it for later life.',
      priority: 'core',
      relatedArticles: ['hsas-and-qualified-medical-expenses', 'account-types-overview'],
      sourceUrls: [SOURCES.healthSavingsAccounts],
      review: 'annual',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'fees-expense-ratios-and-compounding-drag',
      title: 'What fees cost over the years',
      description:
        'One percent a year sounds small. Over thirty years it can take a quarter of your savings.',
      priority: 'core',
      relatedArticles: ['assumption-investment-returns', 'savings-rate-biggest-lever'],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'what-is-fire',
      title: 'Retiring early: what FIRE means',
      description:
        'Financial independence, retire early: the idea, its varieties, and what is harder before 60.',
      priority: 'core',
      relatedArticles: [
        'fi-number-and-four-percent-rule',
        'rule-of-55-and-72t',
        'healthcare-before-65',
      ],
      sourceUrls: [SOURCES.iraDistributions],
      review: 'rule-change',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'fi-number-and-four-percent-rule',
      title: 'How much is enough? The 4% rule',
      description:
        "A year's spending times 25 is a first answer to how much you need. What it rests on, and where it fails.",
      priority: 'core',
      blocks: FOUR_PERCENT_RULE,
      relatedArticles: ['what-is-fire', 'how-much-can-i-spend', 'sequence-of-returns-risk'],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'rule-of-55-and-72t',
      title: 'Getting your retirement money early without a penalty',
      description:
        'Withdrawals before 59½ usually cost 10% extra. The rule of 55 and 72(t) payments are two ways around it.',
      priority: 'deeper',
      relatedArticles: [
        'what-is-fire',
        'roth-conversion-basics',
        'rmds-required-minimum-distributions',
      ],
      sourceUrls: [SOURCES.iraDistributions],
      review: 'annual',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'rsus-and-espp',
      title: 'Company shares: RSUs and ESPPs',
      description:
        'Shares from your employer are pay when they become yours, and an investment from then on.',
      priority: 'deeper',
      relatedArticles: [
        'taxable-brokerage-basis-and-capital-gains',
        'employer-match-and-contribution-order',
      ],
      sourceUrls: [],
      review: 'rule-change',
      lastReviewed: '2026-12-24',
    },
  ],
};
