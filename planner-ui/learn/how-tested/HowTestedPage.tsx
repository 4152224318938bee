import type { ArticleBlock } from '../articleTypes.ts';
import { TextPage } from '../TextPage.tsx';

export function HowTestedPage() {
  return (
    <TextPage
      back={{ to: '/disclaimer', label: 'Disclaimer' }}
      title="How Corvanta is tested"
      lede="Retirement tools disagree with each other, and seldom show why. This one shows its work: what it computes, what it is checked against, and what it simplifies."
      blocks={BLOCKS}
    />
  );
}

const BLOCKS: readonly ArticleBlock[] = [
  { type: 'heading', text: 'One auditable ledger' },
  {
    type: 'prose',
    md: 'Every result comes from one year-by-year ledger: the success rate, the effect of conversions and the answer to how much you can spend too. The Results page shows it, and you can download it as a CSV file. Monte Carlo, the optimizer and the reports use the same projection. Where two numbers of the program disagree, that is a fault, not a difference of method.',
  },
  { type: 'heading', text: 'Checked against published rules' },
  {
    type: 'prose',
    md: 'Each rule is tested on cases whose result is known from the publications of the agency that makes it.',
  },
  {
    type: 'list',
    items: [
      '**Federal & state taxes:** whole households, from the brackets and the taxed part of Social Security to capital gains that stand on top of other income.',
      '**Medicare/IRMAA, ACA, and RMDs:** the premium tables of CMS, the percentages of income that the IRS publishes for the premium credit, and the life-expectancy tables of IRS Publication 590-B.',
      '**Social Security:** bend points, the effect of the claiming age, the family maximum and the limits of survivor benefits, by the rules of the SSA.',
    ],
  },
  { type: 'heading', text: 'Recommendations are arbitrated, not trusted' },
  {
    type: 'prose',
    md: 'The Roth & Tax Optimizer never shows what comes straight from a solver. That schedule of conversions has to compete with simple strategies, such as filling a tax bracket, and with your own plan. Each is run through the full projection, and the results decide. "Why this recommendation?" on the optimizer page lists what was beaten, and by how many dollars.',
  },
  { type: 'heading', text: 'Asset-location invariance, proven' },
  {
    type: 'prose',
    md: 'A conversion should win by the tax that it saves, not because the money is invested differently afterwards. Where a traditional and a Roth account hold the same mix, an untaxed conversion leaves the totals of every year unchanged. The test suite `assetLocationInvariance` checks it on every change. Where you give your accounts different mixes, that is your own setting, and the planner prices it as such.',
  },
  { type: 'heading', text: 'Fixed expected values, checked on every change' },
  {
    type: 'prose',
    md: 'Tests hold fixed expected values for taxes, required distributions, Social Security and whole projections. Every household of the example library is projected again with each change to the program, with all its scenarios, and compared with what it came to before. The same check keeps the figures in the Learning Center true. In each projected year, every dollar that comes from somewhere has to go somewhere.',
  },
  { type: 'heading', text: 'What Corvanta deliberately simplifies' },
  {
    type: 'prose',
    md: 'The planner is made for planning, not for filing a tax return.',
  },
  {
    type: 'list',
    items: [
      'While the optimizer searches, it works with simplified rules, such as one rate for long-term gains. What it finds is priced again on the full projection.',
      'For years whose law is not published yet, the current rules go on, with brackets that grow with inflation. No change of law is guessed.',
      'The alternative minimum tax is a rough check. The purchase price of single lots of shares and many phase-outs of credits are simplified.',
      'Success rates describe a simplified model of markets, not your life.',
    ],
  },
  { type: 'heading', text: 'Where the inputs come from' },
  {
    type: 'prose',
    md: 'Every tax and benefit figure names its source: see the [full provenance table on the Disclaimer page](/disclaimer). What your own plan assumes is on its Assumptions card, with the origin of each figure. You can copy the list from there, to run the same plan in another tool.',
  },
];
