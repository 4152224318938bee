import { modeledStateCodes, stateParamsFor } from '#engine/tax/stateTax/records/stateParams.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { LAW_YEAR } from '../lawFigures.ts';
import { picture } from '../pictures/state-income-taxes-retirement.ts';

const untaxed = modeledStateCodes().flatMap((code) => {
  const state = stateParamsFor(code, LAW_YEAR);
  return state && !state.hasIncomeTax ? state.name : [];
});

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `On top of the federal tax, most states tax income too. Many of them go easy on retirement, each in its own way.

So the same pension can be taxed in full in one state, and not at all in the next.`,
  },
  {
    type: 'figure',
    image: { src: 'state-income-taxes-retirement.webp' },
    alt: picture.alt,
    caption: 'The same pension can keep all of its value, or lose some of it.',
  },
  {
    type: 'table',
    caption: `How states treat retirement income in ${LAW_YEAR}`,
    columns: ['What they do', 'Where'],
    rows: [
      ['No tax on pay, pensions or withdrawals', untaxed.toSorted().join(', ')],
      ['Tax pay, but no pensions or IRA withdrawals', 'Illinois, Iowa, Mississippi, Pennsylvania'],
      ['Leave a certain amount untaxed', 'Georgia, Michigan and New York, among others'],
      ['Tax withdrawals like pay', 'California and Oregon, among others'],
    ],
  },
  {
    type: 'prose',
    md: 'Many of these rules ask for an age, such as 55, 59½ or 65. Some treat a pension from public service better than one from a company. Social Security is free of state tax in most of the country.',
  },
  { type: 'heading', text: 'What else a state lives on' },
  {
    type: 'prose',
    md: 'A state without an income tax has to find its money elsewhere. Often it taxes homes, or what you buy. The planner does not know those taxes. Enter the one on your home with the home, in **Accounts**, and the others as part of your spending.',
  },
  { type: 'heading', text: 'In the planner' },
  {
    type: 'list',
    items: [
      'Choose your state in **Household**. Its rules then apply to each year.',
      'Does your city or county tax income too? Enter the rate as **Local income tax** in **Assumptions**.',
      'To see your own plan in other states, open **Relocation Compare**.',
    ],
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Going by the top rate.** It matters little if your pension is not taxed.',
      '**Forgetting the federal tax.** It is usually the larger one, and it follows you [wherever you move](/learn/what-changes-when-you-move-states).',
    ],
  },
];
