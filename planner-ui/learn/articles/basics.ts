import type { ArticleCategory } from '../articleTypes.ts';
import { SOURCES } from './sources.ts';

export const basics: ArticleCategory = {
  id: 'basics',
  label: 'Start here',
  blurb: 'What the planner does and how to begin.',
  articles: [
    {
      slug: 'planner-overview',
      title: 'What the planner does',
      description: 'A short tour: what you enter, what comes out, and where to begin.',
      priority: 'start',
      relatedArticles: [
        'three-big-questions-spending-time-risk',
        'seed-your-plan-from-your-tax-return',
        'how-to-read-a-retirement-projection',
      ],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'three-big-questions-spending-time-risk',
      title: 'Three questions behind every plan',
      description:
        'How much will you spend, for how long, and what if markets do badly? Most of a plan follows from these.',
      priority: 'start',
      relatedArticles: ['how-much-can-i-spend', 'longevity-risk', 'sequence-of-returns-risk'],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'seed-your-plan-from-your-tax-return',
      title: 'Begin with your tax return',
      description:
        "Last year's return and a few statements hold most of what a first plan needs. Here is where to look.",
      priority: 'start',
      relatedArticles: [
        'planner-overview',
        'building-a-retirement-spending-budget',
        'agi-magi-and-taxable-income',
      ],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'what-corvanta-models',
      title: 'What the planner includes, and what it leaves out',
      description:
        'Taxes, benefits and health costs are worked out year by year. Some things are simplified, and a few are yours to add.',
      priority: 'core',
      relatedArticles: ['how-corvanta-checks-its-math', 'understanding-your-plan-assumptions'],
      sourceUrls: [],
      review: 'rule-change',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'account-types-overview',
      title: 'Kinds of accounts and how they are taxed',
      description:
        'A traditional IRA, a Roth IRA, a brokerage account and an HSA can hold the same funds and leave you different amounts.',
      priority: 'core',
      relatedArticles: [
        'traditional-vs-roth-contributions',
        'withdrawal-order-basics',
        'hsas-as-retirement-accounts',
      ],
      sourceUrls: [SOURCES.retirementPlanLimits, SOURCES.iraDistributions],
      review: 'annual',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'todays-dollars-vs-future-dollars',
      title: "Today's dollars and future dollars",
      description:
        'Why one plan can end with two very different amounts, and which of them to look at.',
      priority: 'core',
      relatedArticles: ['inflation-risk', 'assumption-general-inflation'],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'privacy-what-stays-in-your-browser',
      title: 'Where your plans are kept',
      description:
        'Who can see your plans, what can leave this computer, and how to keep a backup.',
      priority: 'core',
      relatedArticles: ['reports-csv-exports-and-sharing', 'about-corvanta'],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'moving-to-corvanta',
      title: 'Coming from another planner or a spreadsheet',
      description:
        'What to bring along, in which order to enter it, and why the two results will not match exactly.',
      priority: 'deeper',
      relatedArticles: [
        'seed-your-plan-from-your-tax-return',
        'todays-dollars-vs-future-dollars',
        'troubleshooting-surprising-results',
      ],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'about-corvanta',
      title: 'About Corvanta Kestrix',
      description: 'What this program is for, what it is not, and how to use its answers.',
      priority: 'deeper',
      relatedArticles: ['what-corvanta-models', 'privacy-what-stays-in-your-browser'],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'how-corvanta-checks-its-math',
      title: 'How the figures are checked',
      description:
        'Where the rules come from, how they are tested, and how you can check a year yourself.',
      priority: 'deeper',
      relatedArticles: [
        'what-corvanta-models',
        'troubleshooting-surprising-results',
        'using-assumptions-and-provenance',
      ],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
  ],
};
