/*
 * Holds the reading list on health cover as one typed constant: plain data, with no function and
 * no state that changes. The category carries its own label and blurb, and its articles follow in
 * display text and metadata, running from 'start' through 'core' to 'deeper'. Articles point to
 * one another by slug, across categories as well as inside this one, so a slug has to be unique
 * over all of them. Source addresses are read from SOURCES when the module loads, which is why
 * that import is a real one while ArticleCategory is a type and vanishes at run time.
 */
import type { ArticleCategory } from '../articleTypes.ts';
import { SOURCES } from './sources.ts';

/**
 * Slugs are plain strings that other categories repeat, so renaming one here means changing them
 * there too: the Roth articles link to 'irmaa-two-year-lookback' and
 * 'aca-premium-tax-credits-and-magi', the saving articles to 'healthcare-before-65' and
 * 'hsas-and-qualified-medical-expenses'. The IRMAA lookback entry is the one marked 'annual',
 * because its source is a fact sheet for a single year's premiums; when SOURCES.medicarePremiums
 * moves to another year, the article has to be read again. An entry without links or sources keeps
 * empty arrays, so code that loops over them needs no check for an absent field.
 */
export const health: ArticleCategory = {
  id: 'health',
  label: 'Health and insurance',
  blurb: 'Cover before and after 65, and care late in life.',
  articles: [
    {
      slug: 'healthcare-before-65',
      title: 'Health insurance before Medicare',
      description:
        'If you stop working before 65, you need cover until then. Your income decides what it costs.',
      priority: 'start',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'healthcare-after-65',
      title: 'Medicare and what it costs',
      description:
        'Medicare begins at 65. It has several parts, monthly premiums, and gaps that you pay for.',
      priority: 'start',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'aca-premium-tax-credits-and-magi',
      title: 'The credit that lowers marketplace premiums',
      description:
        'A tax credit can pay much of your health insurance before 65. Above an income limit it is gone.',
      priority: 'core',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'irmaa-two-year-lookback',
      title: 'IRMAA: why a good year makes Medicare cost more',
      description:
        'The surcharge for high incomes: who pays it, how much it is, and why it comes two years late.',
      priority: 'core',
      relatedArticles: [
        'appealing-irmaa-ssa-44',
        'medicare-part-b-vs-part-d-irmaa',
        'tax-cliffs-and-bracket-edges',
      ],
      sourceUrls: [SOURCES.medicarePremiums],
      review: 'annual',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'what-retirement-healthcare-really-costs',
      title: 'What health care in retirement costs',
      description: 'Premiums, what they leave to you, and prices that rise faster than others.',
      priority: 'core',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'long-term-care-costs-and-insurance',
      title: 'What long-term care costs',
      description:
        'Help with daily life is paid by Medicare only for a short time. What it costs, and who pays.',
      priority: 'core',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'insurance-in-your-retirement-plan',
      title: 'Which insurance belongs in a plan',
      description:
        'Some policies protect your income, some your savings. What to enter, and what can be left out.',
      priority: 'core',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'hsas-and-qualified-medical-expenses',
      title: 'What an HSA may pay for',
      description:
        'Medical costs come out of a health savings account untaxed. What counts, and what happens with the rest.',
      priority: 'core',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'appealing-irmaa-ssa-44',
      title: "Asking Medicare to look at this year's income",
      description:
        'After the end of work or a death, Form SSA-44 can lower the surcharge on your premiums.',
      priority: 'deeper',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'medicare-part-b-vs-part-d-irmaa',
      title: 'One surcharge on two premiums',
      description: 'High incomes pay more for Part B and for Part D. How the two are charged.',
      priority: 'deeper',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'long-term-care-insurance-as-risk-transfer',
      title: 'Insurance for long-term care',
      description:
        'You pay premiums for years so that a long illness does not take everything. When that trade makes sense.',
      priority: 'deeper',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
    {
      slug: 'permanent-life-insurance-in-a-plan',
      title: 'Life insurance that never ends',
      description:
        'It pays at death, whenever that is, and holds a cash value. How it appears in a plan.',
      priority: 'deeper',
      relatedArticles: [],
      sourceUrls: [],
      review: 'stable',
      lastReviewed: '2026-12-24',
    },
  ],
};
