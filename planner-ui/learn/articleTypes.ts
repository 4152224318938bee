/** An article of the Learning Center, without the text of its body. */
export interface LearnArticle {
  /** Names the article in its address. */
  readonly slug: string;
  readonly title: string;
  readonly description: string;
  /** The id of a category. */
  readonly category: string;
  readonly priority?: ArticlePriority;
  /** The example plan that it teaches. */
  readonly exampleId?: string;
  /** Left out: the body has a module of its own. */
  readonly blocks?: readonly ArticleBlock[];
  readonly relatedArticles: readonly string[];
  readonly sourceUrls: readonly string[];
  readonly lastReviewed: string;
  /** Announced, but not written yet. */
  readonly isPlanned?: boolean;
}

export type ArticlePriority = 'start' | 'core' | 'deeper';

export interface LearnCategory {
  readonly id: string;
  readonly label: string;
  readonly blurb: string;
}

/** Where a text is `md`, an item or a cell, it may carry links, bold, code and italic. */
export type ArticleBlock =
  | { readonly type: 'heading'; readonly text: string; readonly level?: 2 | 3 }
  | { readonly type: 'prose'; readonly md: string }
  | { readonly type: 'list'; readonly items: readonly string[]; readonly ordered?: boolean }
  | { readonly type: 'callout'; readonly md: string; readonly tone?: 'note' | 'warn' }
  | {
      readonly type: 'figure';
      readonly alt: string;
      readonly caption: string;
      readonly sourceNote?: string;
      readonly chartId?: string;
      readonly image?: { readonly src: string };
    }
  | {
      readonly type: 'formula';
      readonly expression: string;
      readonly where?: readonly { readonly symbol: string; readonly meaning: string }[];
      readonly basis?: 'nominal' | 'today';
      readonly note?: string;
    }
  | {
      readonly type: 'scenario';
      readonly name: string;
      readonly assumptions: readonly { readonly label: string; readonly value: string }[];
      readonly summary?: string;
    }
  | {
      readonly type: 'table';
      readonly columns: readonly string[];
      readonly rows: readonly (readonly string[])[];
      readonly caption?: string;
    };
