import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/troubleshooting-surprising-results.ts';

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `Most surprises come from an entry that is missing, doubled or meant for another period. Some are true, and those are worth the most.

Find the first odd year before you change anything.`,
  },
  {
    type: 'figure',
    image: { src: 'troubleshooting-surprising-results.webp' },
    alt: picture.alt,
    caption: 'Later odd years often follow from the first.',
  },
  {
    type: 'table',
    columns: ['What you see', 'Look at'],
    rows: [
      [
        'The money runs out at once',
        'Is an account or a pension missing? Did you enter a yearly cost where a monthly one is asked for?',
      ],
      [
        'The savings grow without end',
        'Does pay stop at retirement? Is a return too high? Are the dollars [future ones](/learn/todays-dollars-vs-future-dollars)?',
      ],
      [
        'One year has a very high tax',
        'Is a house sold, money converted, or a large account emptied in it?',
      ],
      [
        'Tax goes up at 73 or 75',
        'That is when [required withdrawals](/learn/rmds-required-minimum-distributions) begin.',
      ],
      [
        'Medicare costs more for no reason',
        'Look [two years back](/learn/irmaa-two-year-lookback).',
      ],
      ['There is a penalty', 'Money comes out of a retirement account before 59½.'],
      [
        'The money lasts, but the success rate is low',
        'It lasts with little to spare. Poor markets use that up.',
      ],
    ],
  },
  { type: 'heading', text: 'How to find the cause' },
  {
    type: 'list',
    ordered: true,
    items: [
      'In **Results**, go down the table under **Year by year** to the first year that looks wrong.',
      'Press the button at the end of its row, and follow the money.',
      'Is an amount twice what it should be? Then it is probably entered in two places.',
      'Correct one thing, and look at the same year again.',
    ],
  },
  {
    type: 'prose',
    md: 'If nothing helps, open [an example](/examples) that resembles your household. Compare how its income and accounts are entered.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Adding an entry to offset another.** Two wrong figures will part ways in a later year.',
      '**Believing only the good surprises.** A result that seems too good has the same causes.',
    ],
  },
];
