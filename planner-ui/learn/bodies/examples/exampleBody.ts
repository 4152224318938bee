import type { ArticleBlock } from '../../articleTypes.ts';

export type HouseholdCard = Omit<Extract<ArticleBlock, { readonly type: 'scenario' }>, 'type'>;

/** Builds the body of an article on an example household. */
export function exampleBody(
  teaches: string,
  lookFor: string,
  household?: HouseholdCard,
  extraBlocks: readonly ArticleBlock[] = [],
): readonly ArticleBlock[] {
  return [
    { type: 'heading', text: 'Quick Takeaways' },
    {
      type: 'list',
      items: [
        'Open the linked example in the planner to explore with live numbers.',
        'Edit freely. The demo stays out of Your plans until you save it.',
        lookFor,
      ],
    },
    ...(household ? householdBlocks(household) : []),
    { type: 'heading', text: 'The Basic Idea' },
    { type: 'prose', md: teaches },
    ...extraBlocks,
    { type: 'heading', text: 'Why It Matters In Corvanta' },
    {
      type: 'prose',
      md: 'The example is a whole plan, worked out year by year like your own. Change one thing in it and see what becomes of Results, Monte Carlo or the optimizer.',
    },
    { type: 'heading', text: 'What to Look For' },
    {
      type: 'prose',
      md: 'Use **Results** for the year-by-year ledger, then **Scenarios**, **Monte Carlo** or **Optimize** to stress-test the story. This is a household to learn from, not a recommendation for your situation.',
    },
    { type: 'heading', text: 'Common Mistakes' },
    {
      type: 'list',
      items: [
        "Don't copy the household's numbers. Learn from it which inputs matter.",
        'Before you compare results, check the assumptions: returns, inflation, healthcare and taxes.',
        'It is a model to learn from, not personal tax, investment or insurance advice.',
      ],
    },
  ];
}

function householdBlocks(household: HouseholdCard): readonly ArticleBlock[] {
  return [
    { type: 'heading', text: 'The Household' },
    { type: 'scenario', ...household },
  ];
}
