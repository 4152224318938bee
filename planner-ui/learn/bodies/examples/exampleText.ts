import type { ArticleBlock } from '../../articleTypes.ts';
import type { HouseholdCard } from './exampleBody.ts';

/** What the article on an example adds to the text of the example's card. */
export interface ExampleText {
  /** Paragraphs that follow the text of the example's card. */
  readonly more: string;
  /** The text below the facts about the household. */
  readonly summary: string;
  /** Replaces the facts that would be taken from the plan. */
  readonly household?: Omit<HouseholdCard, 'summary'>;
  readonly extraBlocks?: readonly ArticleBlock[];
}
