import type { ExampleEntry } from '../../examples/exampleEntry.ts';
import { EXAMPLE_PLANS } from '../../examples/examplePlans.ts';
import type { ArticleBlock } from '../articleTypes.ts';
import { BEFORE_SIXTY } from './examples/beforeSixty.ts';
import { exampleBody } from './examples/exampleBody.ts';
import type { ExampleText } from './examples/exampleText.ts';
import { HEAD_START } from './examples/headStart.ts';
import { householdCard } from './examples/householdCard.ts';
import { RETIRED } from './examples/retired.ts';
import { WORKING } from './examples/working.ts';

/** The texts that only the article contains, by the example's id. */
const TEXTS: Readonly<Record<string, ExampleText>> = {
  ...WORKING,
  ...HEAD_START,
  ...BEFORE_SIXTY,
  ...RETIRED,
};

/** The bodies of the articles on examples, by the article's slug. */
export const EXAMPLE_PLAN_BODIES: Readonly<Record<string, readonly ArticleBlock[]>> =
  Object.fromEntries(EXAMPLE_PLANS.map((example) => [example.learnSlug, bodyOf(example)]));

function bodyOf({ id, teaches, lookFor = '', build }: ExampleEntry): readonly ArticleBlock[] {
  const text = TEXTS[id];
  if (!text) throw new Error(`The example ${id} has no text for its article`);
  const { more, summary, household, extraBlocks } = text;
  return exampleBody(
    `${teaches}\n\n${more}`,
    lookFor,
    household ? { ...household, summary } : householdCard(build(), summary),
    extraBlocks,
  );
}
