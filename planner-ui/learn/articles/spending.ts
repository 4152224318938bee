/*
 * Collects the articles on how much to spend in retirement and which income or account pays for
 * it, as one constant with no logic. Reading starts with the amount and the budget, goes on to
 * accounts, pensions, housing and flexible spending, and ends with the finer tools such as a TIPS
 * ladder. The budget article ties the group together, as five others here link to it. Articles on
 * results, risk, saving and Roth conversions also point into this category, so its slugs are used
 * well beyond it, once even inside the text of the 4% article.
 */
import type { ArticleCategory } from '../articleTypes.ts';
import { SOURCES } from './sources.ts';

/**
 * Having a source does not by itself mean a yearly review: 'pensions-and-annuities' and
 * 'cola-and-inflation-protection' cite publications and are still 'stable', while 'tips-ladders'
 * is 'annual' because it leans on real yields, which move all the time. The claim that a fixed
 * pension loses half its worth can be checked: with prices rising 3% a year, 1 / 1.03 to the power
 * of 24 is about 0.49, so it takes some 24 years. Before renaming 'withdrawal-order-basics',
 * change the entries in the results, risk and Roth categories that name it. 'funded-ratio' and
 * 'tips-ladders' link to each other, so edit them together.
 */
export const spending: ArticleCategory = {
  id: 'spending',
  label: 'Spending in retirement',
  blurb: 'What you can spend, and what pays for it.',
  articles: [
    {
      slug: 'how-much-can-i-spend',
      title: 'How much can I spend?',
      description:
        'The most that you could spend each year and still have money at the end, and why it is a range.',
      priority: 'start',
      relatedArticles: [
        'building-a-retirement-spending-budget',
        'dynamic-spending-guardrails',
        'understanding-monte-carlo-success-rate',
      ],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'building-a-retirement-spending-budget',
      title: 'Making a budget for retirement',
      description:
        'Start from what you spend now, take away what ends, add what begins, and part needs from wishes.',
      priority: 'start',
      relatedArticles: [
        'how-much-can-i-spend',
        'spending-profiles-and-the-retirement-smile',
        'what-retirement-healthcare-really-costs',
      ],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'withdrawal-order-basics',
      title: 'Which account to spend first: the withdrawal order',
      description: 'The order in which you use your accounts changes your taxes for decades.',
      priority: 'core',
      relatedArticles: [
        'rmds-required-minimum-distributions',
        'filling-a-tax-bracket-with-roth-conversions',
        'account-types-overview',
      ],
      sourceUrls: [SOURCES.iraDistributions],
      review: 'rule-change',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'pensions-and-annuities',
      title: 'Pensions and annuities',
      description:
        'Both pay for as long as you live. You give up money, or a choice, for that promise.',
      priority: 'core',
      relatedArticles: ['cola-and-inflation-protection', 'funded-ratio', 'longevity-risk'],
      sourceUrls: [SOURCES.pensionsAndAnnuities],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'spending-profiles-and-the-retirement-smile',
      title: 'Spending changes with age',
      description:
        'Many people spend more at first, then less, and more again when they need care.',
      priority: 'core',
      relatedArticles: [
        'building-a-retirement-spending-budget',
        'long-term-care-costs-and-insurance',
      ],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'dynamic-spending-guardrails',
      title: 'Spending that adapts to the markets',
      description:
        'Cut back a little after bad years, and the same savings can carry a larger budget.',
      priority: 'core',
      relatedArticles: [
        'risk-based-guardrails',
        'sequence-of-returns-risk',
        'building-a-retirement-spending-budget',
      ],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'real-estate-home-equity-and-debt',
      title: 'Your house and your debts in the plan',
      description:
        'Staying, downsizing, renting or a reverse mortgage: what each of them gains you and costs you.',
      priority: 'core',
      relatedArticles: [
        'building-a-retirement-spending-budget',
        'what-changes-when-you-move-states',
      ],
      sourceUrls: [SOURCES.homeSales],
      review: 'annual',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'funded-ratio',
      title: 'Is the essential part covered? The funded ratio',
      description: 'How much of your essential spending is paid by income that lasts for life.',
      priority: 'core',
      relatedArticles: [
        'tips-ladders',
        'pensions-and-annuities',
        'building-a-retirement-spending-budget',
      ],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'risk-based-guardrails',
      title: 'Guardrails that watch the risk',
      description:
        'Instead of a fixed withdrawal rate, these limits look at the chance that the money lasts.',
      priority: 'deeper',
      relatedArticles: ['dynamic-spending-guardrails', 'understanding-monte-carlo-success-rate'],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'tips-ladders',
      title: 'Bonds that keep up with prices: a TIPS ladder',
      description:
        "Government bonds that fall due one year after another can pay a set income in today's dollars.",
      priority: 'deeper',
      relatedArticles: ['funded-ratio', 'social-security-bridge', 'pensions-and-annuities'],
      sourceUrls: [SOURCES.realYields],
      review: 'annual',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'cola-and-inflation-protection',
      title: 'Income that rises with prices, and income that does not',
      description:
        'Social Security rises with prices. Many pensions do not, and lose half their worth in a long life.',
      priority: 'deeper',
      relatedArticles: [
        'inflation-risk',
        'pensions-and-annuities',
        'assumption-social-security-cola',
      ],
      sourceUrls: [SOURCES.socialSecurityIncreases],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
  ],
};
