import type { ArticleBlock } from '../../articleTypes.ts';
import type { HouseholdCard } from './exampleBody.ts';

/** What the article on an example adds to what its card in the library says. */
export interface ExampleText {
  /** Paragraphs that follow the card's own. */
  readonly more: string;
  /** Ends the facts of the household. */
  readonly summary: string;
  /** In place of the facts that the plan tells itself. */
  readonly household?: Omit<HouseholdCard, 'summary'>;
  readonly extraBlocks?: readonly ArticleBlock[];
}
