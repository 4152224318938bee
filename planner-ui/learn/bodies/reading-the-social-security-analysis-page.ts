import type { ArticleBlock } from '../articleTypes.ts';
import { picture } from '../pictures/social-security-analysis-page.ts';

export const blocks: readonly ArticleBlock[] = [
  {
    type: 'prose',
    md: `The page answers one question: at what age should each of you claim? It tries every age that is still open and says at the top which one does best.

What "best" means is for you to choose. Beside **Aim** you can ask for the most left to heirs, or for money that lasts longest. You can also put the years of a survivor first.`,
  },
  {
    type: 'figure',
    image: { src: 'social-security-analysis-page.webp' },
    alt: picture.alt,
    caption: 'They may disagree, since each asks something else.',
  },
  { type: 'heading', text: 'The three tabs' },
  {
    type: 'table',
    columns: ['Tab', 'What it compares', 'What it leaves out'],
    rows: [
      ['In your plan', 'your whole plan, with taxes and savings', 'how long you will really live'],
      ['Benefits only', 'the benefits, weighed by the chance of living', 'taxes and savings'],
      ['Break-even', "one person's benefit, added up by age", 'taxes, savings and your spouse'],
    ],
  },
  {
    type: 'prose',
    md: 'They may disagree, and that is no fault. Begin with **In your plan**. If the other two point the same way, you can be fairly sure.',
  },
  { type: 'heading', text: 'How to read the first tab' },
  {
    type: 'list',
    ordered: true,
    items: [
      'Read the sentence at the top, and how far your present ages are from it.',
      'Look at **Left to heirs, by claim age**. For a couple, each cell is a pair of ages. Where neighbors hardly differ, choose what suits your life.',
      'Press **Check** in the card below. It tries the best ages in markets that go up and down.',
      'Press **Use** to put the best ages into your plan.',
    ],
  },
  { type: 'heading', text: 'Waiting needs money' },
  {
    type: 'prose',
    md: 'If somebody in your plan waits to claim, the card **Social Security bridge** shows what [the years until then](/learn/social-security-bridge) cost.',
  },
  { type: 'heading', text: 'Common mistakes' },
  {
    type: 'list',
    items: [
      '**Following a tiny lead.** A difference under 1% of what is left is smaller than what nobody can know.',
      '**Reading only one aim.** The age that leaves the most to heirs may not be the one that protects a survivor.',
    ],
  },
];
