import type { ArticleBlock } from '../articleTypes.ts';
import { TextPage } from '../TextPage.tsx';

export function SourcesPage() {
  return (
    <TextPage
      back={{ to: '/learn', label: 'Learning Center' }}
      title="Sources & review methodology"
      lede="How Learning Center articles stay accurate, and where their rule statements come from."
      blocks={BLOCKS}
    />
  );
}

const PRIMARY_SOURCES = [
  {
    name: 'IRS (irs.gov)',
    scope: 'Tax brackets, deductions, retirement-account limits, RMD and QCD rules.',
    href: 'https://www.irs.gov/',
  },
  {
    name: 'Social Security Administration (ssa.gov)',
    scope: 'Benefit formulas, claiming rules, and actuarial assumptions.',
    href: 'https://www.ssa.gov/',
  },
  {
    name: 'Medicare / CMS (medicare.gov)',
    scope: 'Medicare premiums and IRMAA income brackets.',
    href: 'https://www.medicare.gov/',
  },
  {
    name: 'HealthCare.gov / CMS',
    scope: 'ACA premium tax credit rules and marketplace eligibility.',
    href: 'https://www.healthcare.gov/',
  },
];

const BLOCKS: readonly ArticleBlock[] = [
  { type: 'heading', text: 'Primary sources first' },
  {
    type: 'prose',
    md: 'Articles on tax, Medicare, Social Security, contribution limits or ACA subsidies rest on primary sources: the law itself and what the agencies publish. Most of them name the page at their end. Where one names none, begin with the agency in this table. What others write about a rule may frame an article or give an example. It is never the only ground for a rule.',
  },
  {
    type: 'table',
    columns: ['Source', 'What it covers'],
    rows: PRIMARY_SOURCES.map(({ name, scope, href }) => [`[${name}](${href})`, scope]),
  },
  { type: 'heading', text: 'Date-stamped, current-year values' },
  {
    type: 'prose',
    md: 'Rules and dollar figures change, sometimes even for a year that has begun. Articles that depend on the figures of a year are marked for annual review and say when they were last reviewed. They take their figures from the same tables as your plan, or name the year to which a figure applies.',
  },
  { type: 'heading', text: 'Simplifications are called out' },
  {
    type: 'prose',
    md: 'Corvanta works out the rules as precisely as a plan needs, not as a tax return does. Where it simplifies something or leaves it out, the article says so. Then you know which number to check with the official source, if it matters to you.',
  },
  { type: 'heading', text: 'Reviews' },
  {
    type: 'prose',
    md: 'Every article has a review cadence. It is **annual** for topics with figures of the current year, **rule-change** for topics that move only when a law changes, and **stable** for ideas that stay. The date at the end of an article is that of its most recent check.\n\nSee the full [disclaimer](/disclaimer) for the authoritative legal terms.',
  },
];
