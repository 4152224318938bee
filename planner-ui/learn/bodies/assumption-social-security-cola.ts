import { createEmptyPlan } from '#engine/model/emptyPlan.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { LAW, LAW_YEAR } from '../lawFigures.ts';

const { inflationPct } = createEmptyPlan().assumptions;
const benefit = 2_500;
const YEARS = 20;
const LESS_PCT = inflationPct - 1;
const buysLater = benefit * ((1 + LESS_PCT / 100) / (1 + inflationPct / 100)) ** YEARS;

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Social Security raises all benefits once a year, so that they buy the same as before. For ${LAW_YEAR} the raise was ${LAW.socialSecurity.colaPct}%.

It is called the cost-of-living adjustment, or COLA. The planner lets it follow your inflation, unless you say otherwise.`,
  },
  { type: 'heading', text: 'Two ways to plan' },
  {
    type: 'table',
    columns: ['Choice', 'What it means'],
    rows: [
      ['Match inflation', 'Your benefit buys the same in every year.'],
      ['Fixed rate', 'It rises by what you enter, whatever prices do.'],
    ],
  },
  { type: 'heading', text: 'Why plan with less?' },
  {
    type: 'prose',
    md: `The raise follows prices on average, and nobody lives on the average. As you grow older, more of your money goes to health, which goes up in price faster. Your benefit may then fall behind your own bills, even if it keeps up with prices.

Say your benefit is ${fmtMoney(benefit)} a month, and its raises stay one point behind prices. After ${YEARS} years it buys what ${fmtMoney(buysLater)} buys now.`,
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'prose',
    md: 'Choose under **Social Security COLA** in **Assumptions**. With **Fixed rate**, a field for the **COLA rate** appears.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      "**Entering a benefit that has already grown.** The planner raises it from today on. Take the amount in today's dollars.",
      '**Using this for a cut.** If you expect smaller benefits from a certain year on, there is [a setting for that](/learn/assumption-social-security-trust-fund).',
    ],
  },
];
